/*
 * Takes players from the search through the rounds to the result, and relays shots, chat and table
 * events between them. Each Account keeps its own copy of the table, seen from its own side, and a
 * weak pointer to the opponent's account, which is empty against the computer. A round moves on
 * when both sides have reported: isReady gates BeginRound, result gates SettleRound. The match
 * state guards the end, so a result, a leave request and the offline timer may come in any order.
 */
#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "net/ApiCode.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

// Two games on this machine that search the same mode meet each other; whoever searches alone meets the
// computer. Both games simulate every shot, and the server believes what they report: it keeps the table from
// round to round and passes on what the opponent should see.

namespace {

constexpr int kOn = 0, kNone = 1;    // CCCurPlayGameState.state
constexpr int kRunning = 1;          // CCSyncData.game_state
constexpr int kUndecided = -1;       // CCRoundResultStatus.win
constexpr int kRoundTime = 30000;    // ms
constexpr int kAllowance = 5000;     // ms that durations include for the way
constexpr double kSearch = 2;        // s until the computer steps in
constexpr int kOfflineTime = 20000;  // ms that a match waits for a lost player

// Creates the nested messages when they are missing, so it also works before the first match. The
// reference points into the account, and writing to it changes the stored table.
CCSyncData& TableOf(Account& account) { return *account.match.mutable_pvp_state()->mutable_syncdata(); }

// Appends to the table, which must not have balls yet: ids 0 to 9 for nine-ball, 0 to 15 for
// eight-ball.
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

// The table as `account` sees it, with itself as self and `opponent` as oppo. Turn, stake and the
// computer flag are left to StartMatch.
CCSyncData NewTable(const Account& account, const CCPlayer& opponent, bool nineBall) {
  CCSyncData table;
  Rack(table, nineBall);
  table.set_game_state(kRunning);
  table.set_camp(0);
  table.set_free_ball_state(0);
  table.mutable_shoot_status()->set_target_pocket_id(-1);
  const auto seat = [](CCRoomPlayerStatus& status, const CCPlayer& player) {
    status.set_cue_id(player.asset_data().cue_id());
    status.set_offline_end_time(-1);
    status.set_round_prepare_state(0);
    status.set_score(0);
  };
  seat(*table.mutable_self_player_status(), account.player);
  seat(*table.mutable_oppo_player_status(), opponent);
  return table;
}

// All-in modes stake the whole purse as it is at the moment of the call, so the result changes
// once a stake has been paid.
int64_t StakeOf(const Account& account, const VsModeData& mode) {
  return mode.IsAllIn() ? account.player.coin() : mode.m_EntryFee;
}

// Settles the match for one side only; the opponent needs a call of its own.
void EndMatch(GameServer& server, const std::shared_ptr<Account>& account, bool won) {
  if (account->match.state() != kOn) return;
  // Closed before anything is paid, so a second call, say from the offline timer after a leave
  // request, returns above and pays nothing.
  account->match.set_state(kNone);
  const auto& mode = *VsModeData::GetVsModeDataById(account->match.room_type());
  const bool champion = account->match.is_tour() && won && IsChampion(*account);
  // Within a tournament a won match brings no coins until the last one makes the player champion.
  const bool prized = won && (!account->match.is_tour() || champion);
  // All-in pays both stakes: with an entry fee of 500 the winner gets 1000. A loser gets no coins
  // and a quarter of the experience, rounded down, so 10 becomes 2.
  const int64_t reward = prized ? (mode.IsAllIn() ? 2 * TableOf(*account).entry_fee() : mode.m_Reward) : 0;
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;
  // Read before Win adds the experience, to tell below whether the level rose.
  const int level = account->player.lv();
  account->Win(reward, exp);
  auto& statis = *account->player.mutable_statis_data();
  if (mode.IsNineBall())
    won ? statis.set_win_9(statis.win_9() + 1) : statis.set_lose_9(statis.lose_9() + 1);
  else
    won ? statis.set_win_8(statis.win_8() + 1) : statis.set_lose_8(statis.lose_8() + 1);
  // Counts the reward without subtracting the stake. The ranking in Players.cpp sorts by this sum.
  statis.set_total_wincoin(statis.total_wincoin() + reward);

  CCWinResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_is_win(won);
  answer.set_is_tour_champion(champion);
  answer.set_reward_coin(int(reward));
  answer.set_reward_exp(exp);
  answer.set_is_lv_up(account->player.lv() > level);
  *answer.mutable_player() = account->player;
  account->Send(ApiCode::API_WIN_RESPONSE, answer);
  // Comes after the win response, so the game hears the result before anything the next tournament
  // step sends.
  if (account->match.is_tour() && won && !champion) GoOnInTournament(server, account);
}

/// The opponent wins when somebody goes.
void Leave(GameServer& server, const std::shared_ptr<Account>& account) {
  const auto opponent = account->opponent.lock();
  EndMatch(server, account, false);
  // Against the computer there is nobody left to tell. An opponent whose match is already over
  // gets neither the notice nor a second result.
  if (!opponent || opponent->match.state() != kOn) return;
  CCLeaveRoomResponse gone;
  gone.mutable_status()->set_status(Var::STATUS_OK);
  opponent->Send(ApiCode::API_LEAVE_ROOM_RESPONSE, gone);
  EndMatch(server, opponent, true);
}

// Clears the flag so that the next round waits for fresh requests from both sides. The deadline is
// a point in server time, 30 s from now, and is stored as well as sent.
void BeginRound(Account& account) {
  account.isReady = false;
  TableOf(account).set_round_end_time(ServerTime() + kRoundTime);
  CCRoundPrepareResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_turn(TableOf(account).turn());
  answer.set_round_end_time(TableOf(account).round_end_time());
  account.Send(ApiCode::API_ROUND_PREPARE_RESPONSE, answer);
}

/// What the game says about the round becomes its table.
void SettleRound(GameServer& server, const std::shared_ptr<Account>& account) {
  // Takes the report out and leaves the slot empty, so the next round cannot settle on an old one.
  // The caller must have made sure that there is a report.
  const auto result = *std::exchange(account->result, std::nullopt);
  // Here 0 means that the reporting player won, -1 that play goes on, and any other value a loss.
  // A decided round sends no round result, just the win response.
  if (result.win() != kUndecided) return EndMatch(server, account, result.win() == 0);
  auto& table = TableOf(*account);
  *table.mutable_ball_pos() = result.balls();
  table.set_turn(result.turn());
  table.set_camp(result.camp());
  table.set_free_ball_state(result.free_ball_state());
  table.set_pushout_state(result.pushout_state());
  table.set_comb(result.pot_status().comb());
  // No deadline runs between rounds; BeginRound sets the next one.
  table.set_round_end_time(-1);
  CCRoundResultResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_rrr_state(1);
  *answer.mutable_sync_data() = table;
  account->Send(ApiCode::API_ROUND_RESULT_RESPONSE, answer);
}

}  // namespace

