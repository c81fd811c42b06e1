#pragma once
#include "engine/scene/Component.h"

/// What the shop does while it is closed: equips what was bought anywhere, and tells who can't afford
/// something what is missing.
class ShopAnswers : public Component {
 public:
  void Create() override;
};
