/*
 * Prepares the rows of the event tables and links rows that belong together. An event finds its
 * rewards by scanning their table at each call, so that table has to be loaded by then, while the
 * steps of a daily win tier are linked once, at load.
 */
#include <algorithm>

#include "data/tables/events/EventDailyWinRewardData.h"
#include "data/tables/events/EventData.h"

namespace {
/// Commas separate a table's cells, so the tables have percent signs where a description has commas.
void RestoreCommas(std::string& description) {
  std::replace(description.begin(), description.end(), '%', ',');
}
}  // namespace

std::vector<const EventRewardsData*> EventData::GetRewardsData() const {
  std::vector<const EventRewardsData*> rewards;
  for (const auto& row : EventRewardsData::Datas())
    if (row.m_ComActivityTypeId == m_Id) rewards.push_back(&row);
  return rewards;
}

void EventData::Prepare(std::vector<EventData>& rows) {
  for (auto& row : rows) RestoreCommas(row.m_Des);
}

void EventRewardsData::Prepare(std::vector<EventRewardsData>& rows) {
  for (auto& row : rows) {
    // Only the description gets its commas back: in the item text, percent signs separate the
    // values.
    row.RewardItems = RewardItem::ConvertItems(row.m_RewardItems);
    RestoreCommas(row.m_Des);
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
    // The steps may stand before or after their stage row, so the whole vector is searched.
    for (const auto& other : rows)
      if (other.m_StageType == row.m_StageType && !other.IsStage()) row.PreWinRewardDatas.push_back(&other);
  }
}
