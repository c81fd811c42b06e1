#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "proto/shared.fwd.h"

/// Something that the player was given. All reward dialogs show it, and what is given flies home by it.
struct RewardItem1 {
  int Type = 0;        ///< Var::ITEM_TYPE_...
  int Id = 0;          ///< within its type
  int64_t Num = 0;     ///< what the player got
  int64_t PreNum = 0;  ///< the same before the VIP card added its part
  float VipBet = 0;    ///< the card's factor; 0: it added nothing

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
  /// As the game calls it: "Coins", "Velvet Case", "Fire Opal".
  std::string Name() const;
  bool operator==(const RewardItem1&) const = default;
};
using RewardDlgData = RewardItem1;
