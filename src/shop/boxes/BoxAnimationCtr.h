#pragma once
#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"
#include "ui/host/RootView.h"

/// A box in 3D that can be opened. Its lid hangs at a node that turns about x.
class BoxModel : public Component {
 public:
  FIELDS(Component, lid, light, seconds)
  Ref<Node> lid;
  Color light;        ///< what wells up out of it
  float seconds = 0;  ///< that its opening takes; 0: as long as the others'

  /// What only this one does while it opens. The lid springs at `kLid`.
  virtual void Pose(float now) {}
  static constexpr float kLid = 0.46f;
};

/// The opening of a box: it lands with the two knocks of its sound, shakes, the lid springs, and its light
/// fills the screen. What was in the box comes out of that light.
class BoxAnimationCtr : public Component, public RootView {
 public:
  FIELDS(Component, boxes, room, stage, box, halo, well, sparks, flash, flashColor, animationDuration, playId)
  std::vector<Ref<BoxModel>> boxes;  ///< by id; another one is a layout as shop/box/Tin
  Ref<Node> room, stage;             ///< the dark behind the box, and what its own camera sees
  Ref<Node> box;                     ///< holds the models, and shakes
  std::vector<Ref<Widget>> halo;     ///< light behind the box
  Ref<Sprite> well, flash;           ///< light out of the box, and over everything
  Ref<Particles> sparks;
  Color flashColor;
  float animationDuration = 1.7f;
  int playId = -1;  ///< is being opened; one that the layout names opens at once, to look at it

  /// Touches are off until it is over; then it calls back. A box without a model is passed over. Answers what
  /// a step of the `DlgQueue` wants to know, whether it can still be seen:
  ///   DlgQueue::Follow(*this, [] { return BoxAnimationCtr::PlayBoxAnimation(0); });
  static std::function<bool()> PlayBoxAnimation(int id, std::function<void()> callBack_AnimationOver = {});
  /// The box is to be opened, once the server has said what is in it: it drops in, stands there closed and
  /// stirs until `PlayBoxAnimation`. When that doesn't come it goes again.
  static void StandBy(int id);
  /// The server has answered. Refused, the box goes.
  static void OnAnswer(bool granted);

  void Start() override;
  void Disable() override;
  void HideForMenu() override { waiting_ < 0 ? End() : Hide(); }

 private:
  bool Has(int id) const;
  void Show(int id);
  void Hide();
  void Play(int id);
  void Pose(float seconds);
  void Wait(float seconds);
  void End();

  std::function<void()> over_;
  int waiting_ = -1;      ///< the box that stands by
  bool stoodBy_ = false;  ///< the one that is being opened was there before
  float duration_ = 0;    ///< of what is being opened
  Tween playing_, fading_;
};
