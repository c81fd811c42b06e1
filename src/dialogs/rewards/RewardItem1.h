#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "proto/shared.fwd.h"

/// An item that the player gets or can get, and its amount. All reward dialogs use this form.
struct RewardItem1 {
  int Type = 0;                ///< Var::ITEM_TYPE_...
  int Id = 0;                  ///< id within the type
  int64_t Num = 0;             ///< amount with the VIP bonus
  int64_t PreNum = Num;        ///< amount without the VIP bonus
  float VipBet = 0;            ///< factor of the VIP bonus; 0: no bonus
  bool ReplacesOwned = false;  ///< the player gets this instead of an item that they already have

  static RewardItem1 ConvertFrom(const CCItem& item);
  static RewardItem1 ConvertFrom(const CCItemEx& item);
  template <class List>
  static std::vector<RewardItem1> ConvertFrom(const List& items) requires requires {
    items.begin();
  }
  {
    std::vector<RewardItem1> rewards;
    for (const auto& item : items) rewards.push_back(ConvertFrom(item));
    return rewards;
  }

  bool IsCoins() const;
  bool HasVipPart() const { return VipBet > 1 && PreNum < Num; }
  /// Returns the name for the player: "Coins", "Velvet Case", "Fire Opal".
  std::string Name() const;
  bool operator==(const RewardItem1&) const = default;
};
using RewardDlgData = RewardItem1;
