#pragma once
#include "engine/scene/Component.h"

/// Equips a new cue or table when the player presses "Equip" in its dialog, and shows the contents of opened
/// boxes.
class ShopAnswers : public Component {
 public:
  void Create() override;
};
