/*
 * Turns game events into deeds, which activities can count. `NoteDeeds` registers the handlers: a
 * match or a shot goes through `Of`, the other events map directly to one deed, and the result is
 * raised again as `Did`. `DeedOf` finds the deed that a visit's name stands for, and `Progress`
 * adds a set of deeds to an earlier count. The remaining functions fill messages about activities,
 * and let handlers of `ListActivities` and `Prices` contribute.
 */
#include "server/house/Activity.h"

#include "core/values/Var.h"
#include "data/tables/events/ActivityComCostData.h"
#include "data/tables/play/VsModeData.h"

void TellActivities(TestServer& server, Account& account) {
  if (!account.IsHere() || account.isBot) return;
  CCGetActivityResponse list;
  list.set_result(Var::RESULT_OK);
  server.Raise(ListActivities{account, list});
  account.Send(list);
}

void TellActivities(TestServer& server) {
  for (const auto& [id, account] : server.Everybody()) TellActivities(server, *account);
}

// The order of the entries matters where one name contains another: "PLAY_8BALLTOUR" must precede
// "PLAY_8BALL", and "SPINPAY" and "PAIDSPIN" must precede "SPIN", or the shorter one would win. A
// name that matches nothing gives `Deed::None`.
Deed DeedOf(std::string_view visitName) {
  // The first entry that the name contains decides
  static constexpr std::pair<std::string_view, Deed> kNames[] = {
      {"PLAY_8BALLTOUR", Deed::PlaysTour}, {"PLAY_8BALL", Deed::Plays8}, {"WIN_8BALL", Deed::Wins8},
      {"PLAY_9BALL", Deed::Plays9},        {"WIN_9BALL", Deed::Wins9},   {"PLAY_TOUR", Deed::PlaysTour},
      {"WIN_TOUR", Deed::WinsTour},        {"WIN_ALL", Deed::Wins},      {"STREAK", Deed::Streak},
      {"FRIEND", Deed::PlaysFriend},       {"POT_BALL", Deed::Pots},     {"COMBO", Deed::Combos},
      {"COMBINATION", Deed::Combinations}, {"BANK", Deed::Banks},        {"N_IN_ONE", Deed::Several},
      {"NINONE", Deed::Several},           {"N_INONE", Deed::Several},   {"SPINPAY", Deed::SpinsPaid},
      {"PAIDSPIN", Deed::SpinsPaid},       {"SPIN", Deed::Spins},        {"GIFT", Deed::SendsGift},
      {"WATCH_VIDEO", Deed::SeesVideo},    {"VN_8BALL", Deed::Wins8},    {"VN_9BALL", Deed::Wins9},
      {"VN_TOUR", Deed::PlaysTour}};
  for (const auto& [part, deed] : kNames)
    if (visitName.find(part) != visitName.npos) return deed;
  return Deed::None;
}

// A streak already is a running total, so the best one counts, while other deeds add up. With 3
// before, a streak of 2 leaves 3, but 2 potted balls make 5.
int Progress(const Deeds& deeds, Deed counted, int before) {
  const auto deed = deeds.find(counted);
  if (deed == deeds.end()) return before;
  return counted == Deed::Streak ? std::max(before, deed->second) : before + deed->second;
}

namespace {

struct WinStreak {
  int wins = 0;
  SAVED(WinStreak, wins)
};

Deeds Of(TestServer& server, MatchOver& over) {
  const auto* mode = VsModeData::GetVsModeDataById(over.mode);
  const bool isTour = over.mode >= Var::TYPE_8BALL_TOUR_START_ID;
  Deeds deeds;
  if (isTour) {
    if (over.fee > 0) deeds[Deed::PlaysTour] = 1;  // paid once, before the first round
    if (over.won) deeds[Deed::WinsTour] = 1;
  } else {
    // A mode without a row in the table counts as 8-ball.
    const bool isNine = mode && mode->IsNineBall();
    deeds[isNine ? Deed::Plays9 : Deed::Plays8] = 1;
    if (over.won) deeds[isNine ? Deed::Wins9 : Deed::Wins8] = 1;
  }
  // Tour matches count for the streak too, and a defeat sets it back to 0. The third win in a row
  // yields `Wins` 1 and `Streak` 3.
  int& streak = over.account.state<WinStreak>().wins;
  streak = over.won ? streak + 1 : 0;
  if (over.won) deeds[Deed::Wins] = 1, deeds[Deed::Streak] = streak;
  if (over.opponent) {
    // The handlers answer in `are` while the event is raised, so it is read only afterwards.
    AreFriends question{over.account, *over.opponent};
    server.Raise(question);
    if (question.are) deeds[Deed::PlaysFriend] = 1;
  }
  return deeds;
}

// One shot can yield several deeds: 3 balls with a combo of 2 give `Pots` 3, `Several` 1 and
// `Combos` 1.
Deeds Of(const Shot& shot) {
  Deeds deeds;
  if (shot.balls > 0) deeds[Deed::Pots] = shot.balls;
  if (shot.balls > 1) deeds[Deed::Several] = 1;
  if (shot.balls > 0 && shot.combo > 1) deeds[Deed::Combos] = 1;
  if (shot.bank) deeds[Deed::Banks] = 1;
  if (shot.combination) deeds[Deed::Combinations] = 1;
  return deeds;
}

}  // namespace

void NoteDeeds(TestServer& server) {
  // Bots' deeds are dropped only here, after `Of` has run, so their win streak is still updated.
  const auto tell = [&server](Account& account, const Deeds& deeds) {
    if (!account.isBot && !deeds.empty()) server.Raise(Did{account, deeds});
  };
  server.on<MatchOver>([&server, tell](MatchOver& over) { tell(over.account, Of(server, over)); });
  server.on<Shot>([tell](Shot& shot) { tell(shot.account, Of(shot)); });
  server.on<WheelSpun>([tell](WheelSpun& spun) {
    // The free wheel and the festival's wheel both count as `Spins`.
    tell(spun.account, {{spun.wheel == Var::SPIN_TYPE_PAY ? Deed::SpinsPaid : Deed::Spins, 1}});
  });
  server.on<GiftSent>([tell](GiftSent& gift) { tell(gift.from, {{Deed::SendsGift, 1}}); });
  server.on<VideoSeen>([tell](VideoSeen& video) { tell(video.account, {{Deed::SeesVideo, 1}}); });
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
    // Rows without a cost item are skipped, because it is dereferenced below.
    if (row.m_ActivityId != activity || !row.CostItem) continue;
    auto& price = *prices.Add();
    price.set_activity_id(activity);
    price.set_target_name(row.m_TargetName);
    price.mutable_cost_item()->set_type(row.CostItem->Type);
    price.mutable_cost_item()->set_id(row.CostItem->Id);
    price.mutable_cost_item()->set_num(row.CostItem->Num);
  }
  // Raised last, so that handlers find the table's prices already in the list.
  server.Raise(Prices{account, activity, prices});
}

CCItemEx ItemEx(const CCItem& item) {
  CCItemEx ex;
  ex.set_type(item.type());
  ex.set_id(item.id());
  ex.set_num(item.num());
  ex.set_pre_num(item.pre_num());
  ex.set_vip_bet(item.vip_bet());
  return ex;
}
