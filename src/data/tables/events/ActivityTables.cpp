/*
 * Converts the item texts of the festival tables when they are loaded, and answers lookups on the
 * converted rows. The Prepare functions must run first: until then the items are empty, so the
 * price lookups find nothing. Those lookups scan the table in order and return the first match, or
 * null.
 */
#include "core/values/Var.h"
#include "data/records/PlayerData.h"
#include "data/tables/events/ActivityContentData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/events/ActivityExchangeData.h"
#include "data/tables/events/ActivityGoodsPriceData.h"

void ActivityData::Prepare(std::vector<ActivityData>& rows) {
  for (auto& row : rows) {
    if (row.m_Rewards.empty()) continue;
    // For a random amount such as "0%0%5#10", Num is 0, so RewardNum is 0 as well.
    if (const auto reward = RewardItem::ConvertItem(row.m_Rewards)) {
      row.RewardType = reward->Type;
      row.RewardId = reward->Id;
      row.RewardNum = reward->Num;
    }
  }
}

void ActivityExchangeData::Prepare(std::vector<ActivityExchangeData>& rows) {
  for (auto& row : rows) {
    row.ExchangeItems = ExchangeItem::ConvertItems(row.m_ExchangeItems);
    row.CostItems = CostItem::ConvertItems(row.m_CostItem);
    if (!row.IsStage()) continue;
    // The pointers lead into this same vector. Moving the vector into its table keeps them valid,
    // but adding, removing or sorting rows after this point would not.
    for (const auto& other : rows)
      if (other.m_StageType == row.m_StageType && !other.IsStage()) row.PreExchangeDatas.push_back(&other);
  }
}

const ActivityContentData* ActivityContentData::VideoData() {
  const ActivityContentData* video = nullptr;
  for (const auto& row : Datas())
    if (row.m_ActivityId == Var::CUR_FESTIVAL_ACTIVITY_ID &&
        row.m_VisitName == Var::CUR_FESTIVAL_VN_WATCH_VIDEOS)
      video = &row;  // of several rows, the last one counts
  return video;
}

void ActivityContentData::Prepare(std::vector<ActivityContentData>& rows) {
  for (auto& row : rows) row.RewardItems = RewardItem::ConvertItems(row.m_RewardItems);
}

const ActivityGoodsPriceData* ActivityGoodsPriceData::GetDataByRewardItem(int type, int id, int activityId) {
  return Datas().Find([=](const auto& row) {
    // A malformed item is empty, so it must be tested before its fields are read; such a row never
    // matches.
    return row.GoodsItem && row.GoodsItem->Type == type && row.GoodsItem->Id == id &&
           row.m_ActivityId == activityId;
  });
}

const ActivityGoodsPriceData* ActivityGoodsPriceData::GetDataByCostItem(int type, int id, int activityId) {
  return Datas().Find([=](const auto& row) {
    return row.CostItem && row.CostItem->Type == type && row.CostItem->Id == id &&
           row.m_ActivityId == activityId;
  });
}

void ActivityGoodsPriceData::Prepare(std::vector<ActivityGoodsPriceData>& rows) {
  for (auto& row : rows) {
    row.CostItem = ::CostItem::ConvertItem(row.m_CostItem);
    row.GoodsItem = RewardItem::ConvertItem(row.m_Item);
  }
}
