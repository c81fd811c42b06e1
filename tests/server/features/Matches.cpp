#include "server/features/Matches.h"
#include "core/values/Var.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/VsModeData.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"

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

CCSyncData& TableOf(Account& account) {
  return *account.state<Seat>().match.mutable_pvp_state()->mutable_syncdata();
}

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

int64_t StakeOf(const Account& account, const VsModeData& mode) {
  return mode.IsAllIn() ? account.player.coin() : mode.m_EntryFee;
}

void EndMatch(House& house, Account& account, bool won) {
  auto& seat = account.state<Seat>();
  auto& match = seat.match;
  if (!seat.IsTaken()) return;
  match.set_state(kNone);
  const auto& mode = *VsModeData::GetVsModeDataById(match.room_type());
  const bool champion = match.is_tour() && won && IsChampion(account);
  const bool prized = won && (!match.is_tour() || champion);
  const int64_t fee = TableOf(account).entry_fee();
  const int64_t prize = prized ? (mode.IsAllIn() ? 2 * fee : mode.m_Reward) : 0;
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;
  const int level = account.player.lv();
  auto& player = account.player;
  player.set_coin(player.coin() + prize);
  player.set_exp(player.exp() + exp);
  player.set_lv(ExpData::GetLvByExp(player.exp()).lv);
  auto& statis = *player.mutable_statis_data();
  if (mode.IsNineBall())
    won ? statis.set_win_9(statis.win_9() + 1) : statis.set_lose_9(statis.lose_9() + 1);
  else
    won ? statis.set_win_8(statis.win_8() + 1) : statis.set_lose_8(statis.lose_8() + 1);
  statis.set_total_wincoin(statis.total_wincoin() + prize);

  CCWinResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_is_win(won);
  answer.set_is_tour_champion(champion);
  answer.set_reward_coin(int(prize));
  answer.set_reward_exp(exp);
  answer.set_is_lv_up(player.lv() > level);
  house.Raise(MatchOver{.account = account,
                        .opponent = seat.opponent.lock().get(),
                        .mode = mode.m_Id,
                        .won = won,
                        .fee = fee,
                        .prize = prize,
                        .answer = answer});
  *answer.mutable_player() = player;
  account.Send(105, answer);
  if (match.is_tour() && won && !champion) GoOnInTournament(house, account.shared_from_this());
}

/// The opponent wins when somebody goes.
void Forfeit(House& house, Account& account) {
  const auto opponent = account.state<Seat>().opponent.lock();
  EndMatch(house, account, false);
  if (!opponent || !opponent->state<Seat>().IsTaken()) return;
  CCLeaveRoomResponse gone;
  gone.mutable_status()->set_status(Var::STATUS_OK);
  opponent->Send(104, gone);
  EndMatch(house, *opponent, true);
}

void BeginRound(House& house, Account& account) {
  account.state<Seat>().isReady = false;
  TableOf(account).set_round_end_time(house.Now() + kRoundTime);
  CCRoundPrepareResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_turn(TableOf(account).turn());
  answer.set_round_end_time(TableOf(account).round_end_time());
  account.Send(386, answer);
}

/// What the game says about the round becomes its table.
void SettleRound(House& house, Account& account) {
  const auto result = *std::exchange(account.state<Seat>().result, std::nullopt);
  if (result.win() != kUndecided) return EndMatch(house, account, result.win() == 0);
  auto& table = TableOf(account);
  *table.mutable_ball_pos() = result.balls();
  table.set_turn(result.turn());
  table.set_camp(result.camp());
  table.set_free_ball_state(result.free_ball_state());
  table.set_pushout_state(result.pushout_state());
  table.set_comb(result.pot_status().comb());
  table.set_round_end_time(-1);
  CCRoundResultResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_rrr_state(1);
  *answer.mutable_sync_data() = table;
  account.Send(387, answer);
}

/// Tells the opponent that the player's line is cut and until when it waits; -1: the player is back.
void TellOffline(Account& account, int64_t until) {
  const auto opponent = account.state<Seat>().opponent.lock();
  if (!opponent || !account.state<Seat>().IsTaken()) return;
  CCWaitOppoResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_offline_end_time(until);
  opponent->Send(385, answer);
}

/// Who waits in which mode.
struct Search {
  std::map<int, std::weak_ptr<Account>> waiting;

