#include "server/bots/BotPlayer.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/tables/play/VsModeData.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "pool/PoolAI8Ball.h"
#include "pool/PoolMath.h"
#include "pool/SpecStat.h"
#include "proto/poolproto.h"

using pool::PoolMath;
using pool::PoolRule;

namespace {

constexpr int kRunning = 1;                     // CCSyncData.game_state
constexpr int kNoShot = 0, kResultMissing = 1;  // CCRoundResultStatus.confirm_state
constexpr double kUnusedTime = 4;               // s that remain unused at the end of a turn
constexpr double kShotGraceTime = 2;            // s that the opponent's last shot may take to arrive
constexpr float kHeadSpotX = -705;              // mm: position of the cue ball for the break
constexpr float kApexX = 505;                   // mm: position of the first ball of the rack

template <class M>
const M* As(const google::protobuf::Message& message) {
  return dynamic_cast<const M*>(&message);
}

}  // namespace

BotPlayer::BotPlayer(Environment environment, const CCPlayer& self, const CCPlayer& opponent, int modeId,
                     const PlayingStyle& style, uint64_t seed)
    : environment_(std::move(environment)),
      style_(style),
      id_(self.id()),
      opponentId_(opponent.id()),
      cueId_(self.asset_data().cue_id()),
      maxSpeed_(GameData::Instance().poolData.GetCueStrength(cueId_, /*strengthUnit=*/1, /*level=*/0)),
      randomNumbers_(seed) {
  const auto* mode = VsModeData::GetVsModeDataById(modeId);
  isNineBall_ = mode && mode->IsNineBall();
  in3D_ = mode && mode->IsOnlyIn3dView();
  if (isNineBall_) {
    rule_ = std::make_unique<pool::NineBallVsRule>();
    ai_ = std::make_unique<pool::PoolAI9Ball>(table_, *this);
  } else {
    rule_ = std::make_unique<pool::EightBallVsRule>();
    ai_ = std::make_unique<pool::PoolAI8Ball>(table_, *this);
  }
  rule_->SetListener(this);
  rule_->SetContext(this);
  rule_->isBallPosFromNet = true;
  table_.setRule(rule_.get());
  State().rule = mode ? mode->m_Rule : 0;
  ai_->SetAILv(/*isNetVs=*/true, /*playerLv=*/0, maxSpeed_, style_.skill);
  ai_->random = pool::PoolRandom(seed + 1);  // other numbers than `randomNumbers_`
}

// ---- the rounds

void BotPlayer::SetUpRack(const CCSyncData& table) {
  rule_->SetCCBalls(ProtoHelper::BallPlaces(table.ball_pos()));
  table_.reset();
}

/// Takes over the table for the next round, without the data of the last shot.
void BotPlayer::ApplyTable(const CCSyncData& table) {
  table_.SetBalls(ProtoHelper::BallPlaces(table.ball_pos()));
  for (auto& ball : table_.balls) ball.Reset(/*resetQuat=*/false);
  table_.isFirstShoot = table.self_player_status().once_game_statis().shoot_cnt() +
                            table.oppo_player_status().once_game_statis().shoot_cnt() ==
                        0;
  auto& round = State();
  round.state = PoolRule::STATE_WAITING;
  round.currentPlayer = table.turn() - 1;  // 0: the bot, 1: the opponent
  round.campstate = table.camp();
  round.combo = table.comb();
  round.isFreeBall = table.free_ball_state() >= 0;
  round.pushOutState = table.pushout_state();
  rule_->SetStateToNextRound(round);
}

void BotPlayer::Begin(const CCSyncData& table) {
  SetUpRack(table);
  ApplyTable(table);
  Prepare();
}

void BotPlayer::Resume(const CCSyncData& table) {
  SetUpRack(table);
  ApplyTable(table);
  const auto& self = table.self_player_status();
  const auto& shot = table.shoot_status();
  if (table.round_end_time() < 0) {  // no turn is running: the server waits until both players are ready
    constexpr int kNotPrepared = 0;
    if (self.round_prepare_state() == kNotPrepared) Prepare();
  } else if (!shot.has_shooted() || self.rrs().confirm_state() == kNoShot) {
    BeginTurn(table.round_end_time());
  } else if (self.rrs().confirm_state() == kResultMissing) {
    SimulateShot(shot);
  } else {
    // The server already has the bot's result. Like a game, the bot sends it again.
    isRoundPlayed_ = true;
    Send(self.rrs());
  }
}

