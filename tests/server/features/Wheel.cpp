#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/offers/SlotData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/house/Activity.h"

// The prize wheels: the free wheel, the festival's wheel, and the wheel that costs gems.

namespace {

struct WheelState {
  int64_t day = -1;  ///< last day for which the player got free spins
  SAVED(WheelState, day)
};

/// The result of the player's next turn, if a command has chosen it.
struct NextPrize {
  int row = -1;
};

template <class Row>
std::vector<const SlotData*> All() {
  std::vector<const SlotData*> rows;
  for (const Row& row : Row::Datas()) rows.push_back(&row);
  return rows;
}
std::vector<const SlotData*> FieldsOf(int wheel) {
  return wheel == Var::SPIN_TYPE_FREE  ? All<SlotData>()
         : wheel == Var::SPIN_TYPE_PAY ? All<SlotPayData>()
                                       : All<SlotFestivalData>();
}

/// Takes the price of a turn: a spin for the free wheel and the festival's, gems for the third.
int Pay(Account& account, int wheel) {
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::SLOT_PRICETYPE, Var::SLOT_PRICE);
  auto& assets = *account.player.mutable_asset_data();
  const bool isFree = wheel == Var::SPIN_TYPE_FREE;
  const int spins = isFree ? assets.free_spin_times() : assets.festival_spin_times();
  if (spins < 1) return Var::RESULT_ERR_METRAIL_NOT_EH;
  isFree ? assets.set_free_spin_times(spins - 1) : assets.set_festival_spin_times(spins - 1);
  return Var::RESULT_OK;
}

/// Counts the turn. Returns true for the last free turn of each round, which never wins a small prize.
bool Count(Account& account, int wheel) {
  auto& other = *account.player.mutable_other_data();
  if (wheel == Var::SPIN_TYPE_PAY) other.set_play_pay_spin_times(other.play_pay_spin_times() + 1);
  if (wheel == Var::SPIN_TYPE_FESTIVAL)
    other.set_play_festival_spin_times(other.play_festival_spin_times() + 1);
  if (wheel != Var::SPIN_TYPE_FREE) return false;
  const int turns = other.play_free_spin_times() + 1,
            round = ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL;
  other.set_play_free_spin_times(turns);
  return round > 0 && turns % round == 0;
}

// ---- the festival's cue, which the player gets after a number of turns

int GiveCue(Account& account, const CCFestivalActivityData& festival, CCItem& item) {
  constexpr int kInstead = 200;  // piece coins, if the player already owns the cue
  const ActivityData* activity = ActivityData::GetData(festival.id());
  if (!activity) return Var::RESULT_ERR_INVALID;
  const bool isOwned = activity->RewardType == Var::ITEM_TYPE_CUE && account.Cue(activity->RewardId);
  item = isOwned ? Gift(account, -1, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, kInstead)
                 : Gift(account, -1, activity->RewardType, activity->RewardId, activity->RewardNum);
  return Var::RESULT_OK;
}

/// Updates the festival in the player's record. After its end, it stays there until its spins are used up.
/// Then the player gets a cue that was won but not collected.
void UpdateFestival(TestServer& server, Account& account) {
  auto& all = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  for (const int id : {Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0}) {
    const Season season = server.SeasonOf(id);
    const ActivityData* activity = ActivityData::GetData(id);
    if (!season.Runs(server.Now()) || !activity) continue;
    if (all.empty() || all[0].id() != id || all[0].end_time() < season.start) {
      all.Clear();
      all.Add()->set_id(id);
      all[0].set_target(std::atoi(activity->m_Target.c_str()));
    }
    return all[0].set_end_time(season.end);
  }
  if (all.empty()) return;
  all[0].set_end_time(std::min(all[0].end_time(), server.Now()));
  if (account.player.asset_data().festival_spin_times() > 0) return;
  CCItem cue;
  if (all[0].completed() && !all[0].rewarded()) GiveCue(account, all[0], cue);
  all.Clear();
}

void CountFestival(Account& account) {
  auto& all = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  if (all.empty()) return;
  all[0].set_progress(all[0].progress() + 1);
  if (all[0].progress() >= all[0].target()) all[0].set_completed(true);
}

int TakeCue(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& answer) {
  auto& all = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  if (all.empty() || all[0].id() != request.id() || !all[0].completed() || all[0].rewarded())
    return Var::RESULT_ERR_INVALID;
  all[0].set_rewarded(true);
  return GiveCue(account, all[0], *answer.mutable_item());
}

