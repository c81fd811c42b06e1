#include "server/core/Room.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "data/match/IsValid.h"
#include "data/match/PoolData.h"
#include "data/match/Verify.h"
#include "data/tables/items/CueData.h"
#include "data/tables/offers/VipBonusData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/VsModeData.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "server/core/Fees.h"

namespace {

constexpr int kTableDiffers = 22;             // 384, 389: the game must use the table in this answer
constexpr int64_t kTransmissionTime = 5000;   // ms, added to each duration that is sent
constexpr int64_t kResultTimeout = 12000;     // ms after the turn's end; then the server decides by itself
constexpr int64_t kShotTimeout = 60000;       // ms after the shot; then the server decides by itself
constexpr int64_t kReconnectTimeout = 40000;  // ms that a match waits for a disconnected player
constexpr int64_t kReconnectTimeoutAlone = 10 * ServerClock::kMinute;
constexpr int kMaxWrongResults = 2;

/// What one player does and the opponent sees; see proto/opponent.proto.
enum Movement {
  kTurnsCueAtOnce = 10,
  kTakesBall = 21,
  kMovesBall = 22,
  kDropsBall = 23,
  kChangesView = 29,
  kTakesCue = 30,
  kCallsPocket = 32,
  kPushesOut = 33,
  kHandsBack = 34
};

/// The player's table.
struct CurrentRoom {
  std::shared_ptr<Room> room;
};

int OtherCamp(int camp) { return camp == 2 ? 3 : camp == 3 ? 2 : camp; }

/// Converts a result from the view of one seat to that of the other.
CCRoundResultStatus Mirrored(CCRoundResultStatus result) {
  result.set_turn(3 - result.turn());
  result.set_camp(OtherCamp(result.camp()));
  if (result.win() >= 0) result.set_win(1 - result.win());
  return result;
}

using Balls = google::protobuf::RepeatedPtrField<CCBall>;

/// Whether all balls on the table are at exactly the same positions. The ball `exceptBall` may be anywhere.
bool HaveSamePositions(const Balls& one, const Balls& other, int exceptBall = -1) {
  return std::equal(one.begin(), one.end(), other.begin(), other.end(),
                    [exceptBall](const CCBall& a, const CCBall& b) {
                      if (a.ball_id() != b.ball_id() || a.is_available() != b.is_available()) return false;
                      return !a.is_available() || a.ball_id() == exceptBall ||
                             (a.pos_x() == b.pos_x() && a.pos_y() == b.pos_y());
                    });
}

/// Describes how the match continues after a result, to compare and print results.
std::string DescribeOutcome(const CCRoundResultStatus& result) {
  return fmt::format("turn {}, camp {}, win {}, ball in hand {}, push-out {}, combo {}", result.turn(),
                     result.camp(), result.win(), result.free_ball_state(), result.pushout_state(),
                     result.pot_status().comb());
}

Balls RackBalls(bool nineBall, uint64_t seed) {
  std::array<pool::PoolBall, 16> balls;
  const std::span used(balls.data(), nineBall ? 10 : 16);
  for (size_t i = 0; i < used.size(); ++i) used[i].id = int(i);
  pool::EightBallVsRule eightBall;
  eightBall.random = pool::PoolRandom(seed);
  nineBall ? pool::NineBallVsRule().resetBalls(used) : eightBall.resetBalls(used);
  Balls places = ProtoHelper::CreateCCBalls(used);
  for (auto& place : places) {
    place.set_is_visible(true);
    place.set_is_available(true);
  }
  return places;
}

bool HasNeverWon(const CCPlayer& player) {
  return player.statis_data().win_8() + player.statis_data().win_9() == 0;
}

int CueOf(const CCPlayer& player) { return player.asset_data().cue_id(); }

}  // namespace

// ---- opening a table

Room::Stakes Room::StakesOf(const VsModeData& mode, const CCPlayer& one, const CCPlayer& other) {
  if (!mode.IsAllIn()) return {mode.m_EntryFee, mode.m_Reward};
  const int64_t smallerBalance = std::min(one.coin(), other.coin());
  return {smallerBalance, 2 * smallerBalance};
}

