#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/offers/SlotData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/core/Activity.h"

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
std::vector<const SlotData*> RowsOf() {
  std::vector<const SlotData*> rows;
  for (const Row& row : Row::Datas()) rows.push_back(&row);
  return rows;
}
std::vector<const SlotData*> FieldsOf(int wheel) {
  return wheel == Var::SPIN_TYPE_FREE  ? RowsOf<SlotData>()
         : wheel == Var::SPIN_TYPE_PAY ? RowsOf<SlotPayData>()
                                       : RowsOf<SlotFestivalData>();
}

/// Takes the price of a turn: a spin for the free wheel and the festival's, gems for the third.
int TakePrice(Account& account, int wheel) {
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::SLOT_PRICETYPE, Var::SLOT_PRICE);
  auto& assets = *account.player.mutable_asset_data();
  const bool isFree = wheel == Var::SPIN_TYPE_FREE;
  const int spins = isFree ? assets.free_spin_times() : assets.festival_spin_times();
  if (spins < 1) return Var::RESULT_ERR_METRAIL_NOT_EH;
  isFree ? assets.set_free_spin_times(spins - 1) : assets.set_festival_spin_times(spins - 1);
  return Var::RESULT_OK;
}

/// Counts the turn. Returns true if it can't win a small prize. By default, this is every tenth free turn.
bool CountTurn(Account& account, int wheel) {
  auto& other = *account.player.mutable_other_data();
  if (wheel == Var::SPIN_TYPE_PAY) other.set_play_pay_spin_times(other.play_pay_spin_times() + 1);
  if (wheel == Var::SPIN_TYPE_FESTIVAL)
    other.set_play_festival_spin_times(other.play_festival_spin_times() + 1);
  if (wheel != Var::SPIN_TYPE_FREE) return false;
  const int turns = other.play_free_spin_times() + 1,
            interval = ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL;
  other.set_play_free_spin_times(turns);
  return interval > 0 && turns % interval == 0;
}

// ---- the festival's cue, which the player gets after a number of turns

int GiveCue(Account& account, const CCFestivalActivityData& festival, CCItem& item) {
  constexpr int kPieceCoins = 200;  // if the player already owns the cue
  const ActivityData* activity = ActivityData::GetData(festival.id());
  if (!activity) return Var::RESULT_ERR_INVALID;
  const bool isOwned = activity->RewardType == Var::ITEM_TYPE_CUE && account.Cue(activity->RewardId);
  item = isOwned
             ? GiveBonus(account, kNoVipBonus, Var::ITEM_TYPE_CUE_FRAG_COIN, 0, kPieceCoins)
             : GiveBonus(account, kNoVipBonus, activity->RewardType, activity->RewardId, activity->RewardNum);
  return Var::RESULT_OK;
}

/// Updates the festival in the player's record. After its end, it stays there until its spins are used up.
/// Then the player gets a cue that was won but not collected.
void UpdateFestival(TestServer& server, Account& account) {
  auto& festivals = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  for (const int id : {Var::CUR_FESTIVAL_ACTIVITY_ID, Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0}) {
    const Season season = server.SeasonOf(id);
    const ActivityData* activity = ActivityData::GetData(id);
    if (!season.IsRunning(server.Now()) || !activity) continue;
    if (festivals.empty() || festivals[0].id() != id || festivals[0].end_time() < season.start) {
      festivals.Clear();
      festivals.Add()->set_id(id);
      festivals[0].set_target(std::atoi(activity->m_Target.c_str()));
    }
    return festivals[0].set_end_time(season.end);
  }
  if (festivals.empty()) return;
  // A command may have ended the festival before the stored end time.
  festivals[0].set_end_time(std::min(festivals[0].end_time(), server.Now()));
  if (account.player.asset_data().festival_spin_times() > 0) return;
  CCItem cue;
  if (festivals[0].completed() && !festivals[0].rewarded()) GiveCue(account, festivals[0], cue);
  festivals.Clear();
}

void CountFestival(Account& account) {
  auto& festivals = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  if (festivals.empty()) return;
  festivals[0].set_progress(festivals[0].progress() + 1);
  if (festivals[0].progress() >= festivals[0].target()) festivals[0].set_completed(true);
}

int CollectCue(Account& account, const CCGetRewardReqest& request, CCGetRewardResponse& answer) {
  auto& festivals = *account.player.mutable_other_data()->mutable_festival_activity_datas();
  if (festivals.empty() || festivals[0].id() != request.id() || !festivals[0].completed() ||
      festivals[0].rewarded())
    return Var::RESULT_ERR_INVALID;
  festivals[0].set_rewarded(true);
  return GiveCue(account, festivals[0], *answer.mutable_item());
}

int SellSpins(TestServer& server, Account& account, const CCBuyItemRequest& request,
              CCBuyItemResponse& answer) {
  UpdateFestival(server, account);
  const auto& festivals = account.player.other_data().festival_activity_datas();
  const int num = request.num();
  const int price = num == 1 ? 20 : num == 5 ? 90 : 0;  // gems; spins are only sold singly or in fives
  if (price == 0 || festivals.empty() || festivals[0].end_time() <= server.Now())
    return Var::RESULT_ERR_INVALID;
  const int result = account.Pay(Var::ITEM_TYPE_GEM, price);
  if (result == Var::RESULT_OK)
    *answer.mutable_item() = GiveBonus(account, kNoVipBonus, Var::ITEM_TYPE_FESTIVAL_SPIN, 0, num);
  return result;
}

