#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/AchievementData.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kTiers = 3;

/// Returns the player's record of an achievement, and adds it if it is missing. Its state is 3 times
/// the number of collected tiers, plus 1 when the next tier is reached.
CCRecordItem& FindRecord(Account& account, int id) {
  auto& items = *account.player.mutable_task_data()->mutable_ach_data()->mutable_items();
  for (auto& item : items)
    if (item.id() == id) return item;
  items.Add()->set_id(id);
  return *items.rbegin();
}

/// Gives the reward of a tier, once. The player must have reached the tier, either now or earlier: a loss
/// resets the wins in a row, but not the right to their reward.
int ClaimReward(Account& account, const CCRecordItem& claim, CCGetTaskRewardResponse& answer) {
  const auto* achievement = AchievementData::Datas().At(claim.id());
  CCRecordItem& record = FindRecord(account, claim.id());
  const int tier = claim.state() / 3 - 1;  // the request contains the state after collecting
  if (!achievement || tier < 0 || tier >= kTiers) return Var::RESULT_ERR_BAD_DATA;
  const bool isReached = record.state() % 3 == 1 || achievement->IsReached(tier, record.num());
  if (record.state() / 3 != tier || !isReached) return Var::RESULT_ERR_OWNED;
  record.set_state((tier + 1) * 3);
  answer.set_reward_type(achievement->RewardType(tier));
  answer.set_reward_num(achievement->RewardNum(tier));
  account.Give(answer.reward_type(), 0, answer.reward_num());
  return Var::RESULT_OK;
}

}  // namespace

/// The game counts the achievements. The server stores the numbers for the next login.
void Achievements(TestServer& server) {
  server.Handle<CCUploadTaskDataRequest>([](auto& account, auto& request) {
    if (request.type() != Var::TASK_TYPE_ACH) return;
    CCRecordItem& record = FindRecord(account, request.item().id());
    record.set_num(request.item().num());
    // The state never decreases: the game may have sent this request before it received the answer to a
    // claim.
    record.set_state(std::max(record.state(), request.item().state()));
  });
  server.Answer<CCGetTaskRewardRequest, CCGetTaskRewardResponse>(
      [](auto& account, auto& request, auto& answer) {
        answer.set_type(request.type());
        *answer.mutable_request_item() = request.item();
        answer.set_result(request.type() == Var::TASK_TYPE_ACH ? ClaimReward(account, request.item(), answer)
                                                               : Var::RESULT_ERR_INVALID);
      });
}