bool Room::CanPay(const Account& account, const VsModeData& mode) {
  return account.player.coin() >= std::max(mode.m_EntryFee, 1);
}

std::shared_ptr<Room> Room::Of(Account& account) { return account.state<CurrentRoom>().room; }

bool Room::IsPlaying(Account& account) {
  const auto room = Of(account);
  return room && !room->IsOver();
}

int Room::SeatOf(const Account& account) const {
  return players_[1].account.lock().get() == &account ? 1 : 0;
}

std::shared_ptr<Account> Room::Opponent(const Account& account) const {
  return players_[size_t(1 - SeatOf(account))].account.lock();
}

const CCPlayer& Room::OpponentRecord(const Account& account) const {
  return players_[size_t(1 - SeatOf(account))].record;
}

std::shared_ptr<Room> Room::Open(TestServer& server, Participant one, Participant other, int mode,
                                 std::optional<Stakes> stakes) {
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->AssignSeats({std::move(one), std::move(other)});
  const auto& players = room->players_;
  room->stakes_ =
      stakes ? *stakes : StakesOf(*VsModeData::GetVsModeDataById(mode), players[0].record, players[1].record);
  const bool isNew[] = {HasNeverWon(players[0].record), HasNeverWon(players[1].record)};
  room->StartMatch(isNew[0] != isNew[1] ? int(isNew[1]) : server.Random(2));
  return room;
}

void Room::WinWithoutMatch(TestServer& server, std::shared_ptr<Account> winner, CCPlayer other, int mode,
                           Stakes stakes) {
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->stakes_ = stakes;
  room->AssignSeats({std::move(winner), std::move(other)});
  room->winner_ = 0;
  room->PayAndSendResult(0, kLeftTournament);
}

void Room::AssignSeats(std::array<Participant, 2> participants) {
  for (size_t seat = 0; seat < 2; ++seat) {
    auto& player = players_[seat];
    const auto& account = participants[seat].account;
    player.account = account;
    player.isComputer = !account;
    player.record = account ? account->player : participants[seat].record;
    if (!account) continue;
    if (const auto old = Of(*account)) {
      account->state<PaidFees>().hasArrived = false;
      old->GiveUp(*account, kQuit);
      old->LeaveTable(*account);
    }
    account->state<CurrentRoom>().room = shared_from_this();
  }
}

void Room::StartMatch(int breakingSeat) {
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  winner_ = -1;
  hasBegun_ = false;
  rack_ = balls_ = RackBalls(mode.IsNineBall(), server_.randomNumbers());
  turn_ = breakingSeat;
  view_ = 0;
  camp_ = ballInHandState_ = pushOutState_ = combo_ = 0;
  shot_.Clear();
  shot_.set_target_pocket_id(-1);
  roundEndTime_ = -1;
  ++roundNumber_;
  for (auto& player : players_) {
    const auto account = player.account.lock();
    player.isReady = false;
    player.result.reset();
    player.wrongResults = 0;
    const bool requestedRematch = std::exchange(player.wantsRematch, false);
    player.counts = {.cue = CueOf(player.record)};
    if (!account) continue;
    account->Pay(Var::ITEM_TYPE_COIN, stakes_.fee);
    auto& fees = account->state<PaidFees>();
    fees.taken += stakes_.fee;
    fees.hasArrived = requestedRematch;
    server_.Raise(MatchBegun{*account, stakes_.fee});
  }
  for (const int seat : {0, 1}) {
    const auto account = players_[size_t(seat)].account.lock();
    if (!account) continue;
    CCNewMatchResponse found;
    found.set_result(Var::RESULT_OK);
    found.set_room_type(mode_);
    *found.mutable_opponent_info() = players_[size_t(1 - seat)].record;
    *found.mutable_self_info() = account->player;
    *found.mutable_sync_data() = StateFor(seat);
    found.mutable_sync_data()->set_round_end_time(int64_t(Var::STANDARD_ROUNDTIME) * 1000 +
                                                  kTransmissionTime);  // a duration
    Send(seat, found);
  }
}