void BotPlayer::Handle(int code, const google::protobuf::Message& message) {
  if (const auto* prepared = As<CCRoundPrepareResponse>(message)) {
    if (prepared->result() != Var::RESULT_OK) return;
    State().currentPlayer = prepared->turn() - 1;
    BeginTurn(prepared->round_end_time());
  } else if (const auto* shot = As<CCPvpNewShootResponse>(message)) {
    OnOpponentShot(shot->request().shoot_status());
  } else if (const auto* finalResult = As<CCRoundResultResponse>(message)) {
    constexpr int kFinal = 1;
    if (finalResult->result() != Var::RESULT_OK || finalResult->rrr_state() != kFinal) return;
    ApplyTable(finalResult->sync_data());
    if (finalResult->sync_data().game_state() == kRunning) Prepare();
  } else if (const auto* answer = As<CCNewShootResponse>(message)) {
    constexpr int kTableDiffers = 22;
    if (answer->result() != kTableDiffers) return;
    Resume(answer->sync_data());
  } else if (const auto* event = As<CCPVPResponse>(message)) {
    Handle(*event);
  } else if (As<CCWinResponse>(message)) {
    ++*turnNumber_;  // cancels all planned calls
  }
}

/// Handles a change of the view and a push-out, and ignores the opponent's other movements. If the opponent
/// hands back the shot, the bot sends no report: the server decides the round.
void BotPlayer::Handle(const CCPVPResponse& event) {
  if (event.type() == Var::TYPE_SWITCHVIEW_BTN) in3D_ = event.data().view_state() != 0;
  const bool isOpponentsTurn = State().currentPlayer != 0 && !isRoundPlayed_;
  if (event.type() == Var::TYPE_PUSHOUT && isOpponentsTurn) rule_->onPushOut(State());
}

void BotPlayer::Prepare() {
  ++*turnNumber_;
  CCRoundPrepareRequest ready;
  ready.set_uid(id_);
  environment_.send(CodeOf<CCRoundPrepareRequest>, ready);
}

void BotPlayer::BeginTurn(int64_t end) {
  ++*turnNumber_;
  turnEndTime_ = end;
  isRoundPlayed_ = false;
  State().state = PoolRule::STATE_WAITING;
  const double secondsLeft = double(end - environment_.now()) / 1000;
  const bool isOwnTurn = State().currentPlayer == 0;
  After(isOwnTurn ? secondsLeft : secondsLeft + kShotGraceTime, [this] { OnTimeOver(); });
  if (!isOwnTurn) return TurnCue(cueAngle_);
  if (!std::exchange(skipsNextTurn, false))
    After((0.6 + 1.2 * RandomFraction()) * style_.slowness, [this] { PlanShot(); });
}

void BotPlayer::OnTimeOver() {
  if (State().state != PoolRule::STATE_WAITING || isRoundPlayed_) return;
  rule_->onTimeOver(State(), table_.balls);
  ReportResult();
}

void BotPlayer::OnOpponentShot(const CCShootStatus& shot) {
  if (State().currentPlayer == 0 || isRoundPlayed_) return;
  cueAngle_ = shot.aim_angle();
  SimulateShot(shot);
}

/// Simulates a shot. The opponent's game does the same, with the same balls, strength, spin and angle.
void BotPlayer::SimulateShot(const CCShootStatus& shot) {
  ++*turnNumber_;
  isRoundPlayed_ = true;
  const bool isOwnShot = State().currentPlayer == 0;
  table_.SetBalls(ProtoHelper::BallPlaces(shot.balls()));
  auto& round = State();
  round.state = PoolRule::STATE_WAITING;
  round.callPocket_HoleId = shot.target_pocket_id();
  table_.clickAndGetResult(shot.strength(), shot.aim_px(), shot.aim_py(), shot.aim_angle());
  const bool potted = round.validPotCnt > 0, fouled = round.fouled,
             isLast = round.state == PoolRule::STATE_END;
  // The balls roll for a while, so the result is reported later.
  After(2 + shot.strength() / 2500, [=, this] {
    using enum Moment;
    ReportResult();
    if (isLast) return;  // the bot comments on the match instead
    if (isOwnShot)
      onMoment(fouled ? BotFouls : potted ? BotPots : BotMisses);
    else
      onMoment(fouled ? OpponentFouls : potted ? OpponentPots : OpponentMisses);
  });
}

