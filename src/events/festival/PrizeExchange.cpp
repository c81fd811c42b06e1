/*
 * Requests a prize, passes the server's answer to the dialog that waits for it, and prepares the
 * images and texts of prizes. `RequestPrize` opens the dialog before it sends. `HandleAnswer`
 * looks that dialog up instead of opening one, so the open dialog is the only link between request
 * and answer; no state is kept here.
 */
#include "events/festival/PrizeExchange.h"

#include <algorithm>

#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "net/NetMgr.h"
#include "proto/activities.h"
#include "ui/host/DlgPanelCtr.h"

void PrizeExchange::RequestPrize(int activity, int exchangeId) {
  // If the dialog doesn't open, nothing is requested, because nothing could show the result.
  if (!DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, int(Var::OPERATION_GET_REWARD))) return;
  NetMgr::Instance().HandleActivityExchangeRequest(activity, exchangeId);
}

void PrizeExchange::HandleAnswer(const CCHandleActivityExchangeResponse& answer) {
  // A refusal means that the page shows outdated data.
  if (answer.result() != Var::RESULT_OK) NetMgr::Instance().GetActivityReqeust();
  // The dialog may be gone when the answer arrives. A refusal has requested new data by then, so
  // only the display is skipped.
  auto* host = DlgPanelCtr::Instance();
  auto* dialog = host ? host->getIfLoaded<OperationResponseDlgCtr>() : nullptr;
  if (!dialog) return;
  if (answer.result() != Var::RESULT_OK) return dialog->OnResponse_Refused(answer.result());
  const auto rewards = RewardItem1::ConvertFrom(answer.items());
  // An empty list also takes the second call, so `rewards[0]` is read only if it exists.
  rewards.size() == 1 ? dialog->OnResponse_GetReward(rewards[0]) : dialog->OnResponse_GetRewards(rewards);
}

UniverseDlgCtr* PrizeExchange::ShowRewards(const std::vector<RewardItem1>& rewards) {
  constexpr auto kTitle = "CONGRATULATIONS";
  auto* dialog = DlgPanelCtr::Open<UniverseDlgCtr>(kTitle, "", "", /*waiting=*/false);
  if (dialog) dialog->ShowRewards(rewards, kTitle, "You received the rewards");
  return dialog;
}

RewardItem1 PrizeExchange::PrizeOf(const ActivityExchangeData& row) {
  // The row must have at least one item; further items are ignored.
  const auto& item = *row.ExchangeItems[0];
  return {item.Type, item.Id, item.Num};
}

void PrizeExchange::SetImage(const Ref<Sprite>& sprite, const RewardItem1& prize, Vec2 maxSize) {
  PackRewardItem::SetImage(sprite, prize, maxSize);
  const bool isGems = prize.Type == Var::ITEM_TYPE_GEM;
  if (!isGems && !prize.IsCoins()) return;
  // For example, 30 gems are a large heap, 15 to 29 a medium one, and 4,999 coins a small one.
  const int64_t minLargeHeap = isGems ? 30 : 20000, minMediumHeap = isGems ? 15 : 5000;
  const char* size = prize.Num >= minLargeHeap ? "3" : prize.Num >= minMediumHeap ? "2" : "1";
  sprite->setSprite((isGems ? "items:Gem_icon" : "items:Coin_icon") + std::string(size));
  const Vec2 imageSize = sprite->naturalSize();
  // The smaller factor keeps the proportions: an image of 100 x 50 in 82 x 70 gets min(0.82, 1.4)
  // and becomes 82 x 41. The check avoids a division by zero.
  if (imageSize.x > 0 && imageSize.y > 0)
    sprite->size = imageSize * std::min(maxSize.x / imageSize.x, maxSize.y / imageSize.y);
}

std::string PrizeExchange::AmountText(const RewardItem1& prize) {
  // Comes first, so even a single coin or gem is shown by name.
  if (prize.Num == 1) return prize.Name();
  const bool isMoney = prize.Type == Var::ITEM_TYPE_COIN || prize.Type == Var::ITEM_TYPE_GEM;
  return isMoney ? StrUtil::GetNumWithComma(prize.Num) : StrUtil::FormatQuantity(prize.Num);
}
