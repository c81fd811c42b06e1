#include <algorithm>

#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"

std::vector<const EventRewardsData*> EventData::GetRewardsData() const {
  std::vector<const EventRewardsData*> rewards;
  for (const auto& row : EventRewardsData::Datas())
    if (row.m_ComActivityTypeId == m_Id) rewards.push_back(&row);
  return rewards;
}

void EventData::Prepare(std::vector<EventData>& rows) {
  for (auto& row : rows) std::replace(row.m_Des.begin(), row.m_Des.end(), '%', ',');
}

void EventRewardsData::Prepare(std::vector<EventRewardsData>& rows) {
  for (auto& row : rows) {
    row.RewardItems = RewardItem::ConvertItems(row.m_RewardItems);
    std::replace(row.m_Des.begin(), row.m_Des.end(), '%', ',');
  }
}

std::vector<const EventDailyWinRewardData*> EventDailyWinRewardData::StageDatas() {
  std::vector<const EventDailyWinRewardData*> stages;
  for (const auto& row : Datas())
    if (row.IsStage()) stages.push_back(&row);
  return stages;
}

void EventDailyWinRewardData::Prepare(std::vector<EventDailyWinRewardData>& rows) {
  for (auto& row : rows) {
    row.RewardItem = ::RewardItem::ConvertItem(row.m_RewardItems);
    if (!row.IsStage()) continue;
    for (const auto& other : rows)
      if (other.m_StageType == row.m_StageType && !other.IsStage()) row.PreWinRewardDatas.push_back(&other);
  }
}
