#include "core/values/Var.h"
#include "data/tables/DailyBounsData.h"
#include "data/tables/SlotData.h"
#include "net/ApiCode.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

namespace {

constexpr int64_t kFreeCoinPause = 3600000;  // ms

CCItem Item(int type, int id, int num) {
  CCItem item;
  item.set_type(type);
  item.set_id(id);
  item.set_num(num);
  item.set_pre_num(num);
  return item;
}

/// What the player may have, or nothing when it is not the time.
std::optional<CCItem> Reward(Account& account, const CCGetRewardReqest& request) {
  auto& other = *account.player.mutable_other_data();
  switch (request.type()) {
    case Var::REWARD_TYPE_DAILYBOUNS: {
      const int day = request.id();
      const auto* bonus = DailyBounsData::GetDataById(day);
      if (!bonus || day < 0 || day >= other.daily_bouns_states_size() ||
          other.daily_bouns_states(day) != Var::DAILYBOUNS_UNREWARD)
        return {};
      other.set_daily_bouns_states(day, Var::DAILYBOUNS_REWARDED);
      return Item(bonus->m_Type, bonus->m_ItemId, bonus->m_Num);
    }
    case Var::REWARD_TYPE_AD:
      return Item(Var::ITEM_TYPE_COIN, 0, 100);
    case Var::REWARD_TYPE_FREECOIN:
      if (other.free_coins_end_time() > ServerTime()) return {};
      other.set_free_coins_end_time(ServerTime() + kFreeCoinPause);
      return Item(Var::ITEM_TYPE_COIN, 0, 200);
    default:
      return {};
  }
}

struct Prize {
  int segment = 0;
  CCItem item;
};

template <class Wheel>
Prize Spin() {
  float chance = float(rand()) / float(RAND_MAX);
  for (int i = 0; i < Wheel::Datas().size(); ++i) {
    const auto& segment = *Wheel::Datas().At(i);
    chance -= segment.m_Probability;
    if (chance <= 0) return {i, Item(segment.m_Type, segment.m_SubId, segment.m_Num)};
  }
  return {0, Item(Var::ITEM_TYPE_COIN, 0, 100)};
}

/// The free wheel takes a spin, the others what they cost.
int PaySpin(Account& account, int wheel) {
  auto& assets = *account.player.mutable_asset_data();
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::ITEM_TYPE_GEM, 10);
  const int spins = wheel == Var::SPIN_TYPE_FREE ? assets.free_spin_times() : assets.festival_spin_times();
  if (spins < 1) return Var::RESULT_ERR_METRAIL_NOT_EH;
  wheel == Var::SPIN_TYPE_FREE ? assets.set_free_spin_times(spins - 1)
                               : assets.set_festival_spin_times(spins - 1);
  return Var::RESULT_OK;
}

}  // namespace

void AnswerRewards(GameServer& server) {
  OnPlayer<CCGetRewardReqest>(server, ApiCode::API_GET_REWARD_REQUEST,
                              [](auto& client, auto& account, auto& request) {
                                CCGetRewardResponse answer;
                                answer.set_type(request.type());
                                answer.set_id(request.id());
                                const auto item = Reward(account, request);
                                answer.set_result(item ? Var::RESULT_OK : Var::RESULT_ERR_INVALID);
                                if (item) {
                                  account.Give(item->type(), item->id(), item->num());
                                  *answer.mutable_item() = *item;
                                }
                                *answer.mutable_player() = account.player;
                                client.Send(ApiCode::API_GET_REWARD_RESPONSE, answer);
                              });

  OnPlayer<CCSpinRequest>(server, ApiCode::API_SPIN_REQUEST, [](auto& client, auto& account, auto& request) {
    CCSpinResponse answer;
    answer.set_type(request.type());
    answer.set_result(PaySpin(account, request.type()));
    if (answer.result() == Var::RESULT_OK) {
      const auto prize = request.type() == Var::SPIN_TYPE_FREE  ? Spin<SlotData>()
                         : request.type() == Var::SPIN_TYPE_PAY ? Spin<SlotPayData>()
                                                                : Spin<SlotFestivalData>();
      answer.set_id(prize.segment);
      *answer.mutable_item() = prize.item;
      account.Give(prize.item.type(), prize.item.id(), prize.item.num());
    }
    *answer.mutable_player() = account.player;
    client.Send(ApiCode::API_SPIN_RESPONSE, answer);
  });

  OnPlayer<CCGetPiggyStateRequest>(server, ApiCode::API_GET_PIGGY_STATE_REQUEST,
                                   [](auto& client, auto&, auto&) {
                                     CCGetPiggyStateResponse answer;
                                     answer.set_result(Var::RESULT_OK);
                                     answer.set_switch_(false);
                                     client.Send(ApiCode::API_GET_PIGGY_STATE_RESPONSE, answer);
                                   });
}
