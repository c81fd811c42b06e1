#pragma once
#include <array>

#include "data/tables/offers/VipBonusData.h"
#include "engine/ui/Label.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// The player's VIP card, its points, and what it brings.
class VipView : public Page {
 public:
  FIELDS(Page, card, nextCard, nextText, level, points, balls, gains)
  ACTIONS(Page, OnShowPrivilege)
  Ref<Sprite> card, nextCard;
  Ref<Label> nextText, level, points;
  std::vector<Ref<Node>> balls;  ///< lit one after the other on the way to the next card
  std::vector<Ref<Node>> gains;  ///< `rewards/VipGain`

  void Refresh() override;
  void OnShowPrivilege();

 protected:
  void Init() override { Refresh(); }
};

/// One privilege: what it is, and what each card makes of it.
class VipPrivilegeItem : public Component {
 public:
  FIELDS(Component, icon, name, own, bets)
  Ref<Node> icon, own;
  Ref<Label> name;
  std::array<Ref<Label>, VipBonusData::kTopCard> bets;

  void UpdateUI(const VipBonusData& row);
  /// The sign of a privilege on a node that has a label or a picture.
  static void SetSign(Node& icon, int id);
};

/// What each VIP card multiplies; the player's own column is lit.
class VipPrivilegeView : public Page {
 public:
  FIELDS(Page, rows, cards, own, glint)
  Ref<RowList> rows;
  std::array<Ref<Node>, VipBonusData::kTopCard> cards;
  Ref<Node> own, glint;

  void Refresh() override;

 protected:
  void Init() override;
};
