/*
 * Keeps a match between two seats going from the seating to the payment. Open seats the guests,
 * and Begin racks the balls and takes the fees. Then the rounds follow: Prepare from both players
 * starts a round, Strike stores the shot, Report collects the results, Judge decides between them,
 * and Settle writes the outcome to the table and waits for Prepare again, or calls End, which pays
 * both seats. The shared state is kept from the view of seat 0, and For turns it around for seat
 * 1. roundEnd_ is negative while no round is running, and winner_ is negative while the match is
 * on. Timers remember rounds_ and do nothing when it has changed.
 */
#include "server/house/Room.h"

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
#include "server/house/Fees.h"

namespace {

constexpr int kTableDiffers = 22;          // 384, 389: the game must use the table in this answer
constexpr int64_t kWay = 5000;             // ms that are added to a duration for the transmission
constexpr int64_t kResultTimeout = 12000;  // ms after the turn's end; then the server decides by itself
constexpr int64_t kLongestShot = 60000;    // ms after the shot; then the server decides by itself
constexpr int64_t kAway = 40000;           // ms that a match waits for a disconnected player
// Longer than kAway, because no human opponent has to wait at a table with a computer.
constexpr int64_t kAwayFromComputer = 10 * ServerClock::kMinute;
constexpr int kForgivenResults = 2;

/// What one player does and the opponent sees; see proto/opponent.proto.
enum Movement {
  kTurnsAtOnce = 10,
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
struct Place {
  // This pointer keeps the room alive. The room holds its accounts weakly, and its timers hold the
  // room weakly, so there is no cycle and the room goes when both players have left it.
  std::shared_ptr<Room> room;
};

// Camps 2 and 3 belong to one seat each and are swapped. The other values mean the same for both
// seats and stay.
int OtherCamp(int camp) { return camp == 2 ? 3 : camp == 3 ? 2 : camp; }

/// Converts a result from the view of one seat to that of the other.
CCRoundResultStatus Mirrored(CCRoundResultStatus result) {
  // A turn is 1 for the viewer and 2 for the opponent, so 3 - turn swaps them. In the same way win
  // 0 becomes 1 and 1 becomes 0, but -1 means that nobody has won yet and has to stay. The balls'
  // positions are the same for both sides and are not converted.
  result.set_turn(3 - result.turn());
  result.set_camp(OtherCamp(result.camp()));
  if (result.win() >= 0) result.set_win(1 - result.win());
  return result;
}

using Balls = google::protobuf::RepeatedPtrField<CCBall>;

/// Whether all balls on the table are at exactly the same positions. The ball `but` may be anywhere.
bool SameBalls(const Balls& one, const Balls& other, int but = -1) {
  // This form of std::equal also compares the lengths, so tables with different numbers of balls
  // differ. The balls have to be in the same order.
  return std::equal(
      one.begin(), one.end(), other.begin(), other.end(), [but](const CCBall& a, const CCBall& b) {
        if (a.ball_id() != b.ball_id() || a.is_available() != b.is_available()) return false;
        // Once a ball is off the table on both sides, its position doesn't matter. The others are
        // compared without a tolerance, which works because both sides are expected to compute the
        // same numbers.
        return !a.is_available() || a.ball_id() == but || (a.pos_x() == b.pos_x() && a.pos_y() == b.pos_y());
      });
}

/// Describes how the match continues after a result, to compare and print results.
std::string Outcome(const CCRoundResultStatus& result) {
  return fmt::format("turn {}, camp {}, win {}, ball in hand {}, push-out {}, combo {}", result.turn(),
                     result.camp(), result.win(), result.free_ball_state(), result.pushout_state(),
                     result.pot_status().comb());
}

Balls Rack(bool nineBall, uint64_t seed) {
  std::array<pool::PoolBall, 16> balls;
  // Nine-ball uses the ids 0 to 9, eight-ball 0 to 15. The span limits the rules and the
  // conversion to the balls that are in play. The seed only goes to the eight-ball rule.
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
  // With purses of 300 and 800 both pay 300 and the winner gets 600, so nobody has to pay more
  // than they own.
  const int64_t purse = std::min(one.coin(), other.coin());
  return {purse, 2 * purse};
}

bool Room::CanPay(const Account& account, const VsModeData& mode) {
  // Even if the mode has no entry fee, one coin is necessary. Otherwise the smaller purse of an
  // all-in match could be 0.
  return account.player.coin() >= std::max(mode.m_EntryFee, 1);
}

std::shared_ptr<Room> Room::Of(Account& account) { return account.state<Place>().room; }

bool Room::IsPlaying(Account& account) {
  const auto room = Of(account);
  return room && !room->IsOver();
}

int Room::SeatOf(const Account& account) const {
  // Whoever is not found in seat 1 counts as seat 0, also an account that doesn't sit here. So
  // callers must pass an account of this table.
  return players_[1].account.lock().get() == &account ? 1 : 0;
}

std::shared_ptr<Account> Room::Opponent(const Account& account) const {
  return players_[size_t(1 - SeatOf(account))].account.lock();
}

const CCPlayer& Room::OpponentCard(const Account& account) const {
  return players_[size_t(1 - SeatOf(account))].card;
}

std::shared_ptr<Room> Room::Open(TestServer& server, Guest one, Guest other, int mode,
                                 std::optional<Stakes> stakes) {
  // The constructor is private, so std::make_shared can't be used. The shared pointer has to exist
  // before Seat, which calls shared_from_this.
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->Seat({std::move(one), std::move(other)});
  const auto& cards = room->players_;
  room->stakes_ =
      stakes ? *stakes : StakesOf(*VsModeData::GetVsModeDataById(mode), cards[0].card, cards[1].card);
  const bool isNew[] = {HasNeverWon(cards[0].card), HasNeverWon(cards[1].card)};
  // If exactly one of them is new, that one breaks: isNew {false, true} gives seat 1, {true,
  // false} gives seat 0. If both or neither are new, chance decides.
  room->Begin(isNew[0] != isNew[1] ? int(isNew[1]) : server.Random(2));
  return room;
}

void Room::WinAlone(TestServer& server, std::shared_ptr<Account> winner, CCPlayer other, int mode,
                    Stakes stakes) {
  const std::shared_ptr<Room> room(new Room(server));
  room->mode_ = mode;
  room->stakes_ = stakes;
  room->Seat({std::move(winner), std::move(other)});
  // Begin is not called, so no fee is taken here. winner_ has to be set before Pay, which compares
  // the seat with it to find out who has won.
  room->winner_ = 0;
  room->Pay(0, kLeftTournament);
}

void Room::Seat(std::array<Guest, 2> guests) {
  for (size_t seat = 0; seat < 2; ++seat) {
    auto& player = players_[seat];
    const auto& account = guests[seat].account;
    player.account = account;
    player.isComputer = !account;
    player.card = account ? account->player : guests[seat].card;
    if (!account) continue;
    if (const auto old = Of(*account)) {
      // The old match ends with kQuit, and Pay then counts a loser's fee as played only if hasCome
      // is set. It is cleared before GiveUp, so that the fee of a match from which the player was
      // called away isn't counted. If the old match is already over, GiveUp does nothing and Part
      // just leaves the table.
      account->state<PaidFees>().hasCome = false;
      old->GiveUp(*account, kQuit);
      old->Part(*account);
    }
    // Comes after Part, which clears the place if it still points to the old room.
    account->state<Place>().room = shared_from_this();
  }
}

void Room::Begin(int breaks) {
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  // From here on IsOver is false again, also for a rematch at the same table. The score and the
  // number of lost connections are not reset, because they belong to the whole time at the table.
  winner_ = -1;
  hasBegun_ = false;
  rack_ = balls_ = Rack(mode.IsNineBall(), server_.chance());
  turn_ = breaks;
  view_ = 0;
  camp_ = freeBall_ = pushOut_ = combo_ = 0;
  shot_.Clear();
  shot_.set_target_pocket_id(-1);
  roundEnd_ = -1;
  // Timers of an earlier match at this table compare this number and then do nothing.
  ++rounds_;
  for (auto& player : players_) {
    const auto account = player.account.lock();
    player.isReady = false;
    player.result.reset();
    player.wrongResults = 0;
    // Only true for a rematch that the player has requested. Such a wish counts as having come to
    // the table, so the fee counts as played even if no Prepare follows.
    const bool asked = std::exchange(player.wantsMore, false);
    player.counts = {.cue = CueOf(player.card)};
    if (!account) continue;
    account->Pay(Var::ITEM_TYPE_COIN, stakes_.fee);
    auto& fees = account->state<PaidFees>();
    fees.taken += stakes_.fee;
    fees.hasCome = asked;
    server_.Raise(MatchBegun{*account, stakes_.fee});
  }
  // A second loop, because For reads the state of both players. Both must be reset before the
  // first message goes out.
  for (const int seat : {0, 1}) {
    const auto account = players_[size_t(seat)].account.lock();
    if (!account) continue;
    CCNewMatchResponse found;
    found.set_result(Var::RESULT_OK);
    found.set_room_type(mode_);
    *found.mutable_opponent_info() = players_[size_t(1 - seat)].card;
    *found.mutable_self_info() = account->player;
    *found.mutable_sync_data() = For(seat);
    // No round is running yet, so For has filled in -1. The game gets the standard time here,
    // without the extra time of a cue.
    found.mutable_sync_data()->set_round_end_time(int64_t(Var::STANDARD_ROUNDTIME) * 1000 +
                                                  kWay);  // a duration
    Send(seat, found);
  }
}

// ---- a round

void Room::Prepare(Account& account) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  players_[size_t(seat)].isReady = true;
  account.state<PaidFees>().hasCome = true;
  if (roundEnd_ >= 0) {  // the round is running, but the player has missed its start
    CCRoundPrepareResponse running;
    running.set_result(Var::RESULT_OK);
    running.set_turn(turn_ == seat ? 1 : 2);
    running.set_round_end_time(roundEnd_);
    return Send(seat, running);
  }
  // A computer sends no Prepare, so it counts as ready. Settle clears isReady, and so each further
  // round waits for both players again.
  if (std::all_of(players_.begin(), players_.end(), [](auto& one) { return one.isReady || one.isComputer; }))
    BeginRound();
}

int Room::Player::Cue() const {
  const auto here = account.lock();
  return CueOf(here ? here->player : card);
}

/// The time for a turn: ms. A better cue gives more time.
int64_t Room::RoundTime() const {
  int time = int(Var::STANDARD_ROUNDTIME);
  const auto& player = players_[size_t(turn_)];
  const auto account = player.account.lock();
  // Computers have no account, and without an owned cue there is no level; level 0 counts then.
  // The result depends on turn_, which must already name the next shooter.
  const auto* owned = account ? account->Cue(player.Cue()) : nullptr;
  if (const auto* cue = CueData::GetCueDataById(player.Cue()))
    if (const auto property = cue->GetProperty(owned ? owned->lv() : 0)) time += property->Time;
  return int64_t(time) * 1000;
}

void Room::BeginRound() {
  hasBegun_ = true;
  roundEnd_ = server_.Now() + RoundTime();
  handedBack_ = false;
  for (const int seat : {0, 1}) {
    CCRoundPrepareResponse begin;
    begin.set_result(Var::RESULT_OK);
    begin.set_turn(turn_ == seat ? 1 : 2);
    begin.set_round_end_time(roundEnd_);
    Send(seat, begin);
  }
  // If there is no shot, and a player's result is missing, the turn ends anyway
  server_.clock.At(roundEnd_ + kResultTimeout, [room = weak_from_this(), round = rounds_] {
    const auto self = room.lock();
    if (self && self->rounds_ == round && !self->IsOver() && !self->shot_.has_shooted())
      self->Settle(self->NoShot());
  });
}

void Room::Strike(Account& account, const CCNewShootRequest& request, CCNewShootResponse& answer) {
  const int seat = SeatOf(account);
  const auto& opponent = players_[size_t(1 - seat)];
  // A computer's shots are simulated and sent by the opponent's game. The flag only counts if the
  // other seat really is a computer; otherwise the sender is the shooter.
  const int shooter = request.is_ai() && opponent.isComputer ? 1 - seat : seat;
  // A result says how the round ended, so no shot is accepted after one has arrived from either
  // side.
  const bool inTime = !players_[0].result && !players_[1].result;
  // The shot must start from the balls that the room has stored. With a ball in hand, ball 0 may
  // be anywhere, because its place isn't known here before the shot. A refusal leaves the room
  // unchanged and carries the real table, from which the game can continue.
  const bool valid = roundEnd_ >= 0 && !IsOver() && shooter == turn_ && !shot_.has_shooted() && inTime &&
                     IsValid(request.shoot_status()) &&
                     SameBalls(request.shoot_status().balls(), balls_, HasBallInHand() ? 0 : -1);
  if (!valid) {
    answer.set_result(kTableDiffers);
    *answer.mutable_sync_data() = For(seat);
    return;
  }
  shot_ = request.shoot_status();
  shot_.set_has_shooted(true);
  handedBack_ = false;  // the player lost the connection after handing back the shot, and plays it now
  // A computer's shot must not change the cue or the statistics of the player whose game has sent
  // it.
  if (shooter == seat) {
    players_[size_t(seat)].counts.cue = shot_.cue_id();
    account.UseCue(shot_.cue_id());
  }
  CCPvpNewShootResponse seen;
  *seen.mutable_request() = request;
  Send(1 - seat, seen);
  server_.clock.At(server_.Now() + kLongestShot, [room = weak_from_this(), round = rounds_] {
    const auto self = room.lock();
    // If a result is still missing after this time, the simulation replaces the reports. Nobody
    // gets a wrong result counted for that.
    if (self && self->rounds_ == round && !self->IsOver()) self->Settle(self->Replay());
  });
}

void Room::Report(Account& account, const CCRoundResultStatus& result) {
  const int seat = SeatOf(account);
  if (roundEnd_ < 0 || IsOver()) {  // the result is final, but the player has missed it
    CCRoundResultResponse settled;
    settled.set_result(Var::RESULT_OK);
    settled.set_rrr_state(1);
    *settled.mutable_sync_data() = For(seat);
    return Send(seat, settled);
  }
  // A second report before the decision replaces the first one, so a player has at most one result
  // per round.
  players_[size_t(seat)].result = result;
  Judge();
}

/// Decides the round when all players have reported their results. Against a computer there is only one
/// result. So the server always simulates the shot itself then, and doesn't accept that the time is over
/// before it really is.
void Room::Judge() {
  if (handedBack_ && players_[size_t(turn_)].result) return Settle(NoShot());  // the opponent only watches
  for (const auto& player : players_)
    if (!player.result && !player.isComputer) return;
  const bool alone = players_[0].isComputer || players_[1].isComputer;
  // The clocks may differ by the transmission time. With a round that ends at 30000, a report
  // without a shot is accepted from 25000 on. An earlier one stays stored, and the round goes on.
  const bool isEarly = !shot_.has_shooted() && !handedBack_ && server_.Now() < roundEnd_ - kWay;
  if (alone && isEarly) return;  // the timer of the round decides
  if (!alone && Agree()) return Settle(*players_[0].result);

  const auto truth = shot_.has_shooted() ? Replay() : NoShot();
  CCRoundResultResponse doubt;
  doubt.set_result(Var::RESULT_OK);
  doubt.set_rrr_state(0);
  for (const int seat : {0, 1}) {
    auto& player = players_[size_t(seat)];
    if (!player.result) continue;
    // The truth is seen from seat 0, so the report of seat 1 must be mirrored before the
    // comparison.
    const auto said = seat == 0 ? *player.result : Mirrored(*player.result);
    if (Outcome(said) == Outcome(truth) && (!shot_.has_shooted() || SameBalls(said.balls(), truth.balls())))
      continue;
    std::fprintf(stderr, "%s reports %s; it is %s\n", player.card.name().c_str(), Outcome(said).c_str(),
                 Outcome(truth).c_str());
    Send(seat, doubt);
    // The first two wrong results of a match are forgiven: 1 > 2 and 2 > 2 are false. The third
    // one makes 3 > 2 true and the opponent wins. End has finished the match then, so Settle must
    // not follow.
    if (++player.wrongResults > kForgivenResults) return End(1 - seat, kCheated);
  }
  Settle(truth);
}

bool Room::Agree() const {
  // Both results must exist; Judge makes sure of that. Without a shot the balls are not compared,
  // because only the shooter knows where a ball in hand was put.
  const auto &one = *players_[0].result, other = Mirrored(*players_[1].result);
  return Outcome(one) == Outcome(other) && (!shot_.has_shooted() || SameBalls(one.balls(), other.balls()));
}

CCRoundResultStatus Room::Replay() const {
  CCVerifyRequestStatus request;
  *request.mutable_shoot_status() = shot_;
  request.set_camp(camp_);
  // Seat 0 becomes turn 1 and seat 1 becomes turn 2, which is the view of seat 0. So the answer
  // needs no conversion before Settle.
  request.set_turn(turn_ + 1);
  request.set_comb(combo_);
  request.set_rule(VsModeData::GetVsModeDataById(mode_)->m_Rule);
  request.set_pushout_state(pushOut_);
  request.set_contest_type(Verify::ContestType(mode_));
  // Settle counts the shots, so during the break the sum of both players is still 0.
  request.set_is_first_shoot(players_[0].counts.shots + players_[1].counts.shots == 0);
  const auto answer = Verify::HandleRequest(request, rack_);
  // If the simulation gives no result, the round ends as if there had been no shot.
  return answer.has_rrs() ? answer.rrs() : NoShot();
}

/// The result of a round without a shot: the time is over, or the player has handed back the shot. The
/// opponent's turn is next.
CCRoundResultStatus Room::NoShot() const {
  CCRoundResultStatus result;
  *result.mutable_balls() = balls_;
  result.set_fouled(!handedBack_);
  result.set_camp(camp_);
  // Turn 0 gives 2 and turn 1 gives 1, which from the view of seat 0 is the other seat in both
  // cases.
  result.set_turn(2 - turn_);
  // -1 means no ball in hand: after handing back, the opponent plays the balls where they lie.
  // When the time is over, the opponent gets the ball in hand, with the value 0 as long as the
  // camp is 0 and 1 later.
  result.set_free_ball_state(handedBack_ ? -1 : camp_ == 0 ? 0 : 1);
  result.set_win(-1);
  // An announced push-out (2) becomes 3, the state in which the next player may hand back the
  // shot. 0 stays 0, and in the other cases the push-out is over (4).
  result.set_pushout_state(handedBack_ ? 4 : pushOut_ == 2 ? 3 : pushOut_ == 0 ? 0 : 4);
  return result;
}

void Room::Settle(CCRoundResultStatus result) {
  // The shooter must be taken before turn_ changes below, because the statistics belong to the
  // player who has just played. HasBallInHand also has to see the old camp_ and freeBall_.
  auto& shooter = players_[size_t(turn_)];
  const auto& pot = result.pot_status();
  if (shot_.has_shooted()) {
    balls_ = result.balls();
    auto& counts = shooter.counts;
    ++counts.shots;
    counts.balls += pot.pot();
    counts.combo = std::max(counts.combo, pot.comb());
    counts.banks += pot.has_bank_shooted();
    counts.combinations += pot.has_combintion_shooted();
    if (const auto account = shooter.account.lock())
      server_.Raise(
          Shot{*account, mode_, pot.pot(), pot.comb(), pot.has_bank_shooted(), pot.has_combintion_shooted()});
  } else if (HasBallInHand() && shooter.result && SameBalls(shooter.result->balls(), balls_, 0)) {
    balls_ = shooter.result->balls();  // only the shooter's game knows where the ball in hand is
  }
  // Turn 1 in the result is seat 0, turn 2 is seat 1.
  turn_ = result.turn() - 1;
  camp_ = result.camp();
  freeBall_ = result.free_ball_state();
  pushOut_ = result.pushout_state();
  combo_ = pot.comb();
  shot_.set_has_shooted(false);
  shot_.set_target_pocket_id(-1);
  roundEnd_ = -1;
  ++rounds_;
  for (auto& player : players_) {
    player.isReady = false;
    player.result.reset();
  }
  // The table is already up to date here, because End sends it to both players with the last
  // result.
  if (result.win() >= 0) return End(result.win(), kPlayedOut);
  for (const int seat : {0, 1}) {
    CCRoundResultResponse settled;
    settled.set_result(Var::RESULT_OK);
    settled.set_rrr_state(1);
    *settled.mutable_sync_data() = For(seat);
    Send(seat, settled);
  }
}

/// Sends a player's movement to the opponent, and stores what it changes on the table.
void Room::Move(Account& account, const CCPVPRequest& movement) {
  const int seat = SeatOf(account), type = movement.type();
  const auto& data = movement.data();
  // The game that simulates the computer also sends the computer's movements, so the player may
  // move things during both turns.
  const bool isOwnTurn = seat == turn_ || players_[size_t(turn_)].isComputer;
  if (!isOwnTurn && type != kTurnsAtOnce && type != kTakesCue) return;
  switch (type) {
    case kTakesBall:
    case kMovesBall:
    case kDropsBall:
      // Before the first camp is set there is a ball in hand, too. Otherwise the mover gets the
      // stored balls back to correct the table, and the opponent sees nothing of it.
      if (HasBallInHand()) break;
      {
        CCFreeballMoveResponse back;
        back.set_result(kTableDiffers);
        *back.mutable_balls() = balls_;
        return Send(seat, back);
      }
    case kChangesView:
      view_ = data.view_state();
      break;
    case kCallsPocket:
      shot_.set_target_pocket_id(data.targetpocketid());
      break;
    case kPushesOut:
      // A push-out can only be announced in state 1, and a shot only be handed back in state 3. In
      // other states the message changes nothing here.
      if (pushOut_ == 1) pushOut_ = 2;
      break;
    case kHandsBack:
      if (pushOut_ == 3) handedBack_ = true;
      break;
  }
  // Between two rounds a change of the view or the pocket is still stored, but the opponent isn't
  // told at once.
  if (roundEnd_ < 0) return;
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
  // Goes out before End, so that the opponent hears of the departure before the message about the
  // victory.
  Send(1 - seat, gone);
  End(1 - seat, reason);
}

void Room::End(int winner, Reason reason) {
  if (IsOver()) return;
  // Set before the payment, so that a second call returns at once and nobody is paid twice. The
  // score is also increased first, because both players' messages contain it.
  winner_ = winner;
  ++players_[size_t(winner)].score;
  roundEnd_ = -1;
  for (const int seat : {0, 1}) {
    if (reason == kPlayedOut) {
      CCRoundResultResponse last;
      last.set_result(Var::RESULT_OK);
      last.set_rrr_state(1);
      *last.mutable_sync_data() = For(seat);
      Send(seat, last);
    }
    Pay(seat, reason);
  }
}

void Room::BreakOff(const std::string& title, const std::string& text) {
  if (IsOver()) return;
  // kNobody is 2: IsOver is true, but neither seat is equal to it. For reports game state 0 then,
  // and WishAgain allows no rematch.
  winner_ = kNobody;
  roundEnd_ = -1;
  for (const int seat : {0, 1}) {
    const auto account = players_[size_t(seat)].account.lock();
    if (!account) continue;
    account->Give(Var::ITEM_TYPE_COIN, 0, stakes_.fee);
    account->state<PaidFees>().returned += stakes_.fee;
    server_.Raise(MatchBroken{*account, stakes_.fee});
    CCEnforceGameOverResponse end;
    end.set_result(Var::RESULT_OK);
    *end.mutable_player() = account->player;
    end.set_entry_fee(stakes_.fee);
    end.set_title(title);
    end.set_des(text);
    account->Send(end);
  }
}

void Room::Pay(int seat, Reason reason) {
  const auto &self = players_[size_t(seat)], &other = players_[size_t(1 - seat)];
  const auto account = self.account.lock();
  if (!account) return;
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  const bool won = seat == winner_;
  const auto opponent = other.account.lock();
  auto& fees = account->state<PaidFees>();
  // A player who lost the connection or gave up could have played, even if the message about the arrival at
  // the table was lost. A player who never saw the table, or was called to another one, could not.
  const bool hadChoice = reason == kPlayedOut || reason == kLostTheLine || reason == kGaveUp;
  if (won || fees.hasCome || hadChoice) fees.played += stakes_.fee;
  CCWinResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  answer.set_is_win(won);
  // Only the winner is told why the match ended early; the loser gets kPlayedOut.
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
  // The loser gets a quarter, rounded down.
  const int exp = won ? mode.m_RewardExp : mode.m_RewardExp / 4;
  const auto& vip = player.vip_data();
  const float card = VipBonusData::GetVipFactor(Var::VIP_BONUS_ID_EXP_EARN, vip.lv(), vip.exp());
  // A factor of 1.3 gives 130 - 100 = 30 percent, to which the cue's percentage is added. It is
  // rounded, because a float product can be slightly below the whole number. With 20 points, 20 *
  // 30 / 100 = 6 more are earned; the loser's 5 points give 1.
  const int percent = int(std::lround(card * 100)) - 100 + (cue ? cue->m_ExpAdd : 0);
  const int more = exp * percent / 100;
  // Some cues return a part of the fee to the loser: with a fee of 50 and 10 percent, 5 coins.
  const int back = cue && !won ? int(stakes_.fee * cue->m_CoinBack / 100) : 0;
  const int level = player.lv();
  player.set_coin(player.coin() + over.prize + back);
  player.set_exp(player.exp() + exp + more);
  player.set_lv(ExpData::GetLvByExp(player.exp()).lv);
  answer.set_reward_coin(int(over.prize));
  answer.set_reward_exp(exp);
  answer.set_exp_add(more);
  answer.set_back_coin(back);
  over.levels = player.lv() - level;
  answer.set_is_lv_up(over.levels > 0);
  // The player is copied into the answer after the event, so a bonus that is given for a new level
  // is already part of the coins in the message.
  server_.Raise(over);
  *answer.mutable_player() = player;
  account->Send(answer);
}

void Room::WishAgain(Account& account) {
  const int seat = SeatOf(account);
  auto &self = players_[size_t(seat)], &other = players_[size_t(1 - seat)];
  const auto opponent = other.account.lock();
  if (!IsOver() || winner_ == kNobody || other.isComputer)
    return;  // a computer never plays a rematch, and the game knows that
  const auto& mode = *VsModeData::GetVsModeDataById(mode_);
  // Without an opponent who is connected and still at this table, or without enough coins, the
  // wish is a refusal.
  if (!opponent || !opponent->IsHere() || Of(*opponent).get() != this || !CanPay(account, mode))
    return Part(account);
  self.wantsMore = true;
  if (!other.wantsMore) {
    CCReMatchResponse wish;
    wish.mutable_status()->set_status(Var::STATUS_OK);
    wish.set_oppo_id(account.Id());
    return opponent->Send(wish);
  }
  // The cards still show the players as they came. Coins and wins have changed since then, and in
  // an all-in match the new stakes depend on the coins.
  for (auto& player : players_) player.card = player.account.lock()->player;
  stakes_ = StakesOf(mode, self.card, other.card);
  Begin(1 - winner_);  // the loser breaks
}

void Room::Part(Account& account) {
  if (!IsOver()) return;
  const int seat = SeatOf(account);
  CCXResponse refusal;
  refusal.mutable_status()->set_status(Var::STATUS_OK);
  const auto opponent = players_[size_t(1 - seat)].account.lock();
  const bool waits = opponent && Of(*opponent).get() == this;
  if (waits) opponent->Send(108, refusal);
  // A player who leaves without a wish needs no refusal. One who has wanted a rematch does, and so
  // does one whose opponent is already gone.
  if (players_[size_t(seat)].wantsMore || !waits) account.Send(108, refusal);
  // The player may already have a place at another table, which must stay. This can release the
  // last pointer to the room, so nothing of the room may be used afterwards.
  if (Of(account).get() == this) account.state<Place>().room.reset();
}

// ---- lost connections

void Room::LineLost(Account& account) {
  if (IsOver()) return;
  const int seat = SeatOf(account);
  auto& player = players_[size_t(seat)];
  const bool alone = players_[size_t(1 - seat)].isComputer;
  const int64_t until = player.awayUntil = server_.Now() + (alone ? kAwayFromComputer : kAway);
  ++player.timesAway;
  CCWaitOppoResponse wait;
  wait.set_result(Var::RESULT_OK);
  wait.set_offline_end_time(until);
  Send(1 - seat, wait);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(2);
  state.set_oppo_offline_time(float(kAway));
  Send(1 - seat, state);
  server_.clock.At(until, [room = weak_from_this(), seat, until] {
    const auto self = room.lock();
    const auto account = self ? self->players_[size_t(seat)].account.lock() : nullptr;
    // The end time identifies the absence. Lost at 0, the limit is 40000; back at 20000 and lost
    // again at 30000, it is 70000. The timer at 40000 sees the different number and does nothing.
    if (account && self->players_[size_t(seat)].awayUntil == until) self->GiveUp(*account, kLostTheLine);
  });
}

void Room::LineFound(Account& account) {
  const int seat = SeatOf(account);
  // The exchange has to come first, so that the absence is also cleared when the match is over. A
  // value below 0 means that the connection wasn't lost, and the opponent needs no message.
  if (std::exchange(players_[size_t(seat)].awayUntil, -1) < 0 || IsOver()) return;
  CCWaitOppoResponse back;
  back.set_result(Var::RESULT_OK);
  back.set_offline_end_time(-1);
  Send(1 - seat, back);
  CCOppoNetStateResponse state;
  state.set_oppo_net_state(1);
  state.set_oppo_offline_time(0);
  Send(1 - seat, state);
}

// ---- the state of the match, for each player

CCRoomPlayerStatus Room::StatusOf(int seat, bool withResult) const {
  const auto& player = players_[size_t(seat)];
  CCRoomPlayerStatus status;
  status.set_uid(player.card.id());
  if (withResult) {
    if (player.result) *status.mutable_rrs() = *player.result;
    // 0: no shot yet, 1: there is a shot, but this player's result is missing, 2: the result has
    // arrived. After a new login the game can see from this whether it still has to report.
    status.mutable_rrs()->set_confirm_state(!shot_.has_shooted() ? 0 : player.result ? 2 : 1);
  }
  status.set_offline_end_time(player.awayUntil);
  status.set_offline_cnt(player.timesAway);
  status.set_reulst_inconformity_cnt(player.wrongResults);
  status.set_score(player.score);
  status.set_cue_id(player.Cue());
  status.set_round_prepare_state(player.isReady);
  auto& counts = *status.mutable_once_game_statis();
  counts.set_pot(player.counts.balls);
  counts.set_comb_cnt(player.counts.combo);
  counts.set_bank_shoot_cnt(player.counts.banks);
  counts.set_combintion_shoot_cnt(player.counts.combinations);
  counts.set_shoot_cnt(player.counts.shots);
  return status;
}

CCSyncData Room::For(int seat) const {
  CCSyncData table;
  table.set_playing(!IsOver());
  // 1: the match is on, 0: nobody has won, 2: this seat has won, 3: it has lost.
  table.set_game_state(!IsOver() ? 1 : winner_ == kNobody ? 0 : winner_ == seat ? 2 : 3);
  table.set_turn(turn_ == seat ? 1 : 2);
  table.set_camp(seat == 0 ? camp_ : OtherCamp(camp_));
  *table.mutable_ball_pos() = balls_;
  table.set_is_ai(players_[size_t(1 - seat)].isComputer);
  table.set_view_state(view_);
  table.set_entry_fee(stakes_.fee);
  table.set_free_ball_state(freeBall_);
  table.set_pushout_state(pushOut_);
  table.set_comb(combo_);
  *table.mutable_shoot_status() = shot_;
  *table.mutable_self_player_status() = StatusOf(seat, true);
  *table.mutable_oppo_player_status() = StatusOf(1 - seat, false);
  table.set_round_end_time(roundEnd_);
  // The remaining time doesn't fall below kWay while a round is running: 12000 ms left give 17000,
  // and a round that ended 3000 ms ago gives 5000.
  if (roundEnd_ >= 0) table.set_roundlefttime(float(std::max(int64_t(0), roundEnd_ - server_.Now()) + kWay));
  return table;
}
