#include "offers/wheel/SlotItemEx.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/tables/offers/SlotData.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "ui/SpriteName.h"

std::string SlotItemEx::AmountText(const SlotData& row) {
  if (row.m_Type != Var::ITEM_TYPE_COIN && row.m_Type != Var::ITEM_TYPE_GEM)
    return StrUtil::FormatQuantity(row.m_Num);
  return row.m_Num < 10000 ? StrUtil::GetNumWithComma(row.m_Num) : fmt::format("{}K", row.m_Num / 1000);
}

void SlotItemEx::UpdateUI(const SlotData& row) {
  const int level = std::clamp(row.m_level, 0, 3);
  const bool isCoin = row.m_Type == Var::ITEM_TYPE_COIN, isGem = row.m_Type == Var::ITEM_TYPE_GEM;
  if (isCoin || isGem)  // level 0: a single coin or gem, above: larger and larger heaps
    itemFgSprite->setSprite(level == 0 ? SpriteName::CurrencyIcon(row.m_Type)
                                       : fmt::format("items:{}_icon{}", isCoin ? "Coin" : "Gem", level));
  else
    PackRewardItem::SetImage(itemFgSprite, {row.m_Type, row.m_SubId, row.m_Num}, Vec2(room));
  const Vec2 imageSize = itemFgSprite->naturalSize();
  // The image grows with the level. A heap of coins or gems may even cover the brass rods between the
  // fields.
  const float side = room + (isCoin || isGem ? 3.5f : 1.0f) * float(level);
  if (imageSize.x > 0 && imageSize.y > 0)
    itemFgSprite->size = imageSize * (side / std::max(imageSize.x, imageSize.y));

  constexpr Color kGold{1, 0.953f, 0.627f, 1};
  numLabel->setText(AmountText(row));
  if (level == 3) numLabel->color = kGold;
}
