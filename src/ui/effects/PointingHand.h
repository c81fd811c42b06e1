#pragma once
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

/// A moving hand that points at something that the player should touch. The node's position is the fingertip.
///   PointingHand::SetVisible(*avatar, true);
class PointingHand : public Component {
 public:
  /// Shows or hides the hand of a node. Only the hand that was shown last is visible. The hand points from
  /// the lower right. It points from the upper right if the target is near the lower edge of the screen, or
  /// with `fromAbove`, which is for a target with something below it.
  static void SetVisible(Node& target, bool on, bool fromAbove = false);

  void Enable() override;
  void Disable() override;

 private:
  static void ShowOnlyNewest();  ///< hides all hands except the hand that was shown last

  bool on_ = false;
  bool fromAbove_ = false;
  Tween bobbing_;
};
