#include "core/values/Var.h"
#include "data/tables/offers/DailyBounsData.h"
#include "server/house/House.h"

namespace {

constexpr int kNoFactor = -1;

int TakeDay(Account& account, int day, CCGetRewardResponse& answer) {
  auto& other = *account.player.mutable_other_data();
  const auto* bonus = DailyBounsData::GetDataById(day);
  if (!bonus || day < 0 || day >= other.daily_bouns_states_size() ||
      other.daily_bouns_states(day) != Var::DAILYBOUNS_UNREWARD)
    return Var::RESULT_ERR_INVALID;
  other.set_daily_bouns_states(day, Var::DAILYBOUNS_REWARDED);
  *answer.mutable_item() = Gift(account, kNoFactor, bonus->m_Type, bonus->m_ItemId, bonus->m_Num);
  return Var::RESULT_OK;
}

int TakeVideo(House& house, Account& account, CCGetRewardResponse& answer) {
  auto& video = *account.player.mutable_video_data();
  if (video.nth() < 0 || video.nth() >= video.reward_items_size()) return Var::RESULT_ERR_INVALID;
  const CCItem reward = video.reward_items(video.nth());
  video.set_nth(video.nth() + 1 < video.reward_items_size() ? video.nth() + 1 : -1);
  *answer.mutable_item() = Gift(account, kNoFactor, reward.type(), reward.id(), reward.num());
  house.Raise(VideoSeen{account});
  return Var::RESULT_OK;
}

int TakeFreeCoins(House& house, Account& account, CCGetRewardResponse& answer) {
  auto& other = *account.player.mutable_other_data();
  if (other.free_coins_end_time() > house.Now()) return Var::RESULT_ERR_INVALID;
  other.set_free_coins_end_time(house.Now() + HouseClock::kHour);
  *answer.mutable_item() = Gift(account, kNoFactor, Var::ITEM_TYPE_COIN, 0, 200);
  return Var::RESULT_OK;
}

}  // namespace

/// What a day brings: its card, watched videos, and free coins each hour.
void DailyBonus(House& house) {
  house.on<NewAccount>([&house](NewAccount& made) {
    auto& other = *made.account.player.mutable_other_data();
    other.add_daily_bouns_states(Var::DAILYBOUNS_UNREWARD);
    for (int day = 1; day < 7; ++day) other.add_daily_bouns_states(Var::DAILYBOUNS_CANNOT_REWARD);
    auto& video = *made.account.player.mutable_video_data();
    video.set_next_refresh_time((house.clock.Day() + 1) * HouseClock::kDay);
    for (const auto& [type, num] : {std::pair(Var::ITEM_TYPE_COIN, 100), std::pair(Var::ITEM_TYPE_GEM, 1),
                                    std::pair(Var::ITEM_TYPE_COIN, 150), std::pair(Var::ITEM_TYPE_GEM, 2)}) {
      auto& reward = *video.add_reward_items();
      reward.set_type(type);
      reward.set_num(num);
      reward.set_pre_num(num);
    }
  });
  house.Pays(Var::REWARD_TYPE_DAILYBOUNS, [](auto& account, auto& request, auto& answer) {
    return TakeDay(account, request.id(), answer);
  });
  house.Pays(Var::REWARD_TYPE_AD,
             [&house](auto& account, auto&, auto& answer) { return TakeVideo(house, account, answer); });
  house.Pays(Var::REWARD_TYPE_FREECOIN,
             [&house](auto& account, auto&, auto& answer) { return TakeFreeCoins(house, account, answer); });
  house.Answer<CCGetVideoDataRequest, CCGetVideoDataResponse>(
      95, 395,
      [](auto& account, auto&, auto& answer) { *answer.mutable_video_data() = account.player.video_data(); });
}
