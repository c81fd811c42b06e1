#pragma once
#include <cstdint>
#include <string>

struct PiggyData;

/// How the player's piggy bank stands, by their record and the table of its levels.
struct PiggyModel {
  int CurrLevel = 0, CoinNum = 0;
  int MaxCoinNum = -1;    ///< -1: there is no such level
  std::string BreakCost;  ///< "Free", "$0.99"; empty: it is not sold here
  const PiggyData* data = nullptr;

  static PiggyModel Now();
  static std::string CostOf(const PiggyData& level);
  /// Worth breaking.
  bool IsHalfFull() const { return MaxCoinNum > 0 && CoinNum >= MaxCoinNum / 2; }
  /// What a match with that entry fee adds.
  int64_t ShareOf(int64_t fee) const;
  float Fill() const { return MaxCoinNum > 0 ? float(CoinNum) / float(MaxCoinNum) : 0; }
};
