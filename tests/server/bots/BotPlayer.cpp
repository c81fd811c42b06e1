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

using pool::PoolMath;
using pool::PoolRule;

namespace {

constexpr int kRunning = 1;           // CCSyncData.game_state
constexpr double kSpare = 4;          // s that remain unused at the end of a turn
constexpr double kShotGraceTime = 2;  // s that the opponent's last shot may take to arrive
constexpr float kHeadSpotX = -705;    // mm: position of the cue ball for the break
constexpr float kApexX = 505;         // mm: position of the first ball of the rack

template <class M>
const M* As(const google::protobuf::Message& message) {
  return dynamic_cast<const M*>(&message);
}

}  // namespace

BotPlayer::BotPlayer(World world, const CCPlayer& self, const CCPlayer& opponent, int modeId,
                     const Temper& temper, uint64_t seed)
    : world_(std::move(world)),
      temper_(temper),
      id_(self.id()),
      opponentId_(opponent.id()),
      cue_(self.asset_data().cue_id()),
      strongest_(GameData::Instance().poolData.GetCueStrength(cue_, 1, 0)),
      chance_(seed) {
  const auto* mode = VsModeData::GetVsModeDataById(modeId);
  isNineBall_ = mode && mode->IsNineBall();
  in3D_ = mode && mode->IsOnlyIn3dView();
  if (isNineBall_) {
    rule_ = std::make_unique<pool::NineBallVsRule>();
    mind_ = std::make_unique<pool::PoolAI9Ball>(table_, *this);
  } else {
    rule_ = std::make_unique<pool::EightBallVsRule>();
    mind_ = std::make_unique<pool::PoolAI8Ball>(table_, *this);
  }
  rule_->SetListener(this);
  rule_->SetContext(this);
  rule_->isBallPosFromNet = true;
  table_.setRule(rule_.get());
  State().rule = mode ? mode->m_Rule : 0;
  mind_->SetAILv(true, 0, strongest_, temper_.skill);
  mind_->random = pool::PoolRandom(seed + 1);
}

// ---- the rounds

void BotPlayer::Rack(const CCSyncData& table) {
  rule_->SetCCBalls(ProtoHelper::BallPlaces(table.ball_pos()));
  table_.reset();
}

/// Takes over the table for the next round, without the data of the last shot.
void BotPlayer::Take(const CCSyncData& table) {
  table_.SetBalls(ProtoHelper::BallPlaces(table.ball_pos()));
  for (auto& ball : table_.balls) ball.Reset(false);
  table_.isFirstShoot = table.self_player_status().once_game_statis().shoot_cnt() +
                            table.oppo_player_status().once_game_statis().shoot_cnt() ==
                        0;
  auto& round = State();
  round.state = PoolRule::STATE_WAITING;
  round.currentPlayer = table.turn() - 1;
  round.campstate = table.camp();
  round.combo = table.comb();
  round.isFreeBall = table.free_ball_state() >= 0;
  round.pushOutState = table.pushout_state();
  rule_->SetStateToNextRound(round);
}

void BotPlayer::Begin(const CCSyncData& table) {
  Rack(table);
  Take(table);
  Prepare();
}

void BotPlayer::Return(const CCSyncData& table) {
  Rack(table);
  Take(table);
  const auto& self = table.self_player_status();
  const auto& shot = table.shoot_status();
  if (table.round_end_time() < 0) {
    if (self.round_prepare_state() == 0) Prepare();
  } else if (!shot.has_shooted() || self.rrs().confirm_state() == 0) {
    BeginTurn(table.round_end_time());
  } else if (self.rrs().confirm_state() == 1) {
    Strike(shot);
  } else {
    isStruck_ = true;
    Send(self.rrs());
  }
}

void BotPlayer::Hear(int code, const google::protobuf::Message& message) {
  if (const auto* prepared = As<CCRoundPrepareResponse>(message)) {
    if (prepared->result() != Var::RESULT_OK) return;
    State().currentPlayer = prepared->turn() - 1;
    BeginTurn(prepared->round_end_time());
  } else if (const auto* shot = As<CCPvpNewShootResponse>(message)) {
    Watch(shot->request().shoot_status());
  } else if (const auto* settled = As<CCRoundResultResponse>(message)) {
    if (settled->result() != Var::RESULT_OK || settled->rrr_state() != 1) return;
    Take(settled->sync_data());
    if (settled->sync_data().game_state() == kRunning) Prepare();
  } else if (const auto* answer = As<CCNewShootResponse>(message)) {
    if (answer->result() != 22) return;  // 22: the server has a different table
    Return(answer->sync_data());
  } else if (const auto* event = As<CCPVPResponse>(message)) {
    Hear(*event);
  } else if (As<CCWinResponse>(message)) {
    ++*turn_;
  }
}

