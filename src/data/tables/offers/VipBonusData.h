#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A bonus of VIP players: the multiplier for what they get from one source. Ids: 0 coin packs, 1 gem packs,
/// 2 wheel, 3 hourly coins, 4 videos, 5 match experience, 6 daily spin, 7 vouchers, 8 hamper, 9 daily bonus.
/// The rows are in the order in which they are shown.
struct VipBonusData : RowsById<VipBonusData> {
  int m_Id = 0;
  std::string m_Name;
  int m_ShowId = 0;
  std::string m_Bets;      ///< multipliers for the VIP cards 1 to 6 (see kTopCard), joined by "_"
  std::string m_OverFlow;  ///< what the top card adds to the multiplier for each 300000 points

  MEMBERS(m_Id, m_Name, m_ShowId, m_Bets, m_OverFlow)

  std::vector<float> Bets;
  float OverFlow = 0;

  static constexpr int kTopCard = 6;  ///< each VIP level has a card; the first is 1
  /// Returns the player's card, 1 to 6. `lv`: the VIP level in the player's record, from 0.
  static int CardOf(int lv) { return std::clamp(lv + 1, 1, kTopCard); }

  /// Returns the multiplier for a card. A number out of range counts as the nearest card. Returns 1 for an
  /// unknown bonus.
  static float GetVipBonusRatio(int id, int card);
  /// Returns the multiplier for a player, with `lv` and `exp` from the player's record. With the top card,
  /// each 300000 points add the row's `OverFlow`, in steps of 3000 points. The test server uses this, too.
  static float GetPlayerBonusRatio(int id, int lv, int64_t exp);
  /// Returns the amount multiplied by such a factor. Halves are rounded up. The test server also uses this,
  /// so that a purchase gives what the store shows.
  static int64_t WithFactor(int64_t amount, float factor);
  /// VIP points for a pack of coins or gems, by the pack's position in the store.
  static constexpr int kPackPoints[] = {65, 180, 415, 960, 2795, 6500};
  /// VIP points that a player needs for the second card and up.
  static constexpr int kPointsForCard[] = {120, 800, 2000, 13500, 70000};
  /// Returns a text such as "x1.5", with at most two decimals.
  static std::string FactorText(float factor);
  static void Prepare(std::vector<VipBonusData>& rows);
};
