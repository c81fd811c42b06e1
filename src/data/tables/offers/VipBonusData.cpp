#include "data/tables/offers/VipBonusData.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/log/Debuger.h"
#include "data/tables/ParseData.h"

float VipBonusData::GetVipBonusRatio(int id, int card) {
  const auto* row = GetDataById(id);
  if (!row || row->Bets.empty()) {
    Debuger::LogError("VipBonusData", "There is no bonus with the id " + std::to_string(id));
    return 1;
  }
  return row->Bets[size_t(std::clamp(card - 1, 0, int(row->Bets.size()) - 1))];
}

float VipBonusData::GetPlayerBonusRatio(int id, int lv, int64_t exp) {
  const float factor = GetVipBonusRatio(id, CardOf(lv));
  const auto* row = GetDataById(id);
  if (!row || CardOf(lv) < kTopCard) return factor;
  constexpr float kOverFlowPoints = 300000;
  const float overFlows = std::nearbyint(float(exp) / kOverFlowPoints * 100) / 100;  // to two decimals
  return factor + overFlows * row->OverFlow;
}

int64_t VipBonusData::WithFactor(int64_t amount, float factor) {
  // As a float, 1.05 is a little less than 1.05. So calculate with integers: factors have at most four
  // decimals.
  constexpr int64_t kOne = 10000;
  return (amount * std::llround(double(factor) * kOne) + kOne / 2) / kOne;
}

std::string VipBonusData::FactorText(float factor) {
  return fmt::format("x{}", std::round(double(factor) * 100) / 100);
}

void VipBonusData::Prepare(std::vector<VipBonusData>& rows) {
  std::stable_sort(rows.begin(), rows.end(),
                   [](const auto& a, const auto& b) { return a.m_ShowId < b.m_ShowId; });
  for (auto& row : rows) {
    for (size_t from = 0; from <= row.m_Bets.size();) {
      const size_t to = std::min(row.m_Bets.find('_', from), row.m_Bets.size());
      ParseData::GetValue(std::string_view(row.m_Bets).substr(from, to - from), &row.Bets.emplace_back());
      from = to + 1;
    }
    // The game's own table has six multipliers in each row. Any other even number is valid, too.
    if (row.Bets.size() % 2) throw ConfigError("an odd number of multipliers: " + row.m_Bets);
    ParseData::GetValue(row.m_OverFlow, &row.OverFlow);
  }
}