// ---- a round

void Room::HandlePrepared(Account& account) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  players_[size_t(seat)].isReady = true;
  account.state<PaidFees>().hasArrived = true;
  if (roundEndTime_ >= 0) {  // the round is running, but the player has missed its start
    CCRoundPrepareResponse running;
    running.set_result(Var::RESULT_OK);
    running.set_turn(turn_ == seat ? 1 : 2);
    running.set_round_end_time(roundEndTime_);
    return Send(seat, running);
  }
  if (std::all_of(players_.begin(), players_.end(), [](auto& one) { return one.isReady || one.isComputer; }))
    BeginRound();
}

int Room::Player::Cue() const {
  const auto player = account.lock();
  return CueOf(player ? player->player : record);
}

/// The time for a turn: ms. A better cue gives more time.
int64_t Room::TurnTimeMs() const {
  int time = int(Var::STANDARD_ROUNDTIME);
  const auto& player = players_[size_t(turn_)];
  const auto account = player.account.lock();
  const auto* owned = account ? account->Cue(player.Cue()) : nullptr;
  if (const auto* cue = CueData::GetCueDataById(player.Cue()))
    if (const auto property = cue->GetProperty(owned ? owned->lv() : 0)) time += property->Time;
  return int64_t(time) * 1000;
}

void Room::BeginRound() {
  hasBegun_ = true;
  roundEndTime_ = server_.Now() + TurnTimeMs();
  isShotHandedBack_ = false;
  for (const int seat : {0, 1}) {
    CCRoundPrepareResponse begin;
    begin.set_result(Var::RESULT_OK);
    begin.set_turn(turn_ == seat ? 1 : 2);
    begin.set_round_end_time(roundEndTime_);
    Send(seat, begin);
  }
  // If there is no shot, and a player's result is missing, the turn ends anyway
  server_.clock.At(roundEndTime_ + kResultTimeout, [room = weak_from_this(), round = roundNumber_] {
    const auto self = room.lock();
    if (self && self->roundNumber_ == round && !self->IsOver() && !self->shot_.has_shooted())
      self->EndRound(self->ResultWithoutShot());
  });
}

void Room::HandleShot(Account& account, const CCNewShootRequest& request, CCNewShootResponse& answer) {
  const int seat = SeatOf(account);
  const auto& opponent = players_[size_t(1 - seat)];
  const int shooter = request.is_ai() && opponent.isComputer ? 1 - seat : seat;
  const bool inTime = !players_[0].result && !players_[1].result;
  const bool valid = roundEndTime_ >= 0 && !IsOver() && shooter == turn_ && !shot_.has_shooted() && inTime &&
                     IsValid(request.shoot_status()) &&
                     HaveSamePositions(request.shoot_status().balls(), balls_, HasBallInHand() ? 0 : -1);
  if (!valid) {
    answer.set_result(kTableDiffers);
    *answer.mutable_sync_data() = StateFor(seat);
    return;
  }
  shot_ = request.shoot_status();
  shot_.set_has_shooted(true);
  isShotHandedBack_ = false;  // the player lost the connection after handing back the shot, and plays it now
  if (shooter == seat) {
    players_[size_t(seat)].counts.cue = shot_.cue_id();
    account.UseCue(shot_.cue_id());
  }
  CCPvpNewShootResponse seen;
  *seen.mutable_request() = request;
  Send(1 - seat, seen);
  server_.clock.At(server_.Now() + kShotTimeout, [room = weak_from_this(), round = roundNumber_] {
    const auto self = room.lock();
    if (self && self->roundNumber_ == round && !self->IsOver()) self->EndRound(self->SimulateShot());
  });
}

