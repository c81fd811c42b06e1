/*
 * Finds countries by binary search, so the rows must stay in ascending order of `m_Id`.
 */
#include "data/tables/play/CountryData.h"

#include <algorithm>

const CountryData* CountryData::GetDataById(int id) {
  const auto* found = std::lower_bound(Datas().begin(), Datas().end(), id,
                                       [](const CountryData& row, int value) { return row.m_Id < value; });
  // The search stops at the first id that isn't lower, so a gap in the ids would otherwise return
  // the next country.
  return found != Datas().end() && found->m_Id == id ? found : nullptr;
}

std::string CountryData::GetIconNameById(int id) {
  constexpr int kLastId = 238;  // of the built-in table
  const auto* row = id >= 0 && id <= kLastId ? GetDataById(id) : nullptr;
  return row ? row->m_IconName : "";
}
