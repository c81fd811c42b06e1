#pragma once
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

/// A hand that bobs at something until the player has touched it. Its fingertip is the node's place.
///   PointingHand::At(*avatar, true);
class PointingHand : public Component {
 public:
  /// Comes or goes; one for each node.
  static void At(Node& target, bool on);

  void Enable() override;
  void Disable() override { bobbing_.kill(); }

 private:
  bool on_ = false;
  Tween bobbing_;
};
