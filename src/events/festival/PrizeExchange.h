#pragma once
#include "data/tables/events/ActivityExchangeData.h"
#include "dialogs/rewards/RewardItem1.h"
#include "engine/ui/Widget.h"
#include "proto/activities.fwd.h"

class UniverseDlgCtr;

/// Exchanges festival goods for prizes. `OperationResponseDlgCtr` waits for the answer, and shows a single
/// prize or why there is none. Several prizes appear in the next dialog (`PackRewardDlgCtr`).
struct PrizeExchange {
  /// `exchangeId`: the prize's id in `ActivityExchangeData`.
  static void RequestPrize(int activity, int exchangeId);
  /// Passes the server's answer to the dialog. Call `ActivityState::Apply` with the same answer first.
  static void HandleAnswer(const CCHandleActivityExchangeResponse& answer);

  /// Shows the rewards in a dialog; if there are many, on several pages.
  static UniverseDlgCtr* ShowRewards(const std::vector<RewardItem1>& rewards);

  static RewardItem1 PrizeOf(const ActivityExchangeData& row);
  /// Shows the prize's image, as large as fits into `maxSize`. For coins and gems, the image is a small,
  /// medium or large heap, depending on their number.
  static void SetImage(const Ref<Sprite>& sprite, const RewardItem1& prize, Vec2 maxSize);
  /// Returns "5,000" for coins and gems, "x3" for other things, and the name for a single thing.
  static std::string AmountText(const RewardItem1& prize);
};
