#pragma once
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

/// A hand that bobs at something until the player has touched it. Its fingertip is the node's place.
///   PointingHand::At(*avatar, true);
class PointingHand : public Component {
 public:
  /// Comes or goes; one for each node. Of several only the last one that came is seen. It comes from the
  /// lower right, or from the upper right where something stands below the target.
  static void At(Node& target, bool on, bool fromAbove = false);

  void Enable() override;
  void Disable() override;

 private:
  static void ShowLast();

  bool on_ = false;
  bool fromAbove_ = false;
  Tween bobbing_;
};
