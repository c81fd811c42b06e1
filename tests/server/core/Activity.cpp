/*
 * Turns game events into counts that the tasks of activities can follow, and fills the shared
 * parts of activity answers. The handlers of `WatchPlayerActions` convert a match, shot, spin,
 * gift or video into `ActionCounts` and raise `ActionsDone`. A receiver can look up a task's
 * action with `ActionOf` and pass it to `NewProgress` with the counts. For the lists of activities
 * and prices, an event carries a reference to the unfinished list, and handlers write into it
 * before it is used.
 */
#include "server/core/Activity.h"

#include "core/values/Var.h"
#include "data/tables/events/ActivityComCostData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/VsModeData.h"

void SendActivities(TestServer& server, Account& account) {
  if (!account.IsOnline() || account.isBot) return;
  CCGetActivityResponse list;
  list.set_result(Var::RESULT_OK);
  server.Raise(ListActivities{account, list});
  account.Send(list);
}

void SendActivities(TestServer& server) {
  for (const auto& [id, account] : server.Accounts()) SendActivities(server, *account);
}

PlayerAction ActionOf(std::string_view visitName) {
  // The first text that is part of the name decides. So "PLAY_8BALLTOUR" comes before "PLAY_8BALL". In
  // festivals, "VN_8BALL" counts wins, but "VN_TOUR" counts every tournament that was played.
  using enum PlayerAction;
  // A text that contains another must stand before it: "SPINPAY" and "PAIDSPIN" come before
  // "SPIN", or paid turns would count as free ones. "ACT_VN_SPIN_0_5" passes both and ends at
  // `Spins`.
  static constexpr std::pair<std::string_view, PlayerAction> kNames[] = {
      {"PLAY_8BALLTOUR", PlaysTour}, {"PLAY_8BALL", Plays8},   {"WIN_8BALL", Wins8},
      {"PLAY_9BALL", Plays9},        {"WIN_9BALL", Wins9},     {"PLAY_TOUR", PlaysTour},
      {"WIN_TOUR", WinsTour},        {"WIN_ALL", Wins},        {"STREAK", WinStreak},
      {"FRIEND", PlaysFriend},       {"POT_BALL", Pots},       {"COMBO", Combos},
      {"COMBINATION", Combinations}, {"BANK", Banks},          {"N_IN_ONE", PotsSeveral},
      {"NINONE", PotsSeveral},       {"N_INONE", PotsSeveral}, {"SPINPAY", SpinsPaid},
      {"PAIDSPIN", SpinsPaid},       {"SPIN", Spins},          {"GIFT", SendsGift},
      {"WATCH_VIDEO", WatchesVideo}, {"VN_8BALL", Wins8},      {"VN_9BALL", Wins9},
      {"VN_TOUR", PlaysTour}};
  for (const auto& [text, action] : kNames)
    if (visitName.find(text) != visitName.npos) return action;
  return PlayerAction::None;
}

// With a progress of 5, a count of 3 for `Pots` gives 8, but a streak of 3 leaves 5, and a streak
// of 6 gives 6. An action missing from the counts changes nothing.
int NewProgress(const ActionCounts& counts, PlayerAction action, int progress) {
  const auto count = counts.find(action);
  if (count == counts.end()) return progress;
  return action == PlayerAction::WinStreak ? std::max(progress, count->second) : progress + count->second;
}

namespace {

struct WinStreak {
  int wins = 0;  ///< in a row, in any mode
  SAVED(WinStreak, wins)
};

// Besides counting, this moves the saved streak on, so it must run exactly once per match. It runs
// for bots too, as they are filtered out only afterwards.
ActionCounts ActionsOf(TestServer& server, MatchOver& over) {
  const auto* mode = VsModeData::GetVsModeDataById(over.mode);
  const bool isTour = over.mode >= Var::TYPE_8BALL_TOUR_START_ID;
  ActionCounts actions;
  if (isTour) {
    if (over.fee > 0) actions[PlayerAction::PlaysTour] = 1;  // the fee is paid once, before the first round
    if (over.won) actions[PlayerAction::WinsTour] = 1;
  } else {
    const bool isNine = mode && mode->IsNineBall();
    actions[isNine ? PlayerAction::Plays9 : PlayerAction::Plays8] = 1;
    if (over.won) actions[isNine ? PlayerAction::Wins9 : PlayerAction::Wins8] = 1;
  }
  int& streak = over.account.state<WinStreak>().wins;
  // A defeat resets the streak but reports no `WinStreak`, so a task keeps its longest one.
  streak = over.won ? streak + 1 : 0;
  if (over.won) {
    actions[PlayerAction::Wins] = 1;
    actions[PlayerAction::WinStreak] = streak;
  }
  if (over.opponent) {
    // The event must be a named object: a handler puts its reply in `areFriends`, which is read
    // below.
    AreFriends friendship{over.account, *over.opponent};
    server.Raise(friendship);
    if (friendship.areFriends) actions[PlayerAction::PlaysFriend] = 1;
  }
  return actions;
}

ActionCounts ActionsOf(const Shot& shot) {
  ActionCounts actions;
  // Three balls with one shot give `Pots` 3 but `PotsSeveral` 1, as the latter counts shots.
  if (shot.pottedBalls > 0) actions[PlayerAction::Pots] = shot.pottedBalls;
  if (shot.pottedBalls > 1) actions[PlayerAction::PotsSeveral] = 1;
  if (shot.pottedBalls > 0 && shot.combo > 1) actions[PlayerAction::Combos] = 1;
  if (shot.isBankShot) actions[PlayerAction::Banks] = 1;
  if (shot.isCombination) actions[PlayerAction::Combinations] = 1;
  return actions;
}

}  // namespace

