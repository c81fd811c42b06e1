#pragma once
#include "engine/scene/Component.h"

/// Equips what the player has just got, wherever that was, and shows what an opened box held.
class ShopAnswers : public Component {
 public:
  void Create() override;
};
