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

using pool::PoolRule;

namespace {

// Values of message fields; see proto/match.proto
constexpr int kTableDiffers = 22;  // `result`: the game must use the table in this answer
constexpr int kResultOpen = 0;   // `rrr_state`: not final, because the server has rejected this game's result
constexpr int kResultFinal = 1;  // `rrr_state`: the round's result is final
constexpr int kNoShot = 0, kResultMissing = 1, kResultStored = 2;            // `confirm_state`
constexpr int kNoBallInHand = -1, kBehindHeadString = 0, kOnWholeTable = 1;  // `free_ball_state`
constexpr int kConnected = 1, kReconnecting = 2;                             // `oppo_net_state`
constexpr int kNoPocket = -1;                                                // `target_pocket_id`
constexpr int kNoBall = -1, kCueBall = 0;                                    // `ball_id`

constexpr int64_t kTransmissionTime = 5000;   // ms, added to the time left in a turn when it is sent
constexpr int64_t kResultTimeout = 12000;     // ms after the turn's end; then the server decides by itself
constexpr int64_t kShotTimeout = 60000;       // ms after the shot; then the server decides by itself
constexpr int64_t kReconnectTimeout = 40000;  // ms that an opponent waits for a disconnected player
constexpr int64_t kReconnectTimeoutAgainstComputer = 10 * ServerClock::kMinute;
constexpr int kMaxWrongResults = 2;  // a player who reports more of them loses the match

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

/// Converts a value of `PoolRule::CAMP_STATE_...` from the view of one seat to that of the other.
int MirroredCamp(int camp) {
  if (camp == PoolRule::CAMP_STATE_SOLIDE_COLOR) return PoolRule::CAMP_STATE_STRIP_COLOR;
  if (camp == PoolRule::CAMP_STATE_STRIP_COLOR) return PoolRule::CAMP_STATE_SOLIDE_COLOR;
  return camp;
}

/// Returns the field `turn` of a message: 1 if the receiver of the message shoots, 2 if the opponent does.
int TurnField(int receiverSeat, int shooterSeat) { return shooterSeat == receiverSeat ? 1 : 2; }

/// Converts a result from the view of one seat to that of the other.
CCRoundResultStatus Mirrored(CCRoundResultStatus result) {
  result.set_turn(3 - result.turn());  // swaps 1 and 2
  result.set_camp(MirroredCamp(result.camp()));
  if (result.win() >= 0) result.set_win(1 - result.win());
  return result;
}

using Balls = google::protobuf::RepeatedPtrField<CCBall>;

/// Whether all balls on the table are at exactly the same positions. The ball `exceptBall` may be anywhere.
bool HaveSamePositions(const Balls& first, const Balls& second, int exceptBall = kNoBall) {
  return std::equal(first.begin(), first.end(), second.begin(), second.end(),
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

/// Returns all balls at their positions before the break.
Balls RackBalls(bool isNineBall, uint64_t seed) {
  std::array<pool::PoolBall, 16> balls;
  const std::span used(balls.data(), isNineBall ? 10 : 16);  // with the cue ball
  for (size_t i = 0; i < used.size(); ++i) used[i].id = int(i);
  pool::EightBallVsRule eightBall;
  eightBall.random = pool::PoolRandom(seed);
  isNineBall ? pool::NineBallVsRule().resetBalls(used) : eightBall.resetBalls(used);
  Balls rack = ProtoHelper::CreateCCBalls(used);
  for (auto& ball : rack) {
    ball.set_is_visible(true);
    ball.set_is_available(true);
  }
  return rack;
}

int CueOf(const CCPlayer& player) { return player.asset_data().cue_id(); }

}  // namespace

// ---- opening a table

Room::Stakes Room::StakesOf(const VsModeData& mode, const CCPlayer& first, const CCPlayer& second) {
  if (!mode.IsAllIn()) return {mode.m_EntryFee, mode.m_Reward};
  const int64_t smallerBalance = std::min(first.coin(), second.coin());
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

bool Room::HasBallInHand() const {
  return ballInHandState_ != kNoBallInHand || camp_ == PoolRule::CAMP_STATE_BREAKOFF;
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

std::shared_ptr<Room> Room::Open(TestServer& server, Participant first, Participant second, int mode,
                                 std::optional<Stakes> stakes) {
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->AssignSeats({std::move(first), std::move(second)});
  const auto& players = room->players_;
  room->stakes_ =
      stakes ? *stakes : StakesOf(*VsModeData::GetVsModeDataById(mode), players[0].record, players[1].record);
  const bool isNew[] = {IsNewcomer(players[0].record), IsNewcomer(players[1].record)};
  const int newPlayersSeat = isNew[0] ? 0 : 1;
  room->StartMatch(isNew[0] != isNew[1] ? newPlayersSeat : server.Random(2));
  return room;
}

void Room::WinWithoutMatch(TestServer& server, std::shared_ptr<Account> winner, CCPlayer opponent, int mode,
                           Stakes stakes) {
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->stakes_ = stakes;
  room->AssignSeats({std::move(winner), std::move(opponent)});
  room->winner_ = 0;
  room->PayAndSendResult(/*seat=*/0, kLeftTournament);
}

void Room::AssignSeats(std::array<Participant, 2> participants) {
  for (size_t seat = 0; seat < 2; ++seat) {
    auto& player = players_[seat];
    const auto& account = participants[seat].account;
    player.account = account;
    player.isComputer = !account;
    player.record = account ? account->player : participants[seat].record;
    if (!account) continue;
    if (const auto oldRoom = Of(*account)) {
      // A game must not begin a match while another is running. If it does, the player counts as not arrived
      // at the old table. Then `PayAndSendResult` doesn't add the old fee to `played`, and the command "fees"
      // reports the fault.
      account->state<PaidFees>().hasArrived = false;
      oldRoom->GiveUp(*account, kQuit);
      oldRoom->LeaveTable(*account);
    }
    account->state<CurrentRoom>().room = shared_from_this();
  }
}

void Room::StartMatch(int breakingSeat) {
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  winner_ = -1;
  hasBegun_ = false;
  rack_ = balls_ = RackBalls(mode.IsNineBall(), server_.randomNumbers());
  shooterSeat_ = breakingSeat;
  view_ = Var::VIEW_STATE_2D;
  camp_ = PoolRule::CAMP_STATE_BREAKOFF;
  ballInHandState_ = kBehindHeadString;
  pushOutState_ = PoolRule::PUSH_OUT_NONE;
  combo_ = 0;
  shot_.Clear();
  shot_.set_target_pocket_id(kNoPocket);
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
    fees.hasArrived = requestedRematch;  // a player who requested a rematch is at the table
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
    // This message contains the duration of the turn instead of its end
    found.mutable_sync_data()->set_round_end_time(int64_t(Var::STANDARD_ROUNDTIME) * 1000 +
                                                  kTransmissionTime);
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
    running.set_turn(TurnField(seat, shooterSeat_));
    running.set_round_end_time(roundEndTime_);
    return Send(seat, running);
  }
  if (std::all_of(players_.begin(), players_.end(),
                  [](auto& player) { return player.isReady || player.isComputer; }))
    BeginRound();
}

int Room::Player::Cue() const {
  const auto player = account.lock();
  return CueOf(player ? player->player : record);
}

/// The time for a turn: ms. A better cue gives more time.
int64_t Room::TurnTimeMs() const {
  int time = int(Var::STANDARD_ROUNDTIME);
  const auto& player = players_[size_t(shooterSeat_)];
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
    begin.set_turn(TurnField(seat, shooterSeat_));
    begin.set_round_end_time(roundEndTime_);
    Send(seat, begin);
  }
  // If there is no shot, and a player's result is still missing at this time, the server ends the turn.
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
  const bool hasNoResult = !players_[0].result && !players_[1].result;
  const bool valid =
      roundEndTime_ >= 0 && !IsOver() && shooter == shooterSeat_ && !shot_.has_shooted() && hasNoResult &&
      IsValid(request.shoot_status()) &&
      HaveSamePositions(request.shoot_status().balls(), balls_, HasBallInHand() ? kCueBall : kNoBall);
  if (!valid) {
    answer.set_result(kTableDiffers);
    *answer.mutable_sync_data() = StateFor(seat);
    return;
  }
  shot_ = request.shoot_status();
  shot_.set_has_shooted(true);
  // A player who hands back the shot may lose the connection before the game reports this result. After the
  // reconnection it is still the player's turn, and this shot replaces the hand-back.
  isShotHandedBack_ = false;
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
  if (roundEndTime_ < 0 || IsOver())
    return SendFinalResult(seat);  // the result is final, but the player has missed it
  players_[size_t(seat)].result = result;
  DecideRound();
}

/// Decides the round when all players have reported their results. In a match against a computer, only
/// one game reports a result. So the server always simulates the shot itself, and ignores a report that the
/// time is over while the server's clock still shows time left.
void Room::DecideRound() {
  if (isShotHandedBack_ && players_[size_t(shooterSeat_)].result)
    return EndRound(ResultWithoutShot());  // without waiting for the opponent's result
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
  rejection.set_rrr_state(kResultOpen);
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
  const auto &first = *players_[0].result, second = Mirrored(*players_[1].result);
  return DescribeOutcome(first) == DescribeOutcome(second) &&
         (!shot_.has_shooted() || HaveSamePositions(first.balls(), second.balls()));
}

CCRoundResultStatus Room::SimulateShot() const {
  CCVerifyRequestStatus request;
  *request.mutable_shoot_status() = shot_;
  request.set_camp(camp_);
  request.set_turn(shooterSeat_ + 1);  // seen from seat 0: 1 is seat 0, 2 is seat 1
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
  const int nextShooterSeat = 1 - shooterSeat_;
  result.set_turn(nextShooterSeat + 1);  // seen from seat 0: 1 is seat 0, 2 is seat 1
  result.set_free_ball_state(isShotHandedBack_                        ? kNoBallInHand
                             : camp_ == PoolRule::CAMP_STATE_BREAKOFF ? kBehindHeadString
                                                                      : kOnWholeTable);
  result.set_win(-1);  // the match continues
  // Without a shot, the push-out state advances as after a shot; see AdvancePushOut in NineBallVsRule.cpp.
  result.set_pushout_state(isShotHandedBack_                             ? PoolRule::PUSH_OUT_END
                           : pushOutState_ == PoolRule::PUSH_OUT_RUNNING ? PoolRule::PUSH_OUT_GIVEUP
                           : pushOutState_ == PoolRule::PUSH_OUT_NONE    ? PoolRule::PUSH_OUT_NONE
                                                                         : PoolRule::PUSH_OUT_END);
  return result;
}

void Room::EndRound(CCRoundResultStatus result) {
  auto& shooter = players_[size_t(shooterSeat_)];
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
  } else if (HasBallInHand() && shooter.result &&
             HaveSamePositions(shooter.result->balls(), balls_, kCueBall)) {
    balls_ = shooter.result->balls();  // only the shooter's game knows where the ball in hand is
  }
  shooterSeat_ = result.turn() - 1;  // seen from seat 0: 1 is seat 0, 2 is seat 1
  camp_ = result.camp();
  ballInHandState_ = result.free_ball_state();
  pushOutState_ = result.pushout_state();
  combo_ = pot.comb();
  shot_.set_has_shooted(false);
  shot_.set_target_pocket_id(kNoPocket);
  roundEndTime_ = -1;
  ++roundNumber_;
  for (auto& player : players_) {
    player.isReady = false;
    player.result.reset();
  }
  if (result.win() >= 0) return End(result.win(), kPlayedOut);
  for (const int seat : {0, 1}) SendFinalResult(seat);
}

void Room::SendFinalResult(int seat) const {
  CCRoundResultResponse answer;
  answer.set_result(Var::RESULT_OK);
  answer.set_rrr_state(kResultFinal);
  *answer.mutable_sync_data() = StateFor(seat);
  Send(seat, answer);
}

/// Sends a player's movement to the opponent, and stores what it changes on the table.
void Room::HandleMovement(Account& account, const CCPVPRequest& movement) {
  const int seat = SeatOf(account), type = movement.type();
  const auto& data = movement.data();
  // A player's game also moves the cue of a computer. During the opponent's turn, a player can only select
  // another cue. Exception: when a turn begins, the game of the player who doesn't shoot sends the cue's
  // first angle (kTurnsCueAtOnce).
  const bool mayMove = seat == shooterSeat_ || players_[size_t(shooterSeat_)].isComputer;
  if (!mayMove && type != kTurnsCueAtOnce && type != kTakesCue) return;
  switch (type) {
    case kTakesBall:
    case kMovesBall:
    case kDropsBall:
      if (!HasBallInHand()) {
        CCFreeballMoveResponse correction;
        correction.set_result(kTableDiffers);
        *correction.mutable_balls() = balls_;
        return Send(seat, correction);
      }
      break;
    case kChangesView:
      view_ = data.view_state();
      break;
    case kCallsPocket:
      shot_.set_target_pocket_id(data.targetpocketid());
      break;
    case kPushesOut:
      if (pushOutState_ == PoolRule::PUSH_OUT_START) pushOutState_ = PoolRule::PUSH_OUT_RUNNING;
      break;
    case kHandsBack:
      if (pushOutState_ == PoolRule::PUSH_OUT_GIVEUP) isShotHandedBack_ = true;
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
    if (reason == kPlayedOut) SendFinalResult(seat);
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
  // A match that ended for one of these reasons has taken place, even if the message about the player's
  // arrival at the table was lost. Otherwise, the player may never have seen the table.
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
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;  // without the bonuses below
  const auto& vip = player.vip_data();
  const float vipFactor = VipBonusData::GetPlayerBonusRatio(Var::VIP_BONUS_ID_EXP_EARN, vip.lv(), vip.exp());
  const int extraPercent = int(std::lround(vipFactor * 100)) - 100 + (cue ? cue->m_ExpAdd : 0);
  const int extraExp = exp * extraPercent / 100;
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
  const bool isOpponentAtTable = opponent && Of(*opponent).get() == this;
  if (isOpponentAtTable) opponent->Send(kRematchRefused, refusal);
  // The player's game may wait for the answer to its request for a rematch
  if (players_[size_t(seat)].wantsRematch || !isOpponentAtTable) account.Send(kRematchRefused, refusal);
  if (Of(account).get() == this) account.state<CurrentRoom>().room.reset();
}

// ---- lost connections

void Room::HandleDisconnect(Account& account) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  auto& player = players_[size_t(seat)];
  const bool againstComputer = players_[size_t(1 - seat)].isComputer;
  const int64_t deadline = player.reconnectDeadline =
      server_.Now() + (againstComputer ? kReconnectTimeoutAgainstComputer : kReconnectTimeout);
  ++player.disconnectCount;
  CCWaitOppoResponse wait;
  wait.set_result(Var::RESULT_OK);
  wait.set_offline_end_time(deadline);
  Send(1 - seat, wait);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(kReconnecting);
  state.set_oppo_offline_time(float(kReconnectTimeout));
  Send(1 - seat, state);
  server_.clock.At(deadline, [room = weak_from_this(), seat, deadline] {
    const auto self = room.lock();
    const auto account = self ? self->players_[size_t(seat)].account.lock() : nullptr;
    if (account && self->players_[size_t(seat)].reconnectDeadline == deadline)
      self->GiveUp(*account, kDisconnected);
  });
}

void Room::HandleReconnect(Account& account) {
  const int seat = SeatOf(account);
  if (std::exchange(players_[size_t(seat)].reconnectDeadline, -1) < 0 || IsOver()) return;
  CCWaitOppoResponse reconnected;
  reconnected.set_result(Var::RESULT_OK);
  reconnected.set_offline_end_time(-1);  // the opponent is connected
  Send(1 - seat, reconnected);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(kConnected);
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
    status.mutable_rrs()->set_confirm_state(!shot_.has_shooted() ? kNoShot
                                            : player.result      ? kResultStored
                                                                 : kResultMissing);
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
  table.set_game_state(!IsOver()              ? Var::PLAY_GAME_STATE_PLAYING
                       : winner_ == kNoWinner ? Var::PLAY_GAME_STATE_NONE
                       : winner_ == seat      ? Var::PLAY_GAME_STATE_WIN
                                              : Var::PLAY_GAME_STATE_LOSE);
  table.set_turn(TurnField(seat, shooterSeat_));
  table.set_camp(seat == 0 ? camp_ : MirroredCamp(camp_));
  *table.mutable_ball_pos() = balls_;
  table.set_is_ai(players_[size_t(1 - seat)].isComputer);
  table.set_view_state(view_);
  table.set_entry_fee(stakes_.fee);
  table.set_free_ball_state(ballInHandState_);
  table.set_pushout_state(pushOutState_);
  table.set_comb(combo_);
  *table.mutable_shoot_status() = shot_;
  *table.mutable_self_player_status() = StatusOf(seat, /*withResult=*/true);
  *table.mutable_oppo_player_status() = StatusOf(1 - seat, /*withResult=*/false);
  table.set_round_end_time(roundEndTime_);
  if (roundEndTime_ >= 0)
    table.set_roundlefttime(float(std::max(int64_t(0), roundEndTime_ - server_.Now()) + kTransmissionTime));
  return table;
}