/// Handles only what changes the table. If the opponent hands back the shot, no report is needed: the server
/// decides the round.
void BotPlayer::Hear(const CCPVPResponse& event) {
  if (event.type() == Var::TYPE_SWITCHVIEW_BTN) in3D_ = event.data().view_state() != 0;
  const bool isTheirs = State().currentPlayer != 0 && !isStruck_;
  if (event.type() == Var::TYPE_PUSHOUT && isTheirs) rule_->onPushOut(State());
}

void BotPlayer::Prepare() {
  ++*turn_;
  CCRoundPrepareRequest ready;
  ready.set_uid(id_);
  world_.say(86, ready);
}

void BotPlayer::BeginTurn(int64_t end) {
  ++*turn_;
  end_ = end;
  isStruck_ = false;
  State().state = PoolRule::STATE_WAITING;
  const double left = double(end - world_.now()) / 1000;
  const bool isOwn = State().currentPlayer == 0;
  After(isOwn ? left : left + kShotGraceTime, [this] { TimeOver(); });
  if (!isOwn) return Turn(aim_, false);
  if (!std::exchange(dawdles, false)) After((0.6 + 1.2 * Chance()) * temper_.pace, [this] { Think(); });
}

void BotPlayer::TimeOver() {
  if (State().state != PoolRule::STATE_WAITING || isStruck_) return;
  rule_->onTimeOver(State(), table_.balls);
  Report();
}

void BotPlayer::Watch(const CCShootStatus& shot) {
  if (State().currentPlayer == 0 || isStruck_) return;
  aim_ = shot.aim_angle();
  Strike(shot);
}

/// Simulates a shot. Both players do so, with the same balls and the same numbers.
void BotPlayer::Strike(const CCShootStatus& shot) {
  ++*turn_;
  isStruck_ = true;
  const bool own = State().currentPlayer == 0;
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
    Report();
    if (isLast) return;  // the bot comments on the match instead
    onMoment(own      ? fouled   ? OwnFoul
                        : potted ? OwnPots
                                 : OwnMiss
             : fouled ? TheirFoul
             : potted ? TheirPots
                      : TheirMiss);
  });
}

void BotPlayer::Report() {
  isStruck_ = true;
  pool::SpecStat::stat(State());
  Send(ProtoHelper::CreateCCRoundResultStatus(table_.balls, State(), State().state));
}

void BotPlayer::Send(const CCRoundResultStatus& result) {
  CCRoundResultRequest report;
  report.set_uid(id_);
  *report.mutable_rrs() = result;
  world_.say(87, report);
}

// ---- the bot's turn

int BotPlayer::BallsLeft(int player) const {
  const bool decided = isNineBall_ || State().campstate >= PoolRule::CAMP_STATE_SOLIDE_COLOR;
  if (!decided) return 8;
  const bool solids = (State().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR) == (player == 0);
  return int(std::ranges::count_if(table_.balls, [=, this](const pool::PoolBall& ball) {
    if (ball.id == 0 || !ball.isAvailable) return false;
    return isNineBall_ || ball.id == 8 || (ball.id < 8) == solids;
  }));
}

/// Whether the player must call the pocket, for the last ball.
bool BotPlayer::MustCall() const { return pool::VSRule::IsCallPocketBall(State()) && BallsLeft() == 1; }

void BotPlayer::Think() {
  isPlacing_ = State().isFreeBall || State().campstate == PoolRule::CAMP_STATE_BREAKOFF;
  spin_ = 0;
  look_ = 20 + 18 * Chance();
  mind_->EnterThink();
  const auto next = mind_->HandleThink();
  if (next == pool::PoolAIBase::Next::None) return;  // the bot has handed back the turn
  plan_.clear();
  State().callPocket_HoleId = -1;
  if (MustCall()) {
    const int pocket = std::max(mind_->GetTargetPocketId(), 0);
    State().callPocket_HoleId = pocket;
    Then(0.5 + Chance(),
         [=, this] { Show(Var::TYPE_PICKPOCKET_END, [=](auto& data) { data.set_targetpocketid(pocket); }); });
  }
  goal_ = {mind_->getAngle(), mind_->getStrength(), mind_->getTarX(), mind_->getTarY()};
  if (table_.isFirstShoot) ThinkOfBreak();
  if (isPlacing_) CarryBall();
  Aim();
  if (Chance() < temper_.spin && !table_.isFirstShoot) ChooseSpin();
  Pull();
  Play(0);
}

