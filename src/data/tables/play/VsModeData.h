#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A match mode: its name, its entry fee, and what the winner gets.
/// Ids 0 to 99 are 8-ball, 100 to 199 9-ball, 200 and up 8-ball tournaments.
struct VsModeData : Rows<VsModeData> {
  int m_Id = 0;
  std::string m_Name, m_Dsp;
  int m_Rule = 0;      ///< bits: 1 call pocket, 2 only in the 3D view, 4 guide lines shown
  int m_EntryFee = 0;  ///< coins; -1: all in, both players pay as much as the poorer player has
  int m_Reward = 0;    ///< coins
  /// The game announces the mode when the player reaches this level; 0: never. In a challenge, both players
  /// need this level. The first level is 1.
  int m_LockLv = 0;
  int m_RewardExp = 0;

  MEMBERS(m_Id, m_Name, m_Dsp, m_Rule, m_EntryFee, m_Reward, m_LockLv, m_RewardExp)

  std::string ColorDsp;  ///< the description with colour codes

  static VsModeData* GetVsModeDataById(int id) {
    return Datas().Find([id](const VsModeData& row) { return row.m_Id == id; });
  }

  bool IsNineBall() const { return m_Id >= 100 && m_Id < 200; }
  bool IsCallPocket() const { return m_Rule & 1; }
  bool IsOnlyIn3dView() const { return m_Rule & 2; }
  bool HasGuideLine() const { return m_Rule & 4; }
  bool IsAllIn() const { return m_EntryFee == -1; }

  void HandleDsp();  ///< writes `ColorDsp`
  static void Prepare(std::vector<VsModeData>& rows);
};
