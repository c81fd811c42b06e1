#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// An achievement with three tiers. PoolData::onAchievementProgress reports the progress by the id.
struct AchievementData : Rows<AchievementData> {
  int m_Id = 0;
  std::string m_Name, m_Des;  ///< "[num]" in the description stands for the tier's target
  int m_Type = 0;
  int m_TargetNum1 = 0, m_TargetNum2 = 0, m_TargetNum3 = 0;
  int m_RewardType1 = 0, m_RewardType2 = 0, m_RewardType3 = 0;
  int m_RewardNum1 = 0, m_RewardNum2 = 0, m_RewardNum3 = 0;
  std::string m_Sign;   ///< a sprite ("kit:ball_8") or an emoji
  std::string m_KeyId;  ///< `m_Id` as text

  MEMBERS(m_Id, m_Name, m_Des, m_Type, m_TargetNum1, m_TargetNum2, m_TargetNum3, m_RewardType1, m_RewardType2,
          m_RewardType3, m_RewardNum1, m_RewardNum2, m_RewardNum3, m_Sign, m_KeyId)

  /// Achievements whose progress isn't a sum: the present winning streak, the best single shot, and the
  /// numbers of avatars and cues that the player has, without the avatar and the cue of a new player.
  static constexpr int WIN_STREAK = 6, ONE_SHOT = 8, OWN_AVATARS = 9, OWN_CUES = 31;

  /// Returns the part of `num` that counts for this tier: a tier starts where the tier before ended. But a
  /// streak and a best shot count completely for each tier.
  int CurNum(int tier, int num) const {
    if (m_Id == WIN_STREAK || m_Id == ONE_SHOT || tier <= 0) return num;
    return num - m_TargetNum1 - (tier > 1 ? m_TargetNum2 : 0);
  }
  bool IsReached(int tier, int num) const { return CurNum(tier, num) >= TargetNum(tier); }

  // By tier, 0 to 2. A higher number counts as the last tier.
  int TargetNum(int tier) const { return tier <= 0 ? m_TargetNum1 : tier == 1 ? m_TargetNum2 : m_TargetNum3; }
  int RewardType(int tier) const {
    return tier <= 0 ? m_RewardType1 : tier == 1 ? m_RewardType2 : m_RewardType3;
  }
  int RewardNum(int tier) const { return tier <= 0 ? m_RewardNum1 : tier == 1 ? m_RewardNum2 : m_RewardNum3; }

  static void Prepare(std::vector<AchievementData>& rows) {
    for (auto& row : rows) {
      // Commas separate a table's cells, so the table has "#" where a description has a comma.
      for (char& c : row.m_Des)
        if (c == '#') c = ',';
      row.m_KeyId = std::to_string(row.m_Id);
    }
  }
};