void Room::HandleResult(Account& account, const CCRoundResultStatus& result) {
  const int seat = SeatOf(account);
  if (roundEndTime_ < 0 || IsOver()) {  // the result is final, but the player has missed it
    CCRoundResultResponse finalResult;
    finalResult.set_result(Var::RESULT_OK);
    finalResult.set_rrr_state(1);
    *finalResult.mutable_sync_data() = StateFor(seat);
    return Send(seat, finalResult);
  }
  players_[size_t(seat)].result = result;
  DecideRound();
}

/// Decides the round when all players have reported their results. Against a computer there is only one
/// result. So the server always simulates the shot itself then, and doesn't accept that the time is over
/// before it really is.
void Room::DecideRound() {
  if (isShotHandedBack_ && players_[size_t(turn_)].result)
    return EndRound(ResultWithoutShot());  // the opponent only watches
  for (const auto& player : players_)
    if (!player.result && !player.isComputer) return;
  const bool againstComputer = players_[0].isComputer || players_[1].isComputer;
  const bool isEarly =
      !shot_.has_shooted() && !isShotHandedBack_ && server_.Now() < roundEndTime_ - kTransmissionTime;
  if (againstComputer && isEarly) return;  // the timer of the round decides
  if (!againstComputer && ResultsAgree()) return EndRound(*players_[0].result);

  const auto simulated = shot_.has_shooted() ? SimulateShot() : ResultWithoutShot();
  CCRoundResultResponse rejection;
  rejection.set_result(Var::RESULT_OK);
  rejection.set_rrr_state(0);
  for (const int seat : {0, 1}) {
    auto& player = players_[size_t(seat)];
    if (!player.result) continue;
    const auto reported = seat == 0 ? *player.result : Mirrored(*player.result);
    const bool hasSameBalls = !shot_.has_shooted() || HaveSamePositions(reported.balls(), simulated.balls());
    if (hasSameBalls && DescribeOutcome(reported) == DescribeOutcome(simulated)) continue;
    // tests/play/online/duels/compare looks for this line
    std::fprintf(stderr, "%s reports %s; it is %s\n", player.record.name().c_str(),
                 DescribeOutcome(reported).c_str(), DescribeOutcome(simulated).c_str());
    Send(seat, rejection);
    if (++player.wrongResults > kMaxWrongResults) return End(1 - seat, kCheated);
  }
  EndRound(simulated);
}

bool Room::ResultsAgree() const {
  const auto &one = *players_[0].result, other = Mirrored(*players_[1].result);
  return DescribeOutcome(one) == DescribeOutcome(other) &&
         (!shot_.has_shooted() || HaveSamePositions(one.balls(), other.balls()));
}

CCRoundResultStatus Room::SimulateShot() const {
  CCVerifyRequestStatus request;
  *request.mutable_shoot_status() = shot_;
  request.set_camp(camp_);
  request.set_turn(turn_ + 1);
  request.set_comb(combo_);
  request.set_rule(VsModeData::GetVsModeDataById(mode_)->m_Rule);
  request.set_pushout_state(pushOutState_);
  request.set_contest_type(Verify::ContestType(mode_));
  request.set_is_first_shoot(players_[0].counts.shots + players_[1].counts.shots == 0);
  const auto answer = Verify::HandleRequest(request, rack_);
  return answer.has_rrs() ? answer.rrs() : ResultWithoutShot();
}

/// The result of a round without a shot: the time is over, or the player has handed back the shot. The
/// opponent's turn is next.
CCRoundResultStatus Room::ResultWithoutShot() const {
  CCRoundResultStatus result;
  *result.mutable_balls() = balls_;
  result.set_fouled(!isShotHandedBack_);
  result.set_camp(camp_);
  result.set_turn(2 - turn_);
  result.set_free_ball_state(isShotHandedBack_ ? -1 : camp_ == 0 ? 0 : 1);
  result.set_win(-1);
  result.set_pushout_state(isShotHandedBack_ ? 4 : pushOutState_ == 2 ? 3 : pushOutState_ == 0 ? 0 : 4);
  return result;
}