// ---- a turn

/// Returns the row of the prize: chosen by a command, or random.
int DrawRow(TestServer& server, Account& account, const std::vector<const SlotData*>& fields,
            bool noSmallPrize) {
  if (const int chosenRow = std::exchange(account.state<NextPrize>().row, -1); chosenRow >= 0)
    return std::min(chosenRow, int(fields.size()) - 1);
  // The fields with the small prizes have level 0.
  const auto weightOf = [noSmallPrize](const SlotData* field) {
    return noSmallPrize && field->m_level == 0 ? 0.0f : field->m_Probability;
  };
  float total = 0;
  for (const auto* field : fields) total += weightOf(field);
  float random = total * float(server.Random(1 << 24)) / float(1 << 24);
  // After a rounding error, `random` may never fall below 0. Then the last row with a weight wins.
  int winningRow = 0;
  for (int row = 0; row < int(fields.size()) && random >= 0; ++row) {
    const float weight = weightOf(fields[size_t(row)]);
    if (weight <= 0) continue;
    winningRow = row;
    random -= weight;
  }
  return winningRow;
}

void SpinWheel(TestServer& server, Account& account, const CCSpinRequest& request, CCSpinResponse& answer) {
  const int wheel = request.type();
  answer.set_type(wheel);
  const auto fields = FieldsOf(wheel);
  const bool isWheel = wheel >= Var::SPIN_TYPE_FREE && wheel <= Var::SPIN_TYPE_FESTIVAL && !fields.empty();
  answer.set_result(isWheel ? TakePrice(account, wheel) : int(Var::RESULT_ERR_INVALID));
  if (answer.result() != Var::RESULT_OK) return;
  if (wheel == Var::SPIN_TYPE_FESTIVAL) CountFestival(account);

  const bool noSmallPrize = CountTurn(account, wheel);
  const int row = DrawRow(server, account, fields, noSmallPrize);
  const SlotData& prize = *fields[size_t(row)];
  answer.set_id(row);
  if (prize.m_Type == Var::ITEM_TYPE_FRAGMENT) {
    *answer.mutable_item() = GiveCuePiece(server, account, prize.m_SubId);
    // A player who needs no more pieces of this cue gets something else.
    if (answer.item().type() != Var::ITEM_TYPE_FRAGMENT) answer.set_result(Var::RESULT_OK_INSTEAD);
  } else {
    *answer.mutable_item() =
        GiveBonus(account, Var::VIP_BONUS_ID_SPIN_PRIZE, prize.m_Type, prize.m_SubId, prize.m_Num);
  }
  server.Raise(WheelSpun{account, wheel});
}

/// Gives the free spins for today, once a day: one spin, or several with a good VIP card.
void GiveDailySpins(const TestServer& server, Account& account) {
  auto& day = account.state<WheelState>().day;
  if (day == server.clock.Day()) return;
  day = server.clock.Day();
  const auto& vip = account.player.vip_data();
  account.Give(
      Var::ITEM_TYPE_PLAY_SPIN, 0,
      int64_t(VipBonusData::GetPlayerBonusRatio(Var::VIP_BONUS_ID_DAILY_FREE_SPIN, vip.lv(), vip.exp())));
}

}  // namespace

void Wheel(TestServer& server) {
  server.Answer<CCSpinRequest, CCSpinResponse>(
      [&server](auto& account, auto& request, auto& answer) { SpinWheel(server, account, request, answer); });
  // A new account already has free spins, so it gets no daily spins on its first day.
  server.on<NewAccount>(
      [&server](NewAccount& event) { event.account.state<WheelState>().day = server.clock.Day(); });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    GiveDailySpins(server, login.account);
    UpdateFestival(server, login.account);
  });
  server.AddSale(Var::ITEM_TYPE_FESTIVAL_SPIN, [&server](auto& account, auto& request, auto& answer) {
    return SellSpins(server, account, request, answer);
  });
  server.AddPayout(Var::REWARD_TYPE_FESTIVAL_ACTIVITY, CollectCue);

  server.AddCommand("spins N", "sets the player's free spins", [](const Command& command) {
    command.Player().player.mutable_asset_data()->set_free_spin_times(int32_t(command.Number(0)));
  });
  server.AddCommand(
      "festival spins N", "sets the player's spins for the festival's wheel", [](const Command& command) {
        command.Player().player.mutable_asset_data()->set_festival_spin_times(int32_t(command.Number(0)));
      });
  server.AddCommand("festival turns N", "sets how often the player has turned the festival's wheel",
                    [](const Command& command) {
                      for (auto& festival :
                           *command.Player().player.mutable_other_data()->mutable_festival_activity_datas())
                        festival.set_progress(int32_t(command.Number(0)));
                    });
  server.AddCommand(
      "prize N", "the player's next spin wins this row of the wheel's table",
      [](const Command& command) { command.Player().state<NextPrize>().row = int(command.Number(0)); });
}