void BotPlayer::ReportResult() {
  isRoundPlayed_ = true;
  pool::SpecStat::stat(State());
  Send(ProtoHelper::CreateCCRoundResultStatus(table_.balls, State(), State().state));
}

void BotPlayer::Send(const CCRoundResultStatus& result) {
  CCRoundResultRequest report;
  report.set_uid(id_);
  *report.mutable_rrs() = result;
  environment_.send(CodeOf<CCRoundResultRequest>, report);
}

// ---- the bot's turn

int BotPlayer::BallsLeft(int player) const {
  const bool isTableOpen = !isNineBall_ && State().campstate < PoolRule::CAMP_STATE_SOLIDE_COLOR;
  if (isTableOpen) return 8;  // seven solids or stripes, and the 8
  const bool solids = (State().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR) == (player == 0);
  return int(std::ranges::count_if(table_.balls, [=, this](const pool::PoolBall& ball) {
    if (ball.id == 0 || !ball.isAvailable) return false;
    return isNineBall_ || ball.id == 8 || (ball.id < 8) == solids;
  }));
}

/// Whether the bot must call the pocket for its last ball.
bool BotPlayer::MustCallPocket() const { return pool::VSRule::IsCallPocketBall(State()) && BallsLeft() == 1; }

void BotPlayer::PlanShot() {
  isPlacing_ = State().isFreeBall || State().campstate == PoolRule::CAMP_STATE_BREAKOFF;
  spin_ = 0;
  cameraPitch_ = 20 + 18 * RandomFraction();
  ai_->EnterThink();
  const auto next = ai_->HandleThink();
  if (next == pool::PoolAIBase::Next::None) return;  // the bot has handed back the turn
  plan_.clear();
  State().callPocket_HoleId = -1;
  if (MustCallPocket()) {
    const int pocket = std::max(ai_->GetTargetPocketId(), 0);
    State().callPocket_HoleId = pocket;
    AddStep(0.5 + RandomFraction(), [=, this] {
      SendMovement(Var::TYPE_PICKPOCKET_END, [=](auto& data) { data.set_targetpocketid(pocket); });
    });
  }
  plannedShot_ = {ai_->getAngle(), ai_->getStrength(), ai_->getTarX(), ai_->getTarY()};
  if (table_.isFirstShoot) PlanBreak();
  if (isPlacing_) PlanBallInHand();
  PlanAim();
  if (RandomFraction() < style_.spin && !table_.isFirstShoot) PlanSpin();
  PlanPull();
  RunPlan(0);
}

/// Chooses the break: into the rack, at almost full strength.
void BotPlayer::PlanBreak() {
  plannedShot_.x = kHeadSpotX;
  plannedShot_.y = RandomFraction() < 0.5f ? table_.balls[0].y : (RandomFraction() - 0.5f) * 400;
  // At most 1 degree for the lowest skill, and 0.2 degrees for the highest.
  const float angleError = (RandomFraction() - 0.5f) * (5 - float(style_.skill)) * 0.4f;
  plannedShot_.angle = PoolMath::Atan2Deg(-plannedShot_.y, kApexX - plannedShot_.x) + angleError;
  plannedShot_.strength = maxSpeed_ * (0.9f + 0.1f * RandomFraction());
}

void BotPlayer::PlanBallInHand() {
  const float fromX = table_.balls[0].x, fromY = table_.balls[0].y;
  const float distance = std::hypot(plannedShot_.x - fromX, plannedShot_.y - fromY);
  // The bot touches the ball even if it doesn't move it: before that, the opponent sees no cue.
  AddStep(0.4, [this] { SendMovement(Var::TYPE_FREEBALL_SELECTED); });
  const int moves = distance < 1 ? 0 : 2 + int(distance / 400);  // one more for every 400 mm
  for (int i = 1; i <= moves; i++) {
    // Not in a straight line, and slower toward the end
    const float fraction = std::sqrt(float(i) / float(moves));
    const float sidewaysOffset = i < moves ? (RandomFraction() - 0.5f) * 60 : 0;
    const float x = fromX + (plannedShot_.x - fromX) * fraction,
                y = fromY + (plannedShot_.y - fromY) * fraction + sidewaysOffset;
    AddStep(0.5, [=, this] {
      table_.balls[0].SetPosition(x, y);
      SendMovement(Var::TYPE_FREEBALL_MOVE, [this](auto& data) {
        *data.mutable_ball_pos() = ProtoHelper::CreateCCBalls(table_.balls);
      });
    });
  }
  AddStep(0.3, [this] { SendMovement(Var::TYPE_FREEBALL_SELECTED_CANCLE); });
}

