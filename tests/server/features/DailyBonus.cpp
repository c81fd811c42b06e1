/*
 * Keeps three daily rewards per account: a streak of cards, a list of rewards for video ads, and
 * coins with a waiting time. Progress is kept partly in the saved state and partly in the player's
 * data, which the update functions bring into line with the server's day. They run for new
 * accounts, at login, when a day begins, and again before a card or video reward is paid, so a
 * payout doesn't rely on an earlier refresh.
 */
#include "core/values/Var.h"
#include "data/tables/offers/DailyBounsData.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kDays = 7;

struct DailyBonusState {
  int64_t lastDay = -2;  ///< last day on which a card was taken; -2: never
  int cards = 0;         ///< cards taken from the current set of seven
  int64_t videosOf = 0;  ///< day on which the video ads were last reset
  SAVED(DailyBonusState, lastDay, cards, videosOf)
};

/// Updates the cards: one card a day. After a missed day, and after the seventh card, the cards start again.
void UpdateCards(const TestServer& server, Account& account) {
  auto& state = account.state<DailyBonusState>();
  const int64_t today = server.clock.Day();
  const bool isTaken = state.lastDay == today;
  // The check of `isTaken` keeps today's count: once a card is taken, `lastDay` is no longer
  // yesterday, and the count would go back to 0 at once. A full set of seven thus stays visible
  // until the next day.
  if (!isTaken && (state.lastDay != today - 1 || state.cards >= kDays)) state.cards = 0;
  auto& cards = *account.player.mutable_other_data()->mutable_daily_bouns_states();
  cards.Clear();
  // With 3 cards taken, the last one yesterday, cards 0 to 2 are rewarded, card 3 can be
  // collected, and 4 to 6 are locked. If the third was taken today, card 3 is locked too.
  for (int i = 0; i < kDays; ++i)
    cards.Add(i < state.cards                ? Var::DAILYBOUNS_REWARDED
              : i == state.cards && !isTaken ? Var::DAILYBOUNS_UNREWARD
                                             : Var::DAILYBOUNS_CANNOT_REWARD);
}

/// Resets the video ads and their rewards at the start of a day.
void UpdateVideos(const TestServer& server, Account& account) {
  auto& state = account.state<DailyBonusState>();
  auto& video = *account.player.mutable_video_data();
  // Set before the early return, so that the time is right even if the videos have already been
  // reset today.
  video.set_next_refresh_time((server.clock.Day() + 1) * ServerClock::kDay);
  if (state.videosOf == server.clock.Day()) return;
  state.videosOf = server.clock.Day();
  video.set_nth(0);
  account.player.mutable_other_data()->set_watch_video_times(0);
}

void UpdateDay(const TestServer& server, Account& account) {
  UpdateCards(server, account);
  UpdateVideos(server, account);
}

/// `day`: the index of the card, 0 to 6.
int CollectCard(TestServer& server, Account& account, int day, CCGetRewardResponse& answer) {
  UpdateCards(server, account);
  const auto& states = account.player.other_data().daily_bouns_states();
  const auto* bonus = DailyBounsData::GetDataById(day);
  // The update above leaves at most one card collectable, so this refuses a second card on the
  // same day as well as a wrong index.
  if (!bonus || day < 0 || day >= states.size() || states[day] != Var::DAILYBOUNS_UNREWARD)
    return Var::RESULT_ERR_INVALID;
  auto& state = account.state<DailyBonusState>();
  state.lastDay = server.clock.Day();
  ++state.cards;
  *answer.mutable_item() =
      GiveBonus(account, Var::VIP_BONUS_ID_DAILY_BONUS, bonus->m_Type, bonus->m_ItemId, bonus->m_Num);
  // Marks the collected card as rewarded in the player's data, using the state changed above.
  UpdateCards(server, account);
  return Var::RESULT_OK;
}

