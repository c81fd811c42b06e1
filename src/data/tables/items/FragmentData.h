#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A cue piece: four of a kind make a box cue.
struct FragmentData : RowsById<FragmentData> {
  int m_Id = 0;
  std::string m_Name;
  int m_CueId = 0;
  int m_insteadType = 0, m_insteadMin = 0, m_insteadMax = 0;

  MEMBERS(m_Id, m_Name, m_CueId, m_insteadType, m_insteadMin, m_insteadMax)

  /// -1 for an unknown piece, or for a cue that is not made of pieces.
  static int GetCueIdByFragmentId(int id);
  static int GetFragmentIdByCueId(int cueId);

  static void Prepare(std::vector<FragmentData>& rows);
};