/// Plans how the cue turns: sometimes toward another ball first, then near the target, past it, and back with
/// fine corrections.
void BotPlayer::PlanAim() {
  const float side = RandomFraction() < 0.5f ? 1 : -1;
  if (RandomFraction() < style_.doubt) {
    const float otherAngle = AngleToAnyBall();
    AddStep(0.4, [=, this] { TurnCue(otherAngle); });
    AddStep(1 + RandomFraction(), [] {});  // only a pause: the bot thinks about this ball
  }
  const float farOffset = side * (4 + 12 * RandomFraction()),
              nearOffset = -side * (0.8f + 2 * RandomFraction());
  AddStep(0.3, [=, this] { TurnCue(plannedShot_.angle + farOffset); });
  AddStep(0.7 + 0.6 * RandomFraction(), [=, this] { TurnCue(plannedShot_.angle + nearOffset); });
  if (RandomFraction() < 0.7f)
    AddStep(0.8, [=, this] { TurnCue(plannedShot_.angle - nearOffset * 0.2f, /*isFine=*/true); });
  AddStep(0.6 + 0.8 * RandomFraction(), [this] { TurnCue(plannedShot_.angle, /*isFine=*/true); });
  AddStep(0.5 + 1.2 * RandomFraction(), [] {});  // a last look before the shot
}

float BotPlayer::AngleToAnyBall() {
  std::vector<const pool::PoolBall*> targets;
  for (const auto& ball : table_.balls)
    if (ball.isAvailable && rule_->isAvailableTarget(State(), table_.balls, ball.id))
      targets.push_back(&ball);
  if (targets.empty()) return plannedShot_.angle;
  const auto& ball = *targets[size_t(randomNumbers_.Range(0, int(targets.size())))];
  return PoolMath::Atan2Deg(ball.y - table_.balls[0].y, ball.x - table_.balls[0].x);
}

/// Hits the cue ball above or below its middle. The aim stays the same, only the cue ball's path after the
/// hit changes.
void BotPlayer::PlanSpin() {
  const float spin = (RandomFraction() < 0.6f ? 1.0f : -1.0f) * (0.2f + 0.3f * RandomFraction());
  const auto showSpin = [this](float fraction) {
    return [=, this](CCGameData& data) {
      data.set_aimpx(0);
      // Here top spin is above 0, because the opponent sees the hit point on a disc. In a shot, and in
      // `spin_`, top spin is below 0.
      data.set_aimpy(-spin_ * fraction);
    };
  };
  AddStep(0.5, [this] { SendMovement(Var::TYPE_ADJUST_SPIN_SHOW); });
  AddStep(0.6, [=, this] {
    spin_ = spin;
    SendMovement(Var::TYPE_ADJUST_SPIN, showSpin(0.6f));
  });
  AddStep(0.7, [=, this] { SendMovement(Var::TYPE_ADJUST_SPIN_CLOSE, showSpin(1)); });
}

void BotPlayer::PlanPull() {
  const auto pull = [this](float fraction) {
    return [=, this] {
      SendMovement(Var::TYPE_ADJUST_STRENGTH, [=, this](auto& data) {
        data.set_strength(plannedShot_.strength / maxSpeed_ * fraction);
        data.set_aimangle(cueAngle_);
      });
    };
  };
  AddStep(0.3, pull(0.35f));
  AddStep(0.5, pull(0.8f + 0.4f * RandomFraction()));
  AddStep(0.5, pull(1));
  AddStep(0.2 + 0.4 * RandomFraction(), [this] { Shoot(); });
}

