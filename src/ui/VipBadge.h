#pragma once
#include "engine/ui/Label.h"

/// Shows the player's VIP card and its factor for one kind of bonus. For `common/VipBadge`.
class VipBadge : public Component {
 public:
  FIELDS(Component, card, factor, bonus, onlyMore)
  Ref<Sprite> card;
  Ref<Label> factor;
  int bonus = -1;  ///< Var::VIP_BONUS_ID_..., from the layout or by `UpdateUi`; -1: none yet

  /// True: the badge is invisible while the player's card has no such bonus. False: the badge then shows the
  /// lowest card that has the bonus, with its factor in a paler colour. Use false only beside a text that
  /// explains the badge.
  bool onlyMore = true;

  void Create() override;
  /// `type`: Var::VIP_BONUS_ID_...
  void UpdateUi(int type);
  void Enable() override {
    if (bonus >= 0) UpdateUi(bonus);
  }
};
