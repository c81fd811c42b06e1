#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A cue piece: a quarter of a cue from the cue boxes (CueData::TYPE_BOX). Four pieces of the same kind make
/// the cue.
struct FragmentData : RowsById<FragmentData> {
  int m_Id = 0;
  std::string m_Name;
  int m_CueId = 0;
  /// Given instead of a piece that the player can't use: type of the item, smallest and largest amount.
  int m_insteadType = 0, m_insteadMin = 0, m_insteadMax = 0;

  MEMBERS(m_Id, m_Name, m_CueId, m_insteadType, m_insteadMin, m_insteadMax)

  /// These two return -1 for an unknown piece, and for a cue that isn't made of pieces.
  static int GetCueIdByFragmentId(int id);
  static int GetFragmentIdByCueId(int cueId);

  static void Prepare(std::vector<FragmentData>& rows);
};
