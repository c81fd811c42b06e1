#include "core/values/Var.h"
#include "data/tables/VsModeData.h"
#include "net/ApiCode.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

// Whoever searches meets a computer opponent, whose shots the game itself plays and reports. The server only
// keeps the table from round to round: it believes what the game says about each shot.

namespace {

constexpr int kOn = 0, kNone = 1;  // CCCurPlayGameState.state
constexpr int kRunning = 1;        // CCSyncData.game_state
constexpr int kRoundTime = 30000;  // ms
constexpr const char* kNames[] = {"Maren", "Old Tobias", "Quick Nell", "Ferryman", "Ida", "Captain Rook"};

CCSyncData& TableOf(Account& account) { return *account.match.mutable_pvp_state()->mutable_syncdata(); }

void Rack(CCSyncData& table, bool nineBall) {
  std::array<pool::PoolBall, 16> balls;
  const std::span used(balls.data(), nineBall ? 10 : 16);
  for (size_t i = 0; i < used.size(); ++i) used[i].id = int(i);
  if (nineBall)
    pool::NineBallVsRule().resetBalls(used);
  else
    pool::EightBallVsRule().resetBalls(used);
  for (const auto& ball : used) {
    auto& place = *table.add_ball_pos();
    place.set_ball_id(ball.id);
    place.set_is_visible(true);
    place.set_is_available(true);
    place.set_pos_x(ball.x);
    place.set_pos_y(ball.y);
  }
}

CCSyncData NewTable(const Account& account, const VsModeData& mode, int64_t stake) {
  CCSyncData table;
  Rack(table, mode.IsNineBall());
  table.set_turn(rand() % 2 + 1);
  table.set_is_ai(true);
  table.set_game_state(kRunning);
  table.set_camp(0);
  table.set_free_ball_state(0);
  table.set_entry_fee(stake);
  table.set_round_end_time(kRoundTime + 5000);  // a duration, with the server's allowance
  table.mutable_shoot_status()->set_target_pocket_id(-1);
  const auto seat = [](CCRoomPlayerStatus& player, int cue) {
    player.set_cue_id(cue);
    player.set_offline_end_time(-1);
    player.set_round_prepare_state(0);
    player.set_score(0);
  };
  seat(*table.mutable_self_player_status(), account.player.asset_data().cue_id());
  seat(*table.mutable_oppo_player_status(), 0);
  return table;
}

CCPlayer Opponent(const Account& account) {
  CCPlayer opponent;
  const int who = rand() % int(std::size(kNames));
  opponent.set_id("computer" + std::to_string(who));
  opponent.set_name(kNames[who]);
  opponent.set_lv(account.player.lv());
  opponent.set_coin(account.player.coin());
  opponent.set_region(-1);
  opponent.set_icon_id(who);
  opponent.mutable_asset_data()->set_cue_id(0);
  return opponent;
}

/// What the client says about the round becomes the table.
void TakeOver(CCSyncData& table, const CCRoundResultStatus& result) {
  *table.mutable_ball_pos() = result.balls();
  table.set_turn(result.turn());
  table.set_camp(result.camp());
  table.set_free_ball_state(result.free_ball_state());
  table.set_pushout_state(result.pushout_state());
  table.set_comb(result.pot_status().comb());
  table.set_round_end_time(-1);
}

void End(GameServer::Client& client, Account& account, bool won) {
  if (account.match.state() != kOn) return;
  account.match.set_state(kNone);
  const auto& mode = *VsModeData::GetVsModeDataById(account.match.room_type());
  const int64_t prize = mode.IsAllIn() ? 2 * TableOf(account).entry_fee() : mode.m_Reward;
  const int64_t reward = won ? prize : 0;
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;
  const int level = account.player.lv();
  account.Win(reward, exp);
  auto& statis = *account.player.mutable_statis_data();
  if (mode.IsNineBall())
    won ? statis.set_win_9(statis.win_9() + 1) : statis.set_lose_9(statis.lose_9() + 1);
  else
    won ? statis.set_win_8(statis.win_8() + 1) : statis.set_lose_8(statis.lose_8() + 1);
  statis.set_total_wincoin(statis.total_wincoin() + reward);

  CCWinResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_is_win(won);
  answer.set_reward_coin(int(reward));
  answer.set_reward_exp(exp);
  answer.set_is_lv_up(account.player.lv() > level);
  *answer.mutable_player() = account.player;
  client.Send(ApiCode::API_WIN_RESPONSE, answer);
}

}  // namespace