void BotPlayer::Shoot() {
  // With spin, the same strength gives the ball less speed, so the bot shoots harder.
  const float strength = std::min(plannedShot_.strength / (1 - std::fabs(spin_) / 2), maxSpeed_);
  CCNewShootRequest request;
  request.set_uid(id_);
  request.set_is_ai(false);
  *request.mutable_shoot_status() =
      ProtoHelper::CreateCCShootStatus(cueId_, /*has_shooted=*/true, plannedShot_.angle, /*aim_px=*/0, spin_,
                                       strength, table_.balls, State().callPocket_HoleId);
  shots_++;
  // The server may answer during `send` that its table differs. Then `Handle` has already taken over the
  // server's table and changed the turn number, and this shot doesn't count.
  const int turn = *turnNumber_;
  environment_.send(CodeOf<CCNewShootRequest>, request);
  if (*turnNumber_ == turn) SimulateShot(request.shoot_status());
}

void BotPlayer::AI_PushOut() {
  rule_->onPushOut(State());
  SendMovement(Var::TYPE_PUSHOUT);
}

void BotPlayer::AI_GiveUp() {
  SendMovement(Var::TYPE_GIVEUPSTROKE);
  rule_->giveUpStrick(State(), table_.balls);
  ReportResult();
}

// ---- what the opponent sees

void BotPlayer::TurnCue(float angle, bool isFine) {
  cueAngle_ = std::remainder(angle, 360.0f);
  const bool isOwnTurn = State().currentPlayer == 0;
  if (in3D_ && isOwnTurn) {
    return SendMovement(isFine ? Var::TYPE_FIND_ADJUST_ANGLE_3D : Var::TYPE_ADJUST_ANGLE_3D,
                        [this](auto& data) {
                          data.set_idealyaw(cueAngle_);
                          data.set_idealpitch(cameraPitch_);
                        });
  }
  // A bot that only watches sends the cue's direction once, so that both players see the same.
  const int type = !isOwnTurn ? Var::TYPE_QUICK_ADJUST_ANGLE
                   : isFine   ? Var::TYPE_FINE_ADJUST_ANGLE
                              : Var::TYPE_ADJUST_ANGLE;
  SendMovement(type, [=, this](auto& data) {
    data.set_aimangle(cueAngle_);
    data.set_strength(isFine ? 0 : 1);  // the opponent's game ignores it
    data.set_aimpx(0);
    data.set_aimpy(0);
    *data.mutable_ball_pos() = ProtoHelper::CreateCCBalls(table_.balls);
  });
}

void BotPlayer::SendMovement(int type, const std::function<void(CCGameData&)>& fill) {
  CCPVPRequest event;
  event.set_user_id(id_);
  event.set_oppo_id(opponentId_);
  event.set_type(type);
  event.set_round_state(State().state);
  CCGameData& data = *event.mutable_data();
  // -1 marks a value that this movement doesn't need. `fill` sets the others.
  for (const auto set : {&CCGameData::set_aimangle, &CCGameData::set_aimpx, &CCGameData::set_aimpy,
                         &CCGameData::set_strength, &CCGameData::set_idealyaw, &CCGameData::set_idealpitch})
    (data.*set)(-1);
  data.set_isai(false);
  data.set_view_state(in3D_);
  fill(data);
  environment_.send(CodeOf<CCPVPRequest>, event);
}

// ---- time

void BotPlayer::After(double seconds, std::function<void()> call) {
  environment_.after(std::max(seconds, 0.0),
                     [number = std::weak_ptr(turnNumber_), turn = *turnNumber_, call = std::move(call)] {
                       if (const auto current = number.lock(); current && *current == turn) call();
                     });
}

/// Runs the planned steps, and runs them faster if the turn would end before the last one.
void BotPlayer::RunPlan(size_t step) {
  if (step == 0) {
    double totalSeconds = 0;
    for (const Step& planned : plan_) totalSeconds += planned.seconds * style_.slowness;
    const double secondsLeft = double(turnEndTime_ - environment_.now()) / 1000 - kUnusedTime;
    pauseFactor_ = totalSeconds > secondsLeft ? std::max(secondsLeft, 0.0) / totalSeconds : 1;
  }
  if (step >= plan_.size()) return;
  After(plan_[step].seconds * style_.slowness * pauseFactor_, [=, this] {
    plan_[step].call();
    RunPlan(step + 1);
  });
}
