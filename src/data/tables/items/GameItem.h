#pragma once
#include <optional>
#include <string_view>
#include <vector>

// In the cells of tables, an item is written "type%id%amount". In a list, "%%" separates the items.
// Some types: 0 coins, 1 gems, 3 free spin, 4 piece coins (the currency for upgrades), 10 cue, 11 table,
// 12 box, 13 cue piece (a quarter of a cue), 14 avatar, 17 avatar frame. For all types, see
// Var::ITEM_TYPE_COIN and the constants after it.

struct GameItem {
  int Type = 0, Id = 0, Num = 0;
};

/// What the player gets. A random amount is written "min#max".
struct RewardItem : GameItem {
  RewardItem() = default;
  RewardItem(int type, int id, int num) : GameItem{type, id, num} {}

  int MinNum = 0, MaxNum = 0;
  bool IsRandomNum = false;

  /// Empty if the text is malformed, which is logged.
  static std::optional<RewardItem> ConvertItem(std::string_view text);
  /// Returns an entry for each item of the list; empty for a malformed item.
  static std::vector<std::optional<RewardItem>> ConvertItems(std::string_view text);
};

/// What the player gets in an exchange.
struct ExchangeItem : GameItem {
  static std::optional<ExchangeItem> ConvertItem(std::string_view text);
  static std::vector<std::optional<ExchangeItem>> ConvertItems(std::string_view text);
};

/// What something costs.
struct CostItem : GameItem {
  static std::optional<CostItem> ConvertItem(std::string_view text);
  static std::vector<std::optional<CostItem>> ConvertItems(std::string_view text);
};

/// A cue's four properties at one upgrade level, 0 to 10 each: "force%spin%time%aim".
struct CueProperty {
  int Force = 0, Spin = 0, Time = 0, Aim = 0;

  static std::optional<CueProperty> ConvertItem(std::string_view text);
  static std::vector<std::optional<CueProperty>> ConvertItems(std::string_view text);
};
