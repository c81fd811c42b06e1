#pragma once
#include <array>

#include "engine/ui/Controls.h"

/// A table of the shop's carousel.
class TableItem : public Component {
 public:
  FIELDS(Component, picture, title, gift, giftNum, buy, priceIcon, price, use, useWord)
  Ref<Sprite> picture, title, priceIcon;
  Ref<Node> gift;  ///< the coins that come with it
  Ref<Label> giftNum, price, useWord;
  Ref<Button> buy, use;

  void Create() override;
  void UpdateUI(int tableId);
  /// How many places it stands beside the lamp.
  void Stand(float away);

 private:
  void OnBuy() const;
  int id_ = 0;
};

/// The tables: one in the light of the lamp, its neighbours waiting in the dark.
class TableGroupCtr : public Component {
 public:
  FIELDS(Component, cards, dots, light)
  std::array<Ref<TableItem>, 5> cards;  ///< in the order of their table
  std::array<Ref<Sprite>, 5> dots;
  Ref<Sprite> light;

  void Show() { Refresh(); }
  void Refresh();
  void Drag(float units);
  void DragOver();

  /// Puts a table into the hall, and into the player's matches.
  static void ChangeUsingTable(int tableId);

 private:
  void Stand(float place);
  void UpdateUI_Page();
  int Last() const;  ///< place of the last one

  int selectId_ = 0;
  float place_ = 0, way_ = 0;  ///< where the lamp is over the row of tables; how far the finger has gone
  Tween moving_, shining_;
};

/// Takes the finger that moves the tables.
class TableScrollCtr : public Component {
 public:
  FIELDS(Component, tables)
  Ref<TableGroupCtr> tables;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 pixels) override;
  void Disable() override { OnPress(false); }  // whoever leaves in the midst of a drag has lifted the finger
};
