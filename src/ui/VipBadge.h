#pragma once
#include "engine/ui/Label.h"

/// The player's VIP card and what it multiplies here, on `common/VipBadge`.
class VipBadge : public Component {
 public:
  FIELDS(Component, card, factor, bonus, onlyMore)
  Ref<Sprite> card;
  Ref<Label> factor;
  int bonus = -1;  ///< from the layout, or by `UpdateUi`

  /// Hidden while it multiplies by one. Otherwise the first card that brings more stands there, in a paler
  /// colour: where a text says so.
  bool onlyMore = true;

  /// `type`: Var::VIP_BONUS_ID_...
  void UpdateUi(int type);
  void Enable() override {
    if (bonus >= 0) UpdateUi(bonus);
  }
};
