#pragma once
#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"
#include "ui/host/RootView.h"

/// The 3D model of a box that can be opened. The lid opens by turning its node about x.
class BoxModel : public Component {
 public:
  FIELDS(Component, lid, light, seconds)
  Ref<Node> lid;
  Color light;        ///< colour of the light from the box
  float seconds = 0;  ///< duration of its opening; 0: `BoxAnimationCtr::animationDuration`

  /// Sets the positions of parts that only this model has, `now` seconds after the opening began.
  virtual void Pose(float now) {}
  static constexpr float kLidOpensAt = 0.46f;  ///< seconds after the opening began
};

/// Plays the opening of a box: the box lands with two knocks and shakes, the lid springs open, and the light
/// from the box fills the screen. The next dialog, with the contents, appears out of this light.
class BoxAnimationCtr : public Component, public RootView {
 public:
  FIELDS(Component, boxes, room, stage, box, halo, well, sparks, flash, flashColor, animationDuration, playId)
  std::vector<Ref<BoxModel>> boxes;  ///< by id; a new kind of box needs a layout such as shop/box/Tin
  Ref<Node> room, stage;             ///< a dark background; the 3D scene with its camera
  Ref<Node> box;                     ///< the node that moves, with all models below it
  std::vector<Ref<Widget>> halo;     ///< light behind the box
  Ref<Sprite> well, flash;           ///< light from the box; light over the whole screen
  Ref<Particles> sparks;
  Color flashColor;
  float animationDuration = 1.7f;  ///< seconds, for models without their own duration
  int playId = -1;  ///< the box that is being opened; -1: none. A layout can set it to show the animation

  /// Plays the opening and blocks touches until it ends, then runs the callback. Without a model for the box,
  /// runs the callback at once and returns an empty function. Otherwise returns a function that tells whether
  /// the opening still runs, for a step of the `DlgQueue`:
  ///   DlgQueue::AddFollowUpDialog(*this, [] { return BoxAnimationCtr::PlayBoxAnimation(0); });
  static std::function<bool()> PlayBoxAnimation(int id, std::function<void()> callBack_AnimationOver = {});
  /// Shows the closed box while the player waits for the server's answer. `PlayBoxAnimation` then opens it;
  /// without that call the box disappears after some seconds.
  static void ShowWaitingBox(int id);
  /// Call when the server has answered. If it has refused, the waiting box disappears.
  static void OnAnswer(bool isGranted);

  void Start() override;
  void Disable() override;
  /// A waiting box disappears. An opening ends at once, and its callback runs.
  void HideAtOnce() override { waitingBox_ < 0 ? FinishOpening() : Hide(); }

 private:
  bool HasModel(int id) const;
  void Show(int id);
  void Hide();
  void Play(int id);
  void Pose(float now);            ///< `now`: seconds after the opening began
  void PoseWaitingBox(float now);  ///< `now`: seconds after the box appeared
  void FinishOpening();            ///< does nothing if no box is being opened

  std::function<void()> onOver_;
  int waitingBox_ = -1;       ///< the box that waits for the server's answer; -1: none
  bool wasVisible_ = false;   ///< the box was already visible when its opening began
  float openingSeconds_ = 0;  ///< duration of the current opening
  Tween boxAnimation_, flashAnimation_;
};