  void Forget(const Account& account) {
    std::erase_if(waiting, [&](const auto& entry) { return entry.second.lock().get() == &account; });
  }
};

void Find(House& house, Search& search, Account& self, int modeId) {
  const auto* mode = VsModeData::GetVsModeDataById(modeId);
  if (!mode || self.player.coin() < std::max(StakeOf(self, *mode), int64_t(1))) {
    CCNewMatchResponse nobody;
    nobody.set_result(Var::RESULT_OK);
    nobody.set_room_type(modeId);
    return self.Send(388, nobody);
  }
  const auto account = self.shared_from_this();
  if (modeId >= Var::TYPE_8BALL_TOUR_START_ID) return EnterTournament(house, account, modeId);
  auto& other = search.waiting[modeId];
  if (const auto opponent = other.lock(); opponent && opponent != account && opponent->IsHere()) {
    search.Forget(*opponent);
    return MeetEachOther(house, opponent, account, modeId);
  }
  other = account;
  house.clock.After(kSearch, [&house, &search, account, modeId] {
    if (search.waiting[modeId].lock() != account) return;
    search.Forget(*account);
    StartMatch(house, *account, modeId, Computer(house, *account), house.Random(2));
  });
}

}  // namespace

CCPlayer Computer(House& house, const Account& likeWhom) {
  constexpr const char* kNames[] = {"Maren", "Old Tobias",   "Quick Nell", "Ferryman",
                                    "Ida",   "Captain Rook", "Jon",        "Wilma"};
  const int who = house.Random(int(std::size(kNames)));
  CCPlayer opponent;
  opponent.set_id("computer" + std::to_string(house.Random(1 << 30)));
  opponent.set_name(kNames[who]);
  opponent.set_lv(likeWhom.player.lv());
  opponent.set_coin(likeWhom.player.coin());
  opponent.set_region(-1);
  opponent.set_icon_id(who);
  opponent.mutable_asset_data()->set_cue_id(0);
  return opponent;
}

void StartMatch(House& house, Account& account, int modeId, const CCPlayer& opponent, bool breaks,
                const std::shared_ptr<Account>& human) {
  const auto* known = VsModeData::GetVsModeDataById(modeId);
  if (!known) return;
  const auto& mode = *known;
  CCSyncData table = NewTable(account, opponent, mode.IsNineBall());
  table.set_turn(breaks ? 1 : 2);
  table.set_is_ai(!human);
  table.set_entry_fee(std::min(StakeOf(account, mode), human ? StakeOf(*human, mode) : INT64_MAX));
  if (human && human->state<Seat>().IsTaken() && human->state<Seat>().opponent.lock().get() == &account) {
    // The other one sits here already: one rack and one stake for both
    *table.mutable_ball_pos() = TableOf(*human).ball_pos();
    table.set_entry_fee(TableOf(*human).entry_fee());
  }
  auto& seat = account.state<Seat>();
  seat.match.set_state(kOn);
  seat.match.set_room_type(modeId);
  seat.match.set_is_tour(modeId >= Var::TYPE_8BALL_TOUR_START_ID);
  if (!seat.match.is_tour())
    account.Pay(Var::ITEM_TYPE_COIN, table.entry_fee());  // a tournament is paid at its door
  *seat.match.mutable_pvp_state()->mutable_oppo() = opponent;
  TableOf(account) = table;
  TableOf(account).set_round_end_time(-1);
  seat.opponent = human;
  seat.isReady = false;
  seat.result.reset();

  CCNewMatchResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_room_type(modeId);
  *answer.mutable_opponent_info() = opponent;
  *answer.mutable_self_info() = account.player;
  *answer.mutable_sync_data() = table;
  answer.mutable_sync_data()->set_round_end_time(kRoundTime + kAllowance);  // here a duration
  account.Send(388, answer);
}

void MeetEachOther(House& house, const std::shared_ptr<Account>& one, const std::shared_ptr<Account>& other,
                   int mode) {
  const CCPlayer first = one->player, second = other->player;  // as they came to the table
  const bool breaks = house.Random(2);
  StartMatch(house, *one, mode, second, breaks, other);
  StartMatch(house, *other, mode, first, !breaks, one);
}

