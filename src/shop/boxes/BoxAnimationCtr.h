#pragma once
#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"
#include "ui/host/RootView.h"

/// The 3D model of a box that can be opened. To open the lid, its node rotates about x.
class BoxModel : public Component {
 public:
  FIELDS(Component, lid, light, seconds)
  Ref<Node> lid;
  Color light;        ///< colour of the light from the box
  float seconds = 0;  ///< duration of its opening; 0: `BoxAnimationCtr::animationDuration`

  /// Additional movements of this model, `now` seconds after the opening began. The lid opens at `kLid`.
  virtual void Pose(float now) {}
  static constexpr float kLid = 0.46f;
};

/// Plays the opening of a box: the box lands with two knocks and shakes, the lid springs open, and the light
/// from the box fills the screen. The next dialog, with the contents, appears out of this light.
class BoxAnimationCtr : public Component, public RootView {
 public:
  FIELDS(Component, boxes, room, stage, box, halo, well, sparks, flash, flashColor, animationDuration, playId)
  std::vector<Ref<BoxModel>> boxes;  ///< by id; for a further box, make a layout such as shop/box/Tin
  Ref<Node> room, stage;             ///< the dark background; the 3D scene with its camera
  Ref<Node> box;                     ///< the node that moves, with all models below it
  std::vector<Ref<Widget>> halo;     ///< light behind the box
  Ref<Sprite> well, flash;           ///< light from the box; light over the whole screen
  Ref<Particles> sparks;
  Color flashColor;
  float animationDuration = 1.7f;
  int playId = -1;  ///< the box that is being opened; -1: none. A layout can set it to show the animation

  /// Plays the opening and blocks touches until it ends, then runs the callback. Without a model for the box,
  /// the callback runs at once. Returns a function that tells whether the opening still runs, for a step of
  /// the `DlgQueue`:
  ///   DlgQueue::Follow(*this, [] { return BoxAnimationCtr::PlayBoxAnimation(0); });
  static std::function<bool()> PlayBoxAnimation(int id, std::function<void()> callBack_AnimationOver = {});
  /// Shows the closed box while the player waits for the server's answer. `PlayBoxAnimation` then opens it;
  /// without that call the box disappears after some seconds.
  static void StandBy(int id);
  /// Called when the server has answered. If it has refused, the box disappears.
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
  int waiting_ = -1;      ///< the box that waits for the server's answer; -1: none
  bool stoodBy_ = false;  ///< the box was already visible when its opening began
  float duration_ = 0;    ///< of the current opening, in seconds
  Tween playing_, fading_;
};
