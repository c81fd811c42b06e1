#pragma once
#include "data/tables/events/ActivityExchangeData.h"
#include "dialogs/rewards/RewardItem1.h"
#include "engine/ui/Widget.h"
#include "proto/activities.fwd.h"

class UniverseDlgCtr;

/// A prize of a festival, from the wish to the prize in one's hand: the operation dialog waits, and shows
/// what came or why nothing did.
struct PrizeExchange {
  static void Ask(int activity, int row);
  /// After the activity's state has taken the answer.
  static void Answer(const CCHandleActivityExchangeResponse& answer);

  /// Several things at once; in a dialog of their own, one page of them after the other.
  static UniverseDlgCtr* ShowRewards(const std::vector<RewardItem1>& rewards);

  static RewardItem1 PrizeOf(const ActivityExchangeData& row);
  /// The prize's picture, as large as fits into `room`: of coins and gems a heap that fits their number.
  static void SetPicture(const Ref<Sprite>& sprite, const RewardItem1& prize, Vec2 room);
  /// "5,000", "x3"; for a single thing its name.
  static std::string Amount(const RewardItem1& prize);
};
