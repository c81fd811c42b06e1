#pragma once
#include "engine/scene/Component.h"

/// Equips a new cue or table when the player presses "Equip" in the dialog that shows it. Shows the cue piece
/// from an opened box, and offers to make a cue when the player gets its fourth piece.
class ShopAnswers : public Component {
 public:
  void Create() override;
};
