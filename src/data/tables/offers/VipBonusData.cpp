#include "data/tables/offers/VipBonusData.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "data/tables/ParseData.h"

float VipBonusData::GetVipBonusRatio(int id, int vipLevel) {
  const auto* row = GetDataById(id);
  if (!row || row->Bets.empty()) {
    Debuger::LogError("VipBonusData", "no bonus " + std::to_string(id));
    return 1;
  }
  return row->Bets[size_t(std::clamp(vipLevel - 1, 0, int(row->Bets.size()) - 1))];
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
    if (row.Bets.size() % 2) throw ConfigError("an odd number of multipliers: " + row.m_Bets);
    ParseData::GetValue(row.m_OverFlow, &row.OverFlow);
  }
}