int CollectVideo(TestServer& server, Account& account, CCGetRewardResponse& answer) {
  UpdateVideos(server, account);
  auto& video = *account.player.mutable_video_data();
  if (video.nth() < 0 || video.nth() >= video.reward_items_size()) return Var::RESULT_ERR_INVALID;
  const CCItem reward = video.reward_items(video.nth());
  constexpr int kNoneLeft = -1;
  // With four rewards, `nth` goes 0, 1, 2, 3 and then -1, which the check above refuses until the
  // next day's reset sets it to 0.
  video.set_nth(video.nth() + 1 < video.reward_items_size() ? video.nth() + 1 : kNoneLeft);
  auto& other = *account.player.mutable_other_data();
  other.set_watch_video_times(other.watch_video_times() + 1);
  // Unlike the count above, this total isn't reset each day.
  other.set_all_watch_video_times(other.all_watch_video_times() + 1);
  other.set_last_watch_video_time(server.Now());
  *answer.mutable_item() =
      GiveBonus(account, Var::VIP_BONUS_ID_WATCH_VIDEO, reward.type(), reward.id(), reward.num());
  server.Raise(VideoWatched{account});
  return Var::RESULT_OK;
}

int CollectFreeCoins(TestServer& server, Account& account, CCGetRewardResponse& answer) {
  constexpr int kCoins = 200;
  auto& other = *account.player.mutable_other_data();
  // The hour runs from the last collection, not from the full hour. A request at exactly the end
  // time is accepted.
  if (other.free_coins_end_time() > server.Now()) return Var::RESULT_ERR_INVALID;
  other.set_free_coins_end_time(server.Now() + ServerClock::kHour);
  *answer.mutable_item() =
      GiveBonus(account, Var::VIP_BONUS_ID_HOURLY_FREE_CHIPS, Var::ITEM_TYPE_COIN, 0, kCoins);
  return Var::RESULT_OK;
}

}  // namespace

/// The daily rewards: a card a day, rewards for video ads, and free coins each hour.
void DailyBonus(TestServer& server) {
  server.on<NewAccount>([&server](NewAccount& event) {
    auto& video = *event.account.player.mutable_video_data();
    // Rewards are given in this order, one per video. They become part of the new account's data,
    // so changing this list doesn't alter existing accounts.
    for (const auto& [type, num] : {std::pair(Var::ITEM_TYPE_COIN, 100), std::pair(Var::ITEM_TYPE_GEM, 1),
                                    std::pair(Var::ITEM_TYPE_COIN, 150), std::pair(Var::ITEM_TYPE_GEM, 2)}) {
      auto& reward = *video.add_reward_items();
      reward.set_type(type);
      reward.set_num(num);
      reward.set_pre_num(num);
    }
    UpdateDay(server, event.account);
  });
  server.on<LoggedIn>([&server](LoggedIn& login) { UpdateDay(server, login.account); });
  // Players who are offline are skipped, as their login does the same update.
  server.on<NewDay>([&server](NewDay&) {
    for (const auto& [id, account] : server.Accounts())
      if (account->IsOnline()) UpdateDay(server, *account);
  });

  server.AddPayout(Var::REWARD_TYPE_DAILYBOUNS, [&server](auto& account, auto& request, auto& answer) {
    return CollectCard(server, account, request.id(), answer);
  });
  server.AddPayout(Var::REWARD_TYPE_AD, [&server](auto& account, auto&, auto& answer) {
    return CollectVideo(server, account, answer);
  });
  server.AddPayout(Var::REWARD_TYPE_FREECOIN, [&server](auto& account, auto&, auto& answer) {
    return CollectFreeCoins(server, account, answer);
  });
  server.Answer<CCGetVideoDataRequest, CCGetVideoDataResponse>([&server](auto& account, auto&, auto& answer) {
    UpdateVideos(server, account);
    *answer.mutable_video_data() = account.player.video_data();
  });
}
