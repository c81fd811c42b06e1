#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

/// A kind of cue box, in the shop and in the dialog. The player can open a box of this kind or, without one,
/// buy it.
class CueBoxItem : public Component {
 public:
  FIELDS(Component, id, buy, priceIcon, price, open, info, owned, ownedNum)
  int id = 0;  ///< 0 Tin Box, 1 Oak Case, 2 Velvet Case
  Ref<Button> buy, open, info;
  Ref<Sprite> priceIcon;
  Ref<Label> price, ownedNum;
  Ref<Node> owned;

  void Create() override;
  void UpdateUI();

 private:
  void BuyBox() const;
  /// Calls `action`. If this item is in a dialog, closes the dialog first.
  void CloseDialogThen(std::function<void()> action);
};

/// The three kinds of cue boxes, as a page of the shop.
class ItemGroupCtr : public Component {
 public:
  FIELDS(Component, items)
  std::array<Ref<CueBoxItem>, 3> items;
  void UpdateUI() {
    for (auto& item : items) item->UpdateUI();
  }
};

/// The three kinds of cue boxes, as a dialog. It opens from the menu, from the balance of piece coins in the
/// shop, from a cue with missing pieces, and after the purchase of a box.
class BuyCueBoxDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, boxes)
  Ref<ItemGroupCtr> boxes;
  void Refresh() override { boxes->UpdateUI(); }

 protected:
  void Init() override { Refresh(); }
};
