#pragma once
#include <cstdint>
#include <string>

struct PiggyData;

/// The state of the player's piggy bank, from the player's record and the table of its levels.
struct PiggyModel {
  int CurrLevel = 0, CoinNum = 0;
  int MaxCoinNum = -1;    ///< coins; -1 if the level isn't in the table
  std::string BreakCost;  ///< "Free" or "$0.99"; empty if it can't be bought on this device
  const PiggyData* data = nullptr;

  static PiggyModel Now();
  static std::string CostOf(const PiggyData& level);
  bool IsHalfFull() const { return MaxCoinNum > 0 && CoinNum >= MaxCoinNum / 2; }
  /// Returns the coins that a match with this entry fee adds.
  int64_t ShareOf(int64_t fee) const;
  float Fill() const { return MaxCoinNum > 0 ? float(CoinNum) / float(MaxCoinNum) : 0; }
};
