/*
 * Translates between cue pieces and cues in both directions. Prepare throws if two rows name the
 * same cue, because the search by cue returns the first match and so needs it to be the only one.
 */
#include "data/tables/items/FragmentData.h"

#include <set>

#include "data/tables/ParseData.h"

int FragmentData::GetCueIdByFragmentId(int id) {
  const auto* row = GetDataById(id);
  return row ? row->m_CueId : -1;
}

int FragmentData::GetFragmentIdByCueId(int cueId) {
  const auto* row = Datas().Find([cueId](const FragmentData& piece) { return piece.m_CueId == cueId; });
  return row ? row->m_Id : -1;
}

void FragmentData::Prepare(std::vector<FragmentData>& rows) {
  std::set<int> cues;
  for (const auto& row : rows)
    if (!cues.insert(row.m_CueId).second)
      throw ConfigError("two kinds of cue pieces make the same cue: " + std::to_string(row.m_CueId));
}