void Room::EndRound(CCRoundResultStatus result) {
  auto& shooter = players_[size_t(turn_)];
  const auto& pot = result.pot_status();
  if (shot_.has_shooted()) {
    balls_ = result.balls();
    auto& counts = shooter.counts;
    ++counts.shots;
    counts.pottedBalls += pot.pot();
    counts.combo = std::max(counts.combo, pot.comb());
    counts.banks += pot.has_bank_shooted();
    counts.combinations += pot.has_combintion_shooted();
    if (const auto account = shooter.account.lock())
      server_.Raise(
          Shot{*account, mode_, pot.pot(), pot.comb(), pot.has_bank_shooted(), pot.has_combintion_shooted()});
  } else if (HasBallInHand() && shooter.result && HaveSamePositions(shooter.result->balls(), balls_, 0)) {
    balls_ = shooter.result->balls();  // only the shooter's game knows where the ball in hand is
  }
  turn_ = result.turn() - 1;
  camp_ = result.camp();
  ballInHandState_ = result.free_ball_state();
  pushOutState_ = result.pushout_state();
  combo_ = pot.comb();
  shot_.set_has_shooted(false);
  shot_.set_target_pocket_id(-1);
  roundEndTime_ = -1;
  ++roundNumber_;
  for (auto& player : players_) {
    player.isReady = false;
    player.result.reset();
  }
  if (result.win() >= 0) return End(result.win(), kPlayedOut);
  for (const int seat : {0, 1}) {
    CCRoundResultResponse finalResult;
    finalResult.set_result(Var::RESULT_OK);
    finalResult.set_rrr_state(1);
    *finalResult.mutable_sync_data() = StateFor(seat);
    Send(seat, finalResult);
  }
}

/// Sends a player's movement to the opponent, and stores what it changes on the table.
void Room::HandleMovement(Account& account, const CCPVPRequest& movement) {
  const int seat = SeatOf(account), type = movement.type();
  const auto& data = movement.data();
  const bool mayMove = seat == turn_ || players_[size_t(turn_)].isComputer;
  if (!mayMove && type != kTurnsCueAtOnce && type != kTakesCue) return;
  switch (type) {
    case kTakesBall:
    case kMovesBall:
    case kDropsBall:
      if (HasBallInHand()) break;
      {
        CCFreeballMoveResponse correction;
        correction.set_result(kTableDiffers);
        *correction.mutable_balls() = balls_;
        return Send(seat, correction);
      }
    case kChangesView:
      view_ = data.view_state();
      break;
    case kCallsPocket:
      shot_.set_target_pocket_id(data.targetpocketid());
      break;
    case kPushesOut:
      if (pushOutState_ == 1) pushOutState_ = 2;
      break;
    case kHandsBack:
      if (pushOutState_ == 3) isShotHandedBack_ = true;
      break;
  }
  if (roundEndTime_ < 0) return;
  CCPVPResponse seen;
  seen.mutable_status()->set_status(Var::STATUS_OK);
  seen.set_type(type);
  *seen.mutable_data() = data;
  Send(1 - seat, seen);
}

// ---- the end

void Room::GiveUp(Account& account, Reason reason) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  CCLeaveRoomResponse gone;
  gone.mutable_status()->set_status(Var::STATUS_OK);
  Send(1 - seat, gone);
  End(1 - seat, reason);
}

void Room::End(int winner, Reason reason) {
  if (IsOver()) return;
  winner_ = winner;
  ++players_[size_t(winner)].score;
  roundEndTime_ = -1;
  for (const int seat : {0, 1}) {
    if (reason == kPlayedOut) {
      CCRoundResultResponse last;
      last.set_result(Var::RESULT_OK);
      last.set_rrr_state(1);
      *last.mutable_sync_data() = StateFor(seat);
      Send(seat, last);
    }
    PayAndSendResult(seat, reason);
  }
}