// Makes up an opponent with the player's own level and coins. Name and icon share one index from 0
// to 7, so a name always comes with the same icon. No Account stands behind it, which is why
// StartMatch is then called without `human`.
CCPlayer Computer(const Account& likeWhom) {
  constexpr const char* kNames[] = {"Maren", "Old Tobias",   "Quick Nell", "Ferryman",
                                    "Ida",   "Captain Rook", "Jon",        "Wilma"};
  const int who = rand() % int(std::size(kNames));
  CCPlayer opponent;
  opponent.set_id("computer" + std::to_string(rand()));
  opponent.set_name(kNames[who]);
  opponent.set_lv(likeWhom.player.lv());
  opponent.set_coin(likeWhom.player.coin());
  opponent.set_region(-1);
  opponent.set_icon_id(who);
  opponent.mutable_asset_data()->set_cue_id(0);
  return opponent;
}

// Seats one player. `human` is the opponent's account, or null for the computer, and `opponent` is
// how that side is shown. An unknown mode changes nothing and sends nothing.
void StartMatch(Account& account, int modeId, const CCPlayer& opponent, bool breaks,
                const std::shared_ptr<Account>& human) {
  const auto* known = VsModeData::GetVsModeDataById(modeId);
  if (!known) return;
  const auto& mode = *known;
  CCSyncData table = NewTable(account, opponent, mode.IsNineBall());
  // Turn 1 is the player's own, 2 the opponent's. Two people must therefore get opposite values of
  // `breaks`.
  table.set_turn(breaks ? 1 : 2);
  table.set_is_ai(!human);
  // Neither side can stake more than the other has: all-in with 800 against 500 plays for 500.
  // Against the computer INT64_MAX drops out and the player's own stake counts.
  table.set_entry_fee(std::min(StakeOf(account, mode), human ? StakeOf(*human, mode) : INT64_MAX));
  if (human && human->match.state() == kOn && human->opponent.lock().get() == &account) {
    // The other one sits here already: one rack and one stake for both
    *table.mutable_ball_pos() = TableOf(*human).ball_pos();
    // The first player has paid by now. If that was an all-in of 500, the purse holds 0 and the
    // minimum above would make this stake 0; the copied fee keeps it at 500.
    table.set_entry_fee(TableOf(*human).entry_fee());
  }
  auto& match = account.match;
  match.set_state(kOn);
  match.set_room_type(modeId);
  match.set_is_tour(modeId >= Var::TYPE_8BALL_TOUR_START_ID);
  if (!match.is_tour())
    account.Pay(Var::ITEM_TYPE_COIN, table.entry_fee());  // a tournament is paid at its door
  *match.mutable_pvp_state()->mutable_oppo() = opponent;
  TableOf(account) = table;
  TableOf(account).set_round_end_time(-1);
  // With a null `human` this also drops the opponent of an earlier match.
  account.opponent = human;
  // A flag or report left over from the last match would let the first round start or settle
  // before both sides have spoken.
  account.isReady = false;
  account.result.reset();

  CCNewMatchResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_room_type(modeId);
  *answer.mutable_opponent_info() = opponent;
  answer.mutable_opponent_info()->clear_token();
  *answer.mutable_self_info() = account.player;
  *answer.mutable_sync_data() = table;
  // Changes just the copy that is sent, to 35000 ms; the stored table keeps -1 until the first
  // BeginRound.
  answer.mutable_sync_data()->set_round_end_time(kRoundTime + kAllowance);  // here a duration
  account.Send(ApiCode::API_NEW_MATCH_RESPONSE, answer);
}