void Matches(House& house) {
  house.Answer<CCRoomMgrStateRequest, CCRoomMgrStateResponse>(47, 347, [](auto&, auto&, auto& answer) {
    for (const auto& mode : VsModeData::Datas()) {
      auto& state = *answer.add_room_mgr_states();
      state.set_id(mode.m_Id);
      state.set_player_num(37 * (mode.m_Id % 10 + 1));
    }
  });

  // ---- finding an opponent
  const auto search = std::make_shared<Search>();
  house.Take<CCMatchRequest>(2, [&house, search](auto& account, auto& request) {
    Find(house, *search, account, request.contest_type());
  });
  house.Take<CCMatchQuitRequest>(11, [search](auto& account, auto&) { search->Forget(account); });

  // ---- the rounds
  house.Take<CCRoundPrepareRequest>(86, [&house](auto& account, auto&) {
    const auto opponent = account.template state<Seat>().opponent.lock();
    account.template state<Seat>().isReady = true;
    if (opponent && !opponent->template state<Seat>().isReady) return;
    BeginRound(house, account);
    if (opponent) BeginRound(house, *opponent);
  });
  house.Answer<CCNewShootRequest, CCNewShootResponse>(84, 384, [](auto& account, auto& request, auto&) {
    *TableOf(account).mutable_shoot_status() = request.shoot_status();
    if (!request.is_ai()) account.UseCue(request.shoot_status().cue_id());
    CCPvpNewShootResponse seen;
    *seen.mutable_request() = request;
    if (const auto opponent = account.template state<Seat>().opponent.lock()) opponent->Send(2384, seen);
  });
  house.Take<CCRoundResultRequest>(87, [&house](auto& account, auto& request) {
    const auto opponent = account.template state<Seat>().opponent.lock();
    account.template state<Seat>().result = request.rrs();
    if (opponent && !opponent->template state<Seat>().result) return;
    SettleRound(house, account);
    if (opponent) SettleRound(house, *opponent);
  });

  // ---- what the opponent sees and hears
  house.Take<CCPVPRequest>(3, [](auto& account, auto& request) {
    CCPVPResponse seen;
    seen.mutable_status()->set_status(Var::STATUS_OK);
    seen.set_type(request.type());
    *seen.mutable_data() = request.data();
    if (const auto opponent = account.template state<Seat>().opponent.lock()) opponent->Send(103, seen);
  });
  house.Take<CCChatRequest>(18, [](auto& account, auto& request) {
    CCChatResponse heard;
    heard.set_id(request.id());
    heard.set_pack_id(request.pack_id());
    if (const auto opponent = account.template state<Seat>().opponent.lock()) opponent->Send(118, heard);
  });

  // ---- going, and coming back
  house.Take<CCLeaveRoomRequest>(4, [&house](auto& account, auto&) { Forfeit(house, account); });
  house.on<Gone>([&house](Gone& gone) {
    auto& seat = gone.account.state<Seat>();
    if (!seat.IsTaken() || seat.opponent.expired()) return;  // the computer waits for ever
    TellOffline(gone.account, house.Now() + kOfflineTime);
    house.clock.After(kOfflineTime / 1000.0, [&house, account = gone.account.shared_from_this()] {
      if (!account->IsHere()) Forfeit(house, *account);
    });
  });
  house.on<LoggedIn>([](LoggedIn& login) {
    TellOffline(login.account, -1);
    *login.answer.mutable_other()->mutable_cur_play_game_state() = login.account.state<Seat>().match;
  });

  // ---- once more
  house.Take<CCReMatchRequest>(7, [&house](auto& account, auto&) {
    auto& seat = account.template state<Seat>();
    const CCPlayer computer = seat.match.pvp_state().oppo();
    const auto opponent = seat.opponent.lock();
    if (!opponent) return StartMatch(house, account, seat.match.room_type(), computer, house.Random(2));
    CCReMatchResponse wish;
    wish.mutable_status()->set_status(Var::STATUS_OK);
    wish.set_oppo_id(account.Id());
    opponent->Send(107, wish);
  });
  house.Take<CCAcceptRequest>(8, [&house](auto& account, auto& request) {
    const auto& seat = account.template state<Seat>();
    const auto opponent = seat.opponent.lock();
    if (!opponent) return;
    if (request.is_accept())
      return MeetEachOther(house, opponent, account.shared_from_this(), seat.match.room_type());
    CCXResponse refusal;
    refusal.mutable_status()->set_status(Var::STATUS_OK);
    opponent->Send(108, refusal);
  });
}