void Room::Cancel(const std::string& title, const std::string& text) {
  if (IsOver()) return;
  winner_ = kNoWinner;
  roundEndTime_ = -1;
  for (const int seat : {0, 1}) {
    const auto account = players_[size_t(seat)].account.lock();
    if (!account) continue;
    account->Give(Var::ITEM_TYPE_COIN, 0, stakes_.fee);
    account->state<PaidFees>().returned += stakes_.fee;
    server_.Raise(MatchCancelled{*account, stakes_.fee});
    CCEnforceGameOverResponse end;
    end.set_result(Var::RESULT_OK);
    *end.mutable_player() = account->player;
    end.set_entry_fee(stakes_.fee);
    end.set_title(title);
    end.set_des(text);
    account->Send(end);
  }
}

void Room::PayAndSendResult(int seat, Reason reason) {
  const auto &self = players_[size_t(seat)], &other = players_[size_t(1 - seat)];
  const auto account = self.account.lock();
  if (!account) return;
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  const bool won = seat == winner_;
  const auto opponent = other.account.lock();
  auto& fees = account->state<PaidFees>();
  // These players could have played, even if the message about their arrival at the table was lost. A player
  // who never saw the table, or had to leave it for another one, could not.
  const bool couldPlay = reason == kPlayedOut || reason == kDisconnected || reason == kGaveUp;
  if (won || fees.hasArrived || couldPlay) fees.played += stakes_.fee;
  CCWinResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_is_win(won);
  answer.set_game_over_reason(won ? reason : kPlayedOut);

  MatchOver over{.account = *account,
                 .opponent = opponent.get(),
                 .mode = mode_,
                 .won = won,
                 .fee = stakes_.fee,
                 .prize = won ? stakes_.prize : 0,
                 .score = self.score,
                 .opponentScore = other.score,
                 .counts = self.counts,
                 .opponentCounts = other.counts,
                 .answer = answer};

  auto& player = account->player;
  const auto* cue = CueData::GetCueDataById(self.counts.cue);
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;
  const auto& vip = player.vip_data();
  const float vipFactor = VipBonusData::GetVipFactor(Var::VIP_BONUS_ID_EXP_EARN, vip.lv(), vip.exp());
  const int percent = int(std::lround(vipFactor * 100)) - 100 + (cue ? cue->m_ExpAdd : 0);
  const int extraExp = exp * percent / 100;
  const int returnedFee = cue && !won ? int(stakes_.fee * cue->m_CoinBack / 100) : 0;
  const int level = player.lv();
  player.set_coin(player.coin() + over.prize + returnedFee);
  player.set_exp(player.exp() + exp + extraExp);
  player.set_lv(ExpData::GetLvByExp(player.exp()).lv);
  answer.set_reward_coin(int(over.prize));
  answer.set_reward_exp(exp);
  answer.set_exp_add(extraExp);
  answer.set_back_coin(returnedFee);
  over.levels = player.lv() - level;
  answer.set_is_lv_up(over.levels > 0);
  server_.Raise(over);
  *answer.mutable_player() = player;
  account->Send(answer);
}

void Room::RequestRematch(Account& account) {
  const int seat = SeatOf(account);
  auto &self = players_[size_t(seat)], &other = players_[size_t(1 - seat)];
  const auto opponent = other.account.lock();
  if (!IsOver() || winner_ == kNoWinner || other.isComputer)
    return;  // a computer never plays a rematch, and the game knows that
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  if (!opponent || !opponent->IsOnline() || Of(*opponent).get() != this || !CanPay(account, mode))
    return LeaveTable(account);
  self.wantsRematch = true;
  if (!other.wantsRematch) {
    CCReMatchResponse request;
    request.mutable_status()->set_status(Var::STATUS_OK);
    request.set_oppo_id(account.Id());
    return opponent->Send(request);
  }
  for (auto& player : players_) player.record = player.account.lock()->player;
  stakes_ = StakesOf(mode, self.record, other.record);
  StartMatch(1 - winner_);  // the loser breaks
}

void Room::LeaveTable(Account& account) {
  if (!IsOver()) return;
  const int seat = SeatOf(account);
  CCXResponse refusal;
  refusal.mutable_status()->set_status(Var::STATUS_OK);
  const auto opponent = players_[size_t(1 - seat)].account.lock();
  const bool waits = opponent && Of(*opponent).get() == this;
  if (waits) opponent->Send(108, refusal);
  if (players_[size_t(seat)].wantsRematch || !waits) account.Send(108, refusal);
  if (Of(account).get() == this) account.state<CurrentRoom>().room.reset();
}