void AnswerMatches(GameServer& server) {
  server.On<CCRoomMgrStateRequest>(ApiCode::API_GET_ROOM_MGR_STATE_REQUEST, [](auto& client, auto&) {
    CCRoomMgrStateResponse answer;
    answer.set_result(Var::RESULT_OK);
    for (const auto& mode : VsModeData::Datas()) {
      auto& state = *answer.add_room_mgr_states();
      state.set_id(mode.m_Id);
      state.set_player_num(37 * (mode.m_Id % 10 + 1));
    }
    client.Send(ApiCode::API_GET_ROOM_MGR_STATE_RESPONSE, answer);
  });

  OnPlayer<CCMatchRequest>(
      server, ApiCode::API_MATCH_REQUEST, [](auto& client, auto& account, auto& request) {
        CCNewMatchResponse answer;
        answer.set_result(Var::RESULT_OK);
        answer.set_room_type(request.contest_type());
        const auto* mode = VsModeData::GetVsModeDataById(request.contest_type());
        const int64_t stake = mode && mode->IsAllIn() ? account.player.coin() : mode ? mode->m_EntryFee : 0;
        if (mode && account.Pay(Var::ITEM_TYPE_COIN, stake) == Var::RESULT_OK) {
          auto& match = account.match;
          match.set_state(kOn);
          match.set_room_type(mode->m_Id);
          *match.mutable_pvp_state()->mutable_oppo() = Opponent(account);
          TableOf(account) = NewTable(account, *mode, stake);
          *answer.mutable_opponent_info() = match.pvp_state().oppo();
          *answer.mutable_self_info() = account.player;
          *answer.mutable_sync_data() = TableOf(account);
          TableOf(account).set_round_end_time(-1);
        }
        client.Send(ApiCode::API_NEW_MATCH_RESPONSE, answer);
      });

  OnPlayer<CCRoundPrepareRequest>(server, ApiCode::API_ROUND_PREPARE_REQUEST,
                                  [](auto& client, auto& account, auto&) {
                                    TableOf(account).set_round_end_time(ServerTime() + kRoundTime);
                                    CCRoundPrepareResponse answer;
                                    answer.set_result(Var::RESULT_OK);
                                    answer.set_turn(TableOf(account).turn());
                                    answer.set_round_end_time(TableOf(account).round_end_time());
                                    client.Send(ApiCode::API_ROUND_PREPARE_RESPONSE, answer);
                                  });

  OnPlayer<CCNewShootRequest>(server, ApiCode::API_NEW_SHOOT_REQUEST,
                              [](auto& client, auto& account, auto& request) {
                                *TableOf(account).mutable_shoot_status() = request.shoot_status();
                                CCNewShootResponse answer;
                                answer.set_result(Var::RESULT_OK);
                                client.Send(ApiCode::API_NEW_SHOOT_RESPONSE, answer);
                              });

  OnPlayer<CCRoundResultRequest>(server, ApiCode::API_ROUND_RESULT_REQUEST,
                                 [](auto& client, auto& account, auto& request) {
                                   const auto& result = request.rrs();
                                   if (result.win() != -1) return End(client, account, result.win() == 0);
                                   TakeOver(TableOf(account), result);
                                   CCRoundResultResponse answer;
                                   answer.set_result(Var::RESULT_OK);
                                   answer.set_rrr_state(1);
                                   *answer.mutable_sync_data() = TableOf(account);
                                   client.Send(ApiCode::API_ROUND_RESULT_RESPONSE, answer);
                                 });

  OnPlayer<CCLeaveRoomRequest>(server, ApiCode::API_LEAVE_ROOM_REQUEST,
                               [](auto& client, auto& account, auto&) { End(client, account, false); });
}
