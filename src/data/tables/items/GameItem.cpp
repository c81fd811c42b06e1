/*
 * Parses the item texts of table cells. A list is cut at "%%" into items, and each item at "%"
 * into numbers, which a small function per type assembles. Convert catches the ConfigError of a
 * malformed item, logs it and returns an empty optional, so one bad item doesn't stop the others.
 */
#include "data/tables/items/GameItem.h"

#include "core/log/Debuger.h"
#include "data/tables/ParseData.h"

namespace {

std::vector<std::string_view> SplitBy(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  for (size_t from = 0;;) {
    const size_t to = text.find(separator, from);
    // At the last part, `to` is npos and the length is huge, but substr stops at the end of the
    // text. An empty text gives one empty part.
    parts.push_back(text.substr(from, to - from));
    if (to == text.npos) return parts;
    from = to + separator.size();
  }
}

int Number(std::string_view text) {
  int value = 0;
  ParseData::GetValue(text, &value);
  return value;
}

/// Splits an item's text, and returns the item that `read` makes of the parts. If the text is malformed or
/// has fewer than `minParts` parts, logs an error and returns nothing.
template <class Item, class Read>
std::optional<Item> Convert(std::string_view name, std::string_view text, size_t minParts, Read read) {
  try {
    const auto values = SplitBy(text, "%");
    // Further parts are ignored: "0%0%5%9" reads like "0%0%5".
    if (values.size() < minParts)
      throw ConfigError(std::string(name) + " ConvertItem(): itemStr's format is not correct!");
    return read(values);
  } catch (const ConfigError& error) {
    Debuger::LogError(name, std::string(error.what()) + " (" + std::string(text) + ")");
    return {};
  }
}

template <class Item>
std::vector<std::optional<Item>> ConvertList(std::string_view text) {
  std::vector<std::optional<Item>> items;
  // "1%0%5%%0%0%100" gives two entries. A malformed item keeps its place as an empty entry, which
  // matters where the position is an upgrade level. An empty part adds no entry, so an empty cell
  // gives an empty list.
  for (const auto part : SplitBy(text, "%%"))
    if (!part.empty()) items.push_back(Item::ConvertItem(part));
  return items;
}

template <class Item>
Item PlainItem(const std::vector<std::string_view>& parts) {
  // The inner braces fill the GameItem base. This works only while the item type is an aggregate,
  // so it can't be used for RewardItem, which has constructors.
  return {{Number(parts[0]), Number(parts[1]), Number(parts[2])}};
}

}  // namespace

std::optional<RewardItem> RewardItem::ConvertItem(std::string_view text) {
  return Convert<RewardItem>("RewardItem", text, 3, [](const auto& parts) {
    if (parts[2].find('#') == parts[2].npos)
      return RewardItem(Number(parts[0]), Number(parts[1]), Number(parts[2]));
    // "0%0%50#100" gives MinNum 50 and MaxNum 100. Num stays 0, so callers must check IsRandomNum
    // before they use it.
    const auto range = SplitBy(parts[2], "#");
    if (range.size() != 2)
      throw ConfigError("RewardItem ConvertItem(): iteStr's format is not correct, no min and max num");
    RewardItem item(Number(parts[0]), Number(parts[1]), 0);
    item.MinNum = Number(range[0]);
    item.MaxNum = Number(range[1]);
    item.IsRandomNum = true;
    return item;
  });
}

std::optional<ExchangeItem> ExchangeItem::ConvertItem(std::string_view text) {
  return Convert<ExchangeItem>("ExchangeItem", text, 3, PlainItem<ExchangeItem>);
}

std::optional<CostItem> CostItem::ConvertItem(std::string_view text) {
  return Convert<CostItem>("CostItem", text, 3, PlainItem<CostItem>);
}

std::optional<CueProperty> CueProperty::ConvertItem(std::string_view text) {
  return Convert<CueProperty>("CueProperty", text, 4, [](const auto& parts) {
    return CueProperty{Number(parts[0]), Number(parts[1]), Number(parts[2]), Number(parts[3])};
  });
}

std::vector<std::optional<RewardItem>> RewardItem::ConvertItems(std::string_view text) {
  return ConvertList<RewardItem>(text);
}
std::vector<std::optional<ExchangeItem>> ExchangeItem::ConvertItems(std::string_view text) {
  return ConvertList<ExchangeItem>(text);
}
std::vector<std::optional<CostItem>> CostItem::ConvertItems(std::string_view text) {
  return ConvertList<CostItem>(text);
}
std::vector<std::optional<CueProperty>> CueProperty::ConvertItems(std::string_view text) {
  return ConvertList<CueProperty>(text);
}
