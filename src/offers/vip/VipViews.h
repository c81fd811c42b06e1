#pragma once
#include <array>

#include "data/tables/offers/VipBonusData.h"
#include "engine/ui/Label.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// The VIP page: the player's card, its points and its most important privileges.
class VipView : public Page {
 public:
  FIELDS(Page, card, nextCard, nextText, level, points, balls, gains)
  ACTIONS(Page, OnShowPrivilege)
  Ref<Sprite> card, nextCard;
  Ref<Label> nextText, level, points;
  std::vector<Ref<Node>> balls;  ///< progress to the next card: they light up one after the other
  std::vector<Ref<Node>> gains;  ///< the most important privileges; layout `rewards/VipGain`

  void Refresh() override;
  void OnShowPrivilege();

 protected:
  void Init() override { Refresh(); }
};

/// A privilege: icon, name, and its factor for each card.
class VipPrivilegeItem : public Component {
 public:
  FIELDS(Component, icon, name, own, bets)
  Ref<Node> icon;
  Ref<Node> own;  ///< highlights the factor of the player's card
  Ref<Label> name;
  std::array<Ref<Label>, VipBonusData::kTopCard> bets;  ///< factors by card

  void UpdateUI(const VipBonusData& row);
  /// Shows the icon of a privilege on a node: an emoji or a sprite.
  static void SetIcon(Node& icon, int id);
};

/// Lists all privileges and their factors for each card. The column of the player's card is highlighted.
class VipPrivilegeView : public Page {
 public:
  FIELDS(Page, rows, cards, own, glint)
  Ref<RowList> rows;
  std::array<Ref<Node>, VipBonusData::kTopCard> cards;
  Ref<Node> own, glint;  ///< highlight the column of the player's card

  void Refresh() override;

 protected:
  void Init() override;
};