/// Chooses the break: into the rack, at almost full strength.
void BotPlayer::ThinkOfBreak() {
  goal_.x = kHeadSpotX;
  goal_.y = Chance() < 0.5f ? table_.balls[0].y : (Chance() - 0.5f) * 400;
  const float off = (Chance() - 0.5f) * (5 - float(temper_.skill)) * 0.4f;
  goal_.angle = PoolMath::Atan2Deg(-goal_.y, kApexX - goal_.x) + off;
  goal_.strength = strongest_ * (0.9f + 0.1f * Chance());
}

void BotPlayer::CarryBall() {
  const float fromX = table_.balls[0].x, fromY = table_.balls[0].y;
  const float way = std::hypot(goal_.x - fromX, goal_.y - fromY);
  // The bot always touches the ball: before that, the opponent sees no cue.
  Then(0.4, [this] { Show(Var::TYPE_FREEBALL_SELECTED); });
  const int moves = way < 1 ? 0 : 2 + int(way / 400);
  for (int i = 1; i <= moves; i++) {
    // Not in a straight line, and slower toward the end
    const float part = std::sqrt(float(i) / float(moves)), bend = i < moves ? (Chance() - 0.5f) * 60 : 0;
    const float x = fromX + (goal_.x - fromX) * part, y = fromY + (goal_.y - fromY) * part + bend;
    Then(0.5, [=, this] {
      table_.balls[0].SetPosition(x, y);
      Show(Var::TYPE_FREEBALL_MOVE,
           [this](auto& data) { *data.mutable_ball_pos() = ProtoHelper::CreateCCBalls(table_.balls); });
    });
  }
  Then(0.3, [this] { Show(Var::TYPE_FREEBALL_SELECTED_CANCLE); });
}

/// Plans how the cue turns: toward the target, past it, back, and a last fine correction.
void BotPlayer::Aim() {
  const float side = Chance() < 0.5f ? 1 : -1;
  if (Chance() < temper_.doubt) {
    const float other = AngleToAnyBall();
    Then(0.4, [=, this] { Turn(other, false); });
    Then(1 + Chance(), [] {});
  }
  const float wide = side * (4 + 12 * Chance()), narrow = -side * (0.8f + 2 * Chance());
  Then(0.3, [=, this] { Turn(goal_.angle + wide, false); });
  Then(0.7 + 0.6 * Chance(), [=, this] { Turn(goal_.angle + narrow, false); });
  if (Chance() < 0.7f) Then(0.8, [=, this] { Turn(goal_.angle - narrow * 0.2f, true); });
  Then(0.6 + 0.8 * Chance(), [this] { Turn(goal_.angle, true); });
  Then(0.5 + 1.2 * Chance(), [] {});  // a last look before the shot
}

float BotPlayer::AngleToAnyBall() {
  std::vector<const pool::PoolBall*> targets;
  for (const auto& ball : table_.balls)
    if (ball.isAvailable && rule_->isAvailableTarget(State(), table_.balls, ball.id))
      targets.push_back(&ball);
  if (targets.empty()) return goal_.angle;
  const auto& ball = *targets[size_t(chance_.Range(0, int(targets.size())))];
  return PoolMath::Atan2Deg(ball.y - table_.balls[0].y, ball.x - table_.balls[0].x);
}

/// Hits the cue ball above or below its middle. The aim stays the same, only the cue ball's path after the
/// hit changes.
void BotPlayer::ChooseSpin() {
  const float spin = (Chance() < 0.6f ? 1.0f : -1.0f) * (0.2f + 0.3f * Chance());
  const auto at = [this](float part) {
    return [=, this](CCGameData& data) {
      data.set_aimpx(0);
      data.set_aimpy(-spin_ * part);  // on the disc, up is positive
    };
  };
  Then(0.5, [this] { Show(Var::TYPE_ADJUST_SPIN_SHOW); });
  Then(0.6, [=, this] {
    spin_ = spin;
    Show(Var::TYPE_ADJUST_SPIN, at(0.6f));
  });
  Then(0.7, [=, this] { Show(Var::TYPE_ADJUST_SPIN_CLOSE, at(1)); });
}