// ---- lost connections

void Room::HandleDisconnect(Account& account) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  auto& player = players_[size_t(seat)];
  const bool againstComputer = players_[size_t(1 - seat)].isComputer;
  const int64_t until = player.reconnectDeadline =
      server_.Now() + (againstComputer ? kReconnectTimeoutAlone : kReconnectTimeout);
  ++player.disconnectCount;
  CCWaitOppoResponse wait;
  wait.set_result(Var::RESULT_OK);
  wait.set_offline_end_time(until);
  Send(1 - seat, wait);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(2);
  state.set_oppo_offline_time(float(kReconnectTimeout));
  Send(1 - seat, state);
  server_.clock.At(until, [room = weak_from_this(), seat, until] {
    const auto self = room.lock();
    const auto account = self ? self->players_[size_t(seat)].account.lock() : nullptr;
    if (account && self->players_[size_t(seat)].reconnectDeadline == until)
      self->GiveUp(*account, kDisconnected);
  });
}

void Room::HandleReconnect(Account& account) {
  const int seat = SeatOf(account);
  if (std::exchange(players_[size_t(seat)].reconnectDeadline, -1) < 0 || IsOver()) return;
  CCWaitOppoResponse reconnected;
  reconnected.set_result(Var::RESULT_OK);
  reconnected.set_offline_end_time(-1);
  Send(1 - seat, reconnected);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(1);
  state.set_oppo_offline_time(0);
  Send(1 - seat, state);
}

// ---- the state of the match, for each player

CCRoomPlayerStatus Room::StatusOf(int seat, bool withResult) const {
  const auto& player = players_[size_t(seat)];
  CCRoomPlayerStatus status;
  status.set_uid(player.record.id());
  if (withResult) {
    if (player.result) *status.mutable_rrs() = *player.result;
    status.mutable_rrs()->set_confirm_state(!shot_.has_shooted() ? 0 : player.result ? 2 : 1);
  }
  status.set_offline_end_time(player.reconnectDeadline);
  status.set_offline_cnt(player.disconnectCount);
  status.set_reulst_inconformity_cnt(player.wrongResults);
  status.set_score(player.score);
  status.set_cue_id(player.Cue());
  status.set_round_prepare_state(player.isReady);
  auto& counts = *status.mutable_once_game_statis();
  counts.set_pot(player.counts.pottedBalls);
  counts.set_comb_cnt(player.counts.combo);
  counts.set_bank_shoot_cnt(player.counts.banks);
  counts.set_combintion_shoot_cnt(player.counts.combinations);
  counts.set_shoot_cnt(player.counts.shots);
  return status;
}

CCSyncData Room::StateFor(int seat) const {
  CCSyncData table;
  table.set_playing(!IsOver());
  table.set_game_state(!IsOver() ? 1 : winner_ == kNoWinner ? 0 : winner_ == seat ? 2 : 3);
  table.set_turn(turn_ == seat ? 1 : 2);
  table.set_camp(seat == 0 ? camp_ : OtherCamp(camp_));
  *table.mutable_ball_pos() = balls_;
  table.set_is_ai(players_[size_t(1 - seat)].isComputer);
  table.set_view_state(view_);
  table.set_entry_fee(stakes_.fee);
  table.set_free_ball_state(ballInHandState_);
  table.set_pushout_state(pushOutState_);
  table.set_comb(combo_);
  *table.mutable_shoot_status() = shot_;
  *table.mutable_self_player_status() = StatusOf(seat, true);
  *table.mutable_oppo_player_status() = StatusOf(1 - seat, false);
  table.set_round_end_time(roundEndTime_);
  if (roundEndTime_ >= 0)
    table.set_roundlefttime(float(std::max(int64_t(0), roundEndTime_ - server_.Now()) + kTransmissionTime));
  return table;
}