int SellSpins(TestServer& server, Account& account, const CCBuyItemRequest& request,
              CCBuyItemResponse& answer) {
  UpdateFestival(server, account);
  const auto& all = account.player.other_data().festival_activity_datas();
  const int num = request.num(), price = num == 1 ? 20 : num == 5 ? 90 : 0;
  if (price == 0 || all.empty() || all[0].end_time() <= server.Now()) return Var::RESULT_ERR_INVALID;
  const int result = account.Pay(Var::ITEM_TYPE_GEM, price);
  if (result == Var::RESULT_OK)
    *answer.mutable_item() = Gift(account, -1, Var::ITEM_TYPE_FESTIVAL_SPIN, 0, num);
  return result;
}

// ---- a turn

int Draw(TestServer& server, Account& account, const std::vector<const SlotData*>& fields, bool isGood) {
  if (const int ordered = std::exchange(account.state<NextPrize>().row, -1); ordered >= 0)
    return std::min(ordered, int(fields.size()) - 1);
  const auto chance = [isGood](const SlotData* field) {
    return isGood && field->m_level == 0 ? 0.0f : field->m_Probability;
  };
  float all = 0;
  for (const auto* field : fields) all += chance(field);
  float drawn = all * float(server.Random(1 << 24)) / float(1 << 24);
  int row = 0, last = 0;
  for (; row < int(fields.size()); ++row) {
    if (chance(fields[size_t(row)]) <= 0) continue;
    last = row;
    if ((drawn -= chance(fields[size_t(row)])) < 0) break;
  }
  return last;
}

void Turn(TestServer& server, Account& account, const CCSpinRequest& request, CCSpinResponse& answer) {
  const int wheel = request.type();
  answer.set_type(wheel);
  const auto fields = FieldsOf(wheel);
  const bool isWheel = wheel >= Var::SPIN_TYPE_FREE && wheel <= Var::SPIN_TYPE_FESTIVAL && !fields.empty();
  answer.set_result(isWheel ? Pay(account, wheel) : int(Var::RESULT_ERR_INVALID));
  if (answer.result() != Var::RESULT_OK) return;
  if (wheel == Var::SPIN_TYPE_FESTIVAL) CountFestival(account);

  const int row = Draw(server, account, fields, Count(account, wheel));
  const SlotData& prize = *fields[size_t(row)];
  answer.set_id(row);
  if (prize.m_Type == Var::ITEM_TYPE_FRAGMENT) {
    *answer.mutable_item() = GiftPiece(server, account, prize.m_SubId);
    if (answer.item().type() != Var::ITEM_TYPE_FRAGMENT) answer.set_result(Var::RESULT_OK_INSTEAD);
  } else {
    *answer.mutable_item() =
        Gift(account, Var::VIP_BONUS_ID_SPIN_PRIZE, prize.m_Type, prize.m_SubId, prize.m_Num);
  }
  server.Raise(WheelSpun{account, wheel});
}

/// Gives the free spins for today, once a day: one spin, or several with a good VIP card.
void GiveDailySpins(const TestServer& server, Account& account) {
  auto& day = account.state<WheelState>().day;
  if (std::exchange(day, server.clock.Day()) == server.clock.Day()) return;
  const auto& vip = account.player.vip_data();
  account.Give(Var::ITEM_TYPE_PLAY_SPIN, 0,
               int64_t(VipBonusData::GetVipFactor(Var::VIP_BONUS_ID_DAILY_FREE_SPIN, vip.lv(), vip.exp())));
}

}  // namespace

void Wheel(TestServer& server) {
  server.Answer<CCSpinRequest, CCSpinResponse>(
      37, 307,
      [&server](auto& account, auto& request, auto& answer) { Turn(server, account, request, answer); });
  server.on<NewAccount>(
      [&server](NewAccount& made) { made.account.state<WheelState>().day = server.clock.Day(); });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    GiveDailySpins(server, login.account);
    UpdateFestival(server, login.account);
  });
  server.AddSale(Var::ITEM_TYPE_FESTIVAL_SPIN, [&server](auto& account, auto& request, auto& answer) {
    return SellSpins(server, account, request, answer);
  });
  server.AddPayout(Var::REWARD_TYPE_FESTIVAL_ACTIVITY, TakeCue);

  server.AddCommand("spins N", "the player has so many free spins", [](const Order& order) {
    order.Player().player.mutable_asset_data()->set_free_spin_times(int32_t(order.Number(0)));
  });
  server.AddCommand("festival spins N", "the same for a festival's wheel", [](const Order& order) {
    order.Player().player.mutable_asset_data()->set_festival_spin_times(int32_t(order.Number(0)));
  });
  server.AddCommand("festival turns N", "so many turns of its wheel are done", [](const Order& order) {
    for (auto& festival : *order.Player().player.mutable_other_data()->mutable_festival_activity_datas())
      festival.set_progress(int32_t(order.Number(0)));
  });
  server.AddCommand("prize N", "the player's next turn of the wheel ends on this row of its table",
                    [](const Order& order) { order.Player().state<NextPrize>().row = int(order.Number(0)); });
}
