#include "core/values/Var.h"
#include "data/tables/play/AchievementData.h"
#include "server/house/House.h"

namespace {

void Note(Account& account, const CCRecordItem& record) {
  auto& items = *account.player.mutable_task_data()->mutable_ach_data()->mutable_items();
  for (auto& item : items)
    if (item.id() == record.id()) return item.CopyFrom(record);
  items.Add()->CopyFrom(record);
}

}  // namespace

/// The game counts its achievements itself; the house keeps what it is told, for the next login.
void Achievements(House& house) {
  house.Take<CCUploadTaskDataRequest>(33,
                                      [](auto& account, auto& request) { Note(account, request.item()); });
  house.Answer<CCGetTaskRewardRequest, CCGetTaskRewardResponse>(
      34, 304, [](auto& account, auto& request, auto& answer) {
        answer.set_type(request.type());
        *answer.mutable_request_item() = request.item();
        const auto* achievement = AchievementData::Datas().At(request.item().id());
        if (!achievement) return answer.set_result(Var::RESULT_ERR_BAD_DATA);
        const int tier = request.item().state() / 3 - 1;  // it names the state after collecting
        answer.set_reward_type(achievement->RewardType(tier));
        answer.set_reward_num(achievement->RewardNum(tier));
        account.Give(answer.reward_type(), 0, answer.reward_num());
        Note(account, request.item());
      });
}
