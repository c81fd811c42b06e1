#pragma once
#include <array>

#include "engine/ui/Controls.h"

/// A table in the shop's carousel.
class TableItem : public Component {
 public:
  FIELDS(Component, picture, title, gift, giftNum, buy, priceIcon, price, use, useWord)
  Ref<Sprite> picture, title, priceIcon;
  Ref<Node> gift;  ///< the coins that come with the table
  Ref<Label> giftNum, price, useWord;
  Ref<Button> buy, use;

  void Create() override;
  void UpdateUI(int tableId);
  /// Places the table in the carousel. `distance`: from the middle, in tables; below 0: to the left.
  void PlaceAt(float distance);

 private:
  void OnBuy() const;
  int id_ = 0;
};

/// The shop's carousel of tables: the selected table in the light of a lamp, the others in the dark.
class TableGroupCtr : public Component {
 public:
  FIELDS(Component, cards, dots, light)
  std::array<Ref<TableItem>, 5> cards;  ///< in the order of `TableData`
  std::array<Ref<Sprite>, 5> dots;
  Ref<Sprite> light;

  void Show() { Refresh(); }
  void Refresh();
  void Drag(float units);  ///< in design units; below 0: to the left
  void DragOver();         ///< call when the player releases the tables

  /// Makes this table the player's current table, in the menu and in matches.
  static void ChangeUsingTable(int tableId);

 private:
  /// Places all tables. `middle`: index of the table in the middle, with a fraction while the row moves.
  void ShowAround(float middle);
  void UpdateUI_Page();
  int LastIndex() const;  ///< index of the last table

  int selectId_ = 0;      ///< index of the selected table
  float middle_ = 0;      ///< `middle` of the last `ShowAround`
  float dragLength_ = 0;  ///< of the current drag, in design units; below 0: to the left
  Tween moveAnimation_, lightAnimation_;
};

/// The touch area for dragging the tables.
class TableScrollCtr : public Component {
 public:
  FIELDS(Component, tables)
  Ref<TableGroupCtr> tables;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;
  void Disable() override { OnPress(false); }  // ends a drag that still runs when the page is closed
};
