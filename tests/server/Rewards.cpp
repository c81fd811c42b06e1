/*
 * Hands out what players collect: daily bonuses, video rewards, free coins, wheel prizes and
 * achievement rewards. Reward and PaySpin first check and use up the claim, then the handler gives
 * the item to the account, and last it copies the player into the answer. That order makes the
 * reply show the new balance and keeps one claim from paying twice.
 */
#include "core/values/Var.h"
#include "data/tables/play/AchievementData.h"
#include "data/tables/offers/DailyBounsData.h"
#include "data/tables/offers/SlotData.h"
#include "net/ApiCode.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

namespace {

// One hour between two helpings of free coins.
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
  // Marks the claim as used but does not hand over the item; the caller has to pass it to Give.
  auto& other = *account.player.mutable_other_data();
  switch (request.type()) {
    case Var::REWARD_TYPE_DAILYBOUNS: {
      const int day = request.id();
      const auto* bonus = DailyBounsData::GetDataById(day);
      // The range is checked before the state is read, because a protobuf repeated field must not
      // be read outside its size. A day that is not open for collecting gives nothing.
      if (!bonus || day < 0 || day >= other.daily_bouns_states_size() ||
          other.daily_bouns_states(day) != Var::DAILYBOUNS_UNREWARD)
        return {};
      other.set_daily_bouns_states(day, Var::DAILYBOUNS_REWARDED);
      return Item(bonus->m_Type, bonus->m_ItemId, bonus->m_Num);
    }
    case Var::REWARD_TYPE_AD: {
      auto& video = *account.player.mutable_video_data();
      if (video.nth() < 0 || video.nth() >= video.reward_items_size()) return {};
      // Copied before the position moves on. With three items nth goes 0, 1, 2 and then -1, after
      // which there is no more reward.
      const CCItem reward = video.reward_items(video.nth());
      video.set_nth(video.nth() + 1 < video.reward_items_size() ? video.nth() + 1 : -1);
      return reward;
    }
    case Var::REWARD_TYPE_FREECOIN:
      // The pause starts when the coins are collected, so waiting longer does not save up a second
      // helping.
      if (other.free_coins_end_time() > ServerTime()) return {};
      other.set_free_coins_end_time(ServerTime() + kFreeCoinPause);
      return Item(Var::ITEM_TYPE_COIN, 0, 200);
    default:
      return {};
  }
}

/// The game counts its achievements itself; the server keeps what it is told, for the next login.
void Note(Account& account, const CCRecordItem& record) {
  // Keeps one record per id: a known one is overwritten whole, a new one appended.
  auto& items = *account.player.mutable_task_data()->mutable_ach_data()->mutable_items();
  for (auto& item : items)
    if (item.id() == record.id()) return item.CopyFrom(record);
  items.Add()->CopyFrom(record);
}

// `segment` is the index in the wheel's table and goes back to the game as the answer's id.
struct Prize {
  int segment = 0;
  CCItem item;
};

template <class Wheel>
Prize Spin() {
  // Draws from 0 to 1 and takes off each probability until nothing is left. With 0.5, 0.3 and 0.2,
  // a draw of 0.6 leaves 0.1 and then -0.2, so segment 1 wins.
  float chance = float(rand()) / float(RAND_MAX);
  for (int i = 0; i < Wheel::Datas().size(); ++i) {
    const auto& segment = *Wheel::Datas().At(i);
    chance -= segment.m_Probability;
    if (chance <= 0) return {i, Item(segment.m_Type, segment.m_SubId, segment.m_Num)};
  }
  // Reached when the probabilities add up to less than the draw, be it through rounding or an
  // empty table.
  return {0, Item(Var::ITEM_TYPE_COIN, 0, 100)};
}

/// The free wheel takes a spin, the others what they cost.
int PaySpin(Account& account, int wheel) {
  auto& assets = *account.player.mutable_asset_data();
  // Ten gems; the code that Pay returns becomes the answer's result and decides whether the wheel
  // turns.
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::ITEM_TYPE_GEM, 10);
  // Any type that is neither paid nor free uses up a festival spin, just as the handler below then
  // turns the festival wheel.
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
                                // A refused claim still gets the player's current state, but no
                                // item.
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
    // The wheel turns only after payment, so a failed one costs nothing and wins nothing.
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

  // Stored without a reply.
  OnPlayer<CCUploadTaskDataRequest>(
      server, ApiCode::API_UPLOAD_TASK_DATA_REQEUST,
      [](auto&, auto& account, auto& request) { Note(account, request.item()); });
  OnPlayer<CCGetTaskRewardRequest>(
      server, ApiCode::API_GET_TASK_REWARD_REQEUST, [](auto& client, auto& account, auto& request) {
        CCGetTaskRewardResponse answer;
        answer.set_type(request.type());
        *answer.mutable_request_item() = request.item();
        // The achievement id serves as the index into the table; a null entry is answered as bad
        // data.
        const auto* achievement = AchievementData::Datas().At(request.item().id());
        answer.set_result(achievement ? Var::RESULT_OK : Var::RESULT_ERR_BAD_DATA);
        if (achievement) {
          // States advance by three per tier: state 3 gives tier 0, 6 gives tier 1, 9 gives tier
          // 2.
          const int tier = request.item().state() / 3 - 1;  // it names the state after collecting
          answer.set_reward_type(achievement->RewardType(tier));
          answer.set_reward_num(achievement->RewardNum(tier));
          account.Give(answer.reward_type(), 0, answer.reward_num());
          // Stores the collected state with the player, so that the copy sent below and the next
          // login carry it.
          Note(account, request.item());
        }
        *answer.mutable_player() = account.player;
        client.Send(ApiCode::API_GET_TASK_REWARD_RESPONSE, answer);
      });

  OnPlayer<CCGetVideoDataRequest>(server, ApiCode::API_GET_VIDEODATA_REQEUST,
                                  [](auto& client, auto& account, auto&) {
                                    CCGetVideoDataResponse answer;
                                    answer.set_result(Var::RESULT_OK);
                                    *answer.mutable_video_data() = account.player.video_data();
                                    client.Send(ApiCode::API_GET_VIDEODATA_RESPONSE, answer);
                                  });

  OnPlayer<CCGetPiggyStateRequest>(server, ApiCode::API_GET_PIGGY_STATE_REQUEST,
                                   [](auto& client, auto&, auto&) {
                                     CCGetPiggyStateResponse answer;
                                     answer.set_result(Var::RESULT_OK);
                                     answer.set_switch_(false);
                                     client.Send(ApiCode::API_GET_PIGGY_STATE_RESPONSE, answer);
                                   });
}