void BotPlayer::Pull() {
  const auto pull = [this](float part) {
    return [=, this] {
      Show(Var::TYPE_ADJUST_STRENGTH, [=, this](auto& data) {
        data.set_strength(goal_.strength / strongest_ * part);
        data.set_aimangle(aim_);
      });
    };
  };
  Then(0.3, pull(0.35f));
  Then(0.5, pull(0.8f + 0.4f * Chance()));
  Then(0.5, pull(1));
  Then(0.2 + 0.4 * Chance(), [this] { Shoot(); });
}

void BotPlayer::Shoot() {
  // With spin, the same pull gives the ball less speed.
  const float strength = std::min(goal_.strength / (1 - std::fabs(spin_) / 2), strongest_);
  CCNewShootRequest request;
  request.set_uid(id_);
  request.set_is_ai(false);
  *request.mutable_shoot_status() = ProtoHelper::CreateCCShootStatus(
      cue_, true, goal_.angle, 0, spin_, strength, table_.balls, State().callPocket_HoleId);
  shots_++;
  const int now = *turn_;
  world_.say(84, request);
  if (*turn_ == now) Strike(request.shoot_status());  // otherwise the server has already corrected the table
}

void BotPlayer::AI_PushOut() {
  rule_->onPushOut(State());
  Show(Var::TYPE_PUSHOUT);
}

void BotPlayer::AI_GiveUp() {
  Show(Var::TYPE_GIVEUPSTROKE);
  rule_->giveUpStrick(State(), table_.balls);
  Report();
}

// ---- what the opponent sees

void BotPlayer::Turn(float angle, bool fine) {
  aim_ = std::remainder(angle, 360.0f);
  const bool isOwnTurn = State().currentPlayer == 0;
  if (in3D_ && isOwnTurn) {
    return Show(fine ? Var::TYPE_FIND_ADJUST_ANGLE_3D : Var::TYPE_ADJUST_ANGLE_3D, [this](auto& data) {
      data.set_idealyaw(aim_);
      data.set_idealpitch(look_);
    });
  }
  // A bot that only watches sends the cue's direction once, so that both players see the same.
  const int type = !isOwnTurn ? Var::TYPE_QUICK_ADJUST_ANGLE
                   : fine     ? Var::TYPE_FINE_ADJUST_ANGLE
                              : Var::TYPE_ADJUST_ANGLE;
  Show(type, [=, this](auto& data) {
    data.set_aimangle(aim_);
    data.set_strength(fine ? 0 : 1);
    data.set_aimpx(0);
    data.set_aimpy(0);
    *data.mutable_ball_pos() = ProtoHelper::CreateCCBalls(table_.balls);
  });
}

void BotPlayer::Show(int type, const std::function<void(CCGameData&)>& fill) {
  CCPVPRequest event;
  event.set_user_id(id_);
  event.set_oppo_id(opponentId_);
  event.set_type(type);
  event.set_round_state(State().state);
  CCGameData& data = *event.mutable_data();
  for (const auto set : {&CCGameData::set_aimangle, &CCGameData::set_aimpx, &CCGameData::set_aimpy,
                         &CCGameData::set_strength, &CCGameData::set_idealyaw, &CCGameData::set_idealpitch})
    (data.*set)(-1);
  data.set_isai(false);
  data.set_view_state(in3D_);
  fill(data);
  world_.say(3, event);
}

// ---- time

void BotPlayer::After(double seconds, std::function<void()> act) {
  world_.after(std::max(seconds, 0.0), [turn = std::weak_ptr(turn_), now = *turn_, act = std::move(act)] {
    if (const auto still = turn.lock(); still && *still == now) act();
  });
}

/// Runs the planned steps, and runs them faster if the turn would end before the last one.
void BotPlayer::Play(size_t step) {
  if (step == 0) {
    double all = 0;
    for (const Step& planned : plan_) all += planned.seconds * temper_.pace;
    const double left = double(end_ - world_.now()) / 1000 - kSpare;
    hurry_ = all > left ? std::max(left, 0.0) / all : 1;
  }
  if (step >= plan_.size()) return;
  After(plan_[step].seconds * temper_.pace * hurry_, [=, this] {
    plan_[step].act();
    Play(step + 1);
  });
}
