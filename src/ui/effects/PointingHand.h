#pragma once
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

/// A hand that bobs at something until the player has touched it. Its fingertip is the node's place.
///   PointingHand::At(*avatar, true);
class PointingHand : public Component {
 public:
  /// Where the hand comes from. Usually that is below, at the lower edge of the screen above.
  enum class From { Usual, Above, Right };
  /// Comes or goes; one for each node. Of several only the last one that came is seen.
  static void At(Node& target, bool on, From from = From::Usual);
  /// Whoever has never played online is led to a table, and until then to nothing else in the hall.
  static bool LeadsToTable();

  void Enable() override;
  void Disable() override;

 private:
  static void ShowLast();

  bool on_ = false;
  From from_ = From::Usual;
  Tween bobbing_;
};
