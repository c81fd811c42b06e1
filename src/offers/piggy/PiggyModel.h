#pragma once
#include <cstdint>
#include <string>

struct PiggyData;

/// The state of the player's piggy bank, from the player's record and the table `PiggyData`.
struct PiggyModel {
  int CurrLevel = 0, CoinNum = 0;
  int MaxCoinNum = -1;    ///< coins in a full bank; -1 if the level isn't in the table
  std::string BreakCost;  ///< "Free" or a price such as "$0.99"; empty if the device has no store for it
  const PiggyData* data = nullptr;  ///< row of `CurrLevel`; null if it isn't in the table

  static PiggyModel Current();
  static std::string PriceText(const PiggyData& level);  ///< the text for `BreakCost`
  bool IsHalfFull() const { return MaxCoinNum > 0 && CoinNum >= MaxCoinNum / 2; }
  /// Returns the coins that a match with this entry fee adds.
  int64_t CoinsFromFee(int64_t fee) const;
  /// Returns how full the bank is: 0 to 1.
  float FillFraction() const { return MaxCoinNum > 0 ? float(CoinNum) / float(MaxCoinNum) : 0; }
};