void WatchPlayerActions(TestServer& server) {
  const auto raise = [&server](Account& account, const ActionCounts& actions) {
    if (!account.isBot && !actions.empty()) server.Raise(ActionsDone{account, actions});
  };
  server.on<MatchOver>([&server, raise](MatchOver& over) { raise(over.account, ActionsOf(server, over)); });
  server.on<Shot>([raise](Shot& shot) { raise(shot.account, ActionsOf(shot)); });
  server.on<WheelSpun>([raise](WheelSpun& spun) {
    raise(spun.account,
          {{spun.wheel == Var::SPIN_TYPE_PAY ? PlayerAction::SpinsPaid : PlayerAction::Spins, 1}});
  });
  server.on<GiftSent>([raise](GiftSent& gift) { raise(gift.from, {{PlayerAction::SendsGift, 1}}); });
  server.on<VideoWatched>([raise](VideoWatched& video) {
    raise(video.account, {{PlayerAction::WatchesVideo, 1}});
  });
}

void FillGoods(CCActivityGoods& goods, Account& account,
               const std::vector<std::pair<int, int>>& typesAndIds) {
  for (const auto& [type, id] : typesAndIds) {
    auto& item = *goods.add_items();
    item.set_type(type);
    item.set_id(id);
    item.set_num(int32_t(account.Goods(type, id)));
  }
}

void FillPrices(TestServer& server, Account& account, int activity, PriceList& prices) {
  for (const auto& row : ActivityComCostData::Datas()) {
    if (row.m_ActivityId != activity || !row.CostItem) continue;
    auto& price = *prices.Add();
    price.set_activity_id(activity);
    price.set_target_name(row.m_TargetName);
    price.mutable_cost_item()->set_type(row.CostItem->Type);
    price.mutable_cost_item()->set_id(row.CostItem->Id);
    price.mutable_cost_item()->set_num(row.CostItem->Num);
  }
  // Raised last, so that handlers find the complete list and can change prices in place.
  server.Raise(ListPrices{account, activity, prices});
}

CCItemEx ToItemEx(const CCItem& item) {
  CCItemEx ex;
  ex.set_type(item.type());
  ex.set_id(item.id());
  ex.set_num(item.num());
  ex.set_pre_num(item.pre_num());
  ex.set_vip_bet(item.vip_bet());
  return ex;
}

CCItemEx GiveOrReplace(TestServer& server, Account& account, int vipBonus, int type, int id, int64_t num) {
  // Set only for a cue that is owned and has a table row. It must be looked up before anything is
  // given, since afterwards a new cue would count as owned.
  const auto* ownedCue =
      type == Var::ITEM_TYPE_CUE && account.Cue(id) ? CueData::GetCueDataById(id) : nullptr;
  const CCItem given =
      type == Var::ITEM_TYPE_FRAGMENT ? GiveCuePiece(server, account, id, num)
      : ownedCue ? GiveBonus(account, kNoVipBonus, ownedCue->m_insteadType, 0, ownedCue->m_insteadMin)
                 : GiveBonus(account, vipBonus, type, id, num);
  CCItemEx item = ToItemEx(given);
  // The old type and id tell what was replaced. They stay unset if the type is unchanged, as for a
  // piece that the player could still use.
  if (given.type() == type) return item;
  item.set_old_type(type);
  item.set_old_id(id);
  return item;
}
