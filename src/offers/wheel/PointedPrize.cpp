/*
 * Shows a row of the wheel's table as image, amount and name, with the image fitted into `room`.
 */
#include "offers/wheel/PointedPrize.h"

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/tables/offers/SlotData.h"
#include "dialogs/rewards/PackRewardItem.h"

void PointedPrize::UpdateUI(const SlotData& row) {
  const RewardItem1 prize{row.m_Type, row.m_SubId, row.m_Num};
  PackRewardItem::SetImage(picture, prize, room);
  const bool isMoney = row.m_Type == Var::ITEM_TYPE_COIN || row.m_Type == Var::ITEM_TYPE_GEM;
  // Coins and gems show the full number with commas; other prizes use the format for quantities.
  number->setText(isMoney ? StrUtil::GetNumWithComma(row.m_Num) : StrUtil::FormatQuantity(row.m_Num));
  // The image of a cue piece needs no name.
  what->setText(row.m_Type == Var::ITEM_TYPE_FRAGMENT ? "" : prize.Name());
}