// Seats two people at one table. The order matters: the first StartMatch makes rack and stake, and
// the second finds that match running and takes them over.
void MeetEachOther(const std::shared_ptr<Account>& one, const std::shared_ptr<Account>& other, int mode) {
  // Copied because the first StartMatch takes the stake; the other side would otherwise be shown a
  // purse that is already lighter.
  const CCPlayer first = one->player, second = other->player;  // as they came to the table
  const bool breaks = rand() % 2;
  StartMatch(*one, mode, second, breaks, other);
  StartMatch(*other, mode, first, !breaks, one);
}

// Tells the opponent of `account` how long to wait for it: a server time, or -1 once it is back.
// Does nothing against the computer or after the match.
void TellOffline(const Account& account, int64_t until) {
  const auto opponent = account.opponent.lock();
  if (!opponent || account.match.state() != kOn) return;
  CCWaitOppoResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_offline_end_time(until);
  opponent->Send(ApiCode::API_WAIT_OPPO_RESPONSE, answer);
}

void AnswerMatches(GameServer& server) {
  server.On<CCRoomMgrStateRequest>(ApiCode::API_GET_ROOM_MGR_STATE_REQUEST, [](auto& client, auto&) {
    CCRoomMgrStateResponse answer;
    answer.set_result(Var::RESULT_OK);
    for (const auto& mode : VsModeData::Datas()) {
      auto& state = *answer.add_room_mgr_states();
      state.set_id(mode.m_Id);
      // An invented crowd that depends on the last digit of the id: mode 12 shows 37 * 3 = 111
      // players.
      state.set_player_num(37 * (mode.m_Id % 10 + 1));
    }
    client.Send(ApiCode::API_GET_ROOM_MGR_STATE_RESPONSE, answer);
  });

  // ---- finding an opponent
  const auto searching = std::make_shared<std::map<int, std::weak_ptr<Account>>>();  // by mode
  // Removes the account from every mode it searches. The handlers and timers hold the map by
  // shared pointer, as it must outlive this function.
  const auto forget = [searching](const std::shared_ptr<Account>& account) {
    std::erase_if(*searching, [&](const auto& entry) { return entry.second.lock() == account; });
  };
  OnPlayer<CCMatchRequest>(
      server, ApiCode::API_MATCH_REQUEST, [=, &server](auto& client, auto&, auto& request) {
        const auto self = client.account;
        const int modeId = request.contest_type();
        const auto* mode = VsModeData::GetVsModeDataById(modeId);
        // The minimum of one coin matters for all-in, where an empty purse would make a stake of 0
        // and pass. The refusal is a match response without an opponent.
        if (!mode || self->player.coin() < std::max(StakeOf(*self, *mode), int64_t(1))) {
          CCNewMatchResponse nobody;
          nobody.set_result(Var::RESULT_OK);
          nobody.set_room_type(modeId);
          return self->Send(ApiCode::API_NEW_MATCH_RESPONSE, nobody);
        }
        if (modeId >= Var::TYPE_8BALL_TOUR_START_ID) return EnterTournament(server, self, modeId);
        // One slot per mode is enough, since the second searcher is paired at once and empties it.
        auto& other = (*searching)[modeId];
        // Searching twice must not pair a player with themselves, and a searcher whose connection
        // has gone is passed over and replaced below. `opponent` holds the account on its own,
        // because forget erases the slot that `other` refers to.
        if (const auto opponent = other.lock(); opponent && opponent != self && !opponent->client.expired()) {
          forget(opponent);
          return MeetEachOther(opponent, self, modeId);
        }
        other = self;
        server.After(kSearch, [=] {
          // The slot no longer holds this player when someone was met or the search was called off
          // in the meantime.
          if ((*searching)[modeId].lock() != self) return;
          forget(self);
          StartMatch(*self, modeId, Computer(*self), rand() % 2);
        });
      });
  OnPlayer<CCMatchQuitRequest>(server, ApiCode::API_MATCH_QUIT_REQUEST,
                               [forget](auto& client, auto&, auto&) { forget(client.account); });

  // ---- the rounds
  OnPlayer<CCRoundPrepareRequest>(server, ApiCode::API_ROUND_PREPARE_REQUEST,
                                  [](auto&, auto& account, auto&) {
                                    // Of two people the first to ask is just marked ready, and the
                                    // second request starts the round for both. Against the
                                    // computer it starts at once.
                                    const auto opponent = account.opponent.lock();
                                    account.isReady = true;
                                    if (opponent && !opponent->isReady) return;
                                    BeginRound(account);
                                    if (opponent) BeginRound(*opponent);
                                  });
  OnPlayer<CCNewShootRequest>(server, ApiCode::API_NEW_SHOOT_REQUEST,
                              [](auto&, auto& account, auto& request) {
                                *TableOf(account).mutable_shoot_status() = request.shoot_status();
                                // Shots flagged is_ai do not count as use of the player's cue.
                                if (!request.is_ai()) account.UseCue(request.shoot_status().cue_id());
                                CCNewShootResponse answer;
                                answer.set_result(Var::RESULT_OK);
                                account.Send(ApiCode::API_NEW_SHOOT_RESPONSE, answer);
                                // The opponent gets the whole request, since its game simulates
                                // the same shot.
                                CCPvpNewShootResponse seen;
                                *seen.mutable_request() = request;
                                if (const auto opponent = account.opponent.lock())
                                  opponent->Send(ApiCode::API_PVP_NEW_SHOOT_RESPONSE, seen);
                              });
  OnPlayer<CCRoundResultRequest>(server, ApiCode::API_ROUND_RESULT_REQUEST,
                                 [&server](auto& client, auto& account, auto& request) {
                                   const auto opponent = account.opponent.lock();
                                   account.result = request.rrs();
                                   // Neither side is settled before both have reported, because
                                   // SettleRound takes the report without checking. Each side then
                                   // gets the table from its own report.
                                   if (opponent && !opponent->result) return;
                                   SettleRound(server, client.account);
                                   if (opponent) SettleRound(server, opponent);
                                 });

  // ---- what the opponent sees and hears
  OnPlayer<CCPVPRequest>(server, ApiCode::API_PVP_REQUEST, [](auto&, auto& account, auto& request) {
    CCPVPResponse seen;
    seen.mutable_status()->set_status(Var::STATUS_OK);
    seen.set_type(request.type());
    *seen.mutable_data() = request.data();
    if (const auto opponent = account.opponent.lock()) opponent->Send(ApiCode::API_PVP_RESPONSE, seen);
  });
  OnPlayer<CCChatRequest>(server, ApiCode::API_CHAT_REQUEST, [](auto&, auto& account, auto& request) {
    CCChatResponse heard;
    heard.set_id(request.id());
    heard.set_pack_id(request.pack_id());
    if (const auto opponent = account.opponent.lock()) opponent->Send(ApiCode::API_CHAT_RESPONSE, heard);
  });

  // ---- going, and coming back
  OnPlayer<CCLeaveRoomRequest>(server, ApiCode::API_LEAVE_ROOM_REQUEST,
                               [&server](auto& client, auto&, auto&) { Leave(server, client.account); });
  server.onGone = [&server](GameServer::Client& client) {
    const auto account = client.account;
    // Skips connections that never logged in and players without a running match. It also skips an
    // old connection whose player has logged in again on a newer one, because the account then
    // points to that one.
    if (!account || account->client.lock().get() != &client || account->match.state() != kOn) return;
    if (!account->opponent.lock()) return;  // the computer waits for ever
    TellOffline(*account, ServerTime() + kOfflineTime);
    // 20000 ms become 20 s. The captured pointer keeps the account alive until then. If the player
    // has logged in again, the account has a live client and the match goes on; otherwise the
    // opponent wins.
    server.After(kOfflineTime / 1000.0, [&server, account] {
      if (account->client.expired()) Leave(server, account);
    });
  };

  // ---- once more
  OnPlayer<CCReMatchRequest>(server, ApiCode::API_REMATCH_REQUEST, [](auto&, auto& account, auto&) {
    const int mode = account.match.room_type();
    const auto opponent = account.opponent.lock();
    // A copy, because StartMatch rewrites the match that this opponent is read from.
    const CCPlayer computer = account.match.pvp_state().oppo();
    // The computer agrees at once and keeps its name and id. A person is asked first and answers
    // with the accept request below.
    if (!opponent) return StartMatch(account, mode, computer, rand() % 2);
    CCReMatchResponse wish;
    wish.mutable_status()->set_status(Var::STATUS_OK);
    wish.set_oppo_id(account.player.id());
    opponent->Send(ApiCode::API_REMATCH_RESPONSE, wish);
  });
  OnPlayer<CCAcceptRequest>(server, ApiCode::API_ACCEPT_REQUEST,
                            [](auto& client, auto& account, auto& request) {
                              const auto opponent = account.opponent.lock();
                              if (!opponent) return;
                              // The player who asked is seated first, in the mode of the last
                              // match. The accept response goes out for a refusal only; a yes
                              // shows itself as a new match.
                              if (request.is_accept())
                                return MeetEachOther(opponent, client.account, account.match.room_type());
                              CCXResponse refusal;
                              refusal.mutable_status()->set_status(Var::STATUS_OK);
                              opponent->Send(ApiCode::API_ACCEPT_RESPONSE, refusal);
                            });
}
