#include "match/ComputerTurn.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "match/PlaySceneCtr.h"

namespace {
constexpr float kThinkTime = 2, kPracticeTime = 2;  // s
constexpr float kBallStep = 10;                     // mm per step, for the ball in hand
}  // namespace

void ComputerTurn::Start() {
  match.Computer().EnterThink();
  phase = Phase::Think;
  timeLeft = match.computerPlaysBoth ? 0 : kThinkTime;
  ChooseLookAngles();
}

/// Chooses two balls at which the cue points while the computer thinks: the lowest two in 9-ball, otherwise
/// the two that are nearest to the aim line.
void ComputerTurn::ChooseLookAngles() {
  const auto& balls = match.M_PoolTable().balls;
  const unsigned left = match.ballsLeft.OfPlayer(match.CurPlayId());
  const bool inOrder = GameData::Instance().poolData.Is9BallMode();
  std::fill(std::begin(lookAngles), std::end(lookAngles), match.aim.angle);
  float costs[] = {1e9f, 1e9f};  // of the two chosen balls
  for (const auto& ball : balls) {
    if (ball.id == 0 || !(left >> ball.id & 1)) continue;
    const float angle = glm::degrees(std::atan2(ball.y - balls[0].y, ball.x - balls[0].x));
    const float cost = inOrder ? float(ball.id) : std::abs(CueAim::ShortestTurn(match.aim.angle, angle));
    if (cost < costs[0]) {
      costs[1] = std::exchange(costs[0], cost);
      lookAngles[2] = std::exchange(lookAngles[1], angle);
    } else if (cost < costs[1]) {
      costs[1] = cost;
      lookAngles[2] = angle;
    }
  }
}

void ComputerTurn::LookAround() {
  constexpr float kDelay = 0.3f, kSwingTime = 0.7f, kPause = 0.2f;  // s
  if (!match.aim.shown || match.computerPlaysBoth) return;
  if (match.OrbitCamera()) return;  // in the 3D view, the camera would turn with the cue
  const float t = kThinkTime - timeLeft - kDelay;
  float angle = lookAngles[0];
  for (int i = 0; i < 2; ++i) {
    const float progress = std::clamp((t - float(i) * (kSwingTime + kPause)) / kSwingTime, 0.0f, 1.0f);
    angle += CueAim::ShortestTurn(lookAngles[i], lookAngles[i + 1]) * glm::smoothstep(0.0f, 1.0f, progress);
  }
  match.PointCue(angle);
}

void ComputerTurn::Update(float dt) {
  switch (phase) {
    case Phase::Think:
      LookAround();
      timeLeft -= dt;
      if (timeLeft <= 0) Think();
      return;
    case Phase::PutBall:
      return PutBall();
    case Phase::Aim:
      return Aim(dt);
    case Phase::Shoot:
      return Pull(dt);
    case Phase::None:
      return;
  }
}

void ComputerTurn::Think() {
  using Next = pool::PoolAIBase::Next;
  phase = Phase::None;
  const Next next = match.Computer().HandleThink();
  if (next == Next::None) return;  // after the player's push-out, the computer has handed the turn back
  // Pocket -1: the computer has found no pot. Then it calls pocket 0.
  if (next == Next::PickPocket)
    match.pocketCall.PickTargetPocket(std::max(match.Computer().targetPocketId, 0));
  if (!match.IsBallInHand()) return StartAim();
  phase = Phase::PutBall;
  match.tableTouch.PickUpBall();
}

void ComputerTurn::PutBall() {
  auto& ball = match.M_PoolTable().balls[0];
  const float x = match.Computer().getTarX(), y = match.Computer().getTarY();
  const float distance = std::hypot(x - ball.x, y - ball.y);
  if (distance >= kBallStep && !match.computerPlaysBoth) {
    const float fraction = kBallStep / distance;
    ball.SetPosition(ball.x + (x - ball.x) * fraction, ball.y + (y - ball.y) * fraction);
    return match.Hud().UpdateMoveBallPos(match.CueBallPixel());
  }
  ball.SetPosition(x, y);
  match.Listener().BallMoved();
  match.Listener().TableReleased();  // in an online match, sends the ball's last position
  match.tableTouch.PutDownBall();
  match.PlaySound(SoundManager::putBall_ID, 1);
  StartAim();
}

void ComputerTurn::StartAim() {
  phase = Phase::Aim;
  timeLeft = match.computerPlaysBoth ? 0 : kPracticeTime;
  auto& ai = match.Computer();
  ai.aimAngle = match.aim.angle;
  const CameraSF* orbit = match.OrbitCamera();
  if (!orbit) return;
  // The farther away the pocket, the flatter the view. For a pocket nearer than `kNear`, `targetPitch` keeps
  // its value from the last shot.
  constexpr float kNear = 0.4f * pool::PoolRule::TABLE_WIDTH, kFar = pool::PoolRule::TABLE_WIDTH;
  constexpr float kNearPitch = 40;  // degrees
  ai.pitch = orbit->Pitch();
  if (ai.targetPocketId >= 0) {
    const auto& ball = match.M_PoolTable().balls[0];
    const auto pocket = match.M_PoolRule()->getHolePos(ai.targetPocketId);
    const float distance = std::hypot(pocket.x - ball.x, pocket.y - ball.y);
    const float nearness = std::max(0.0f, (kFar - distance) / (kFar - kNear));
    if (distance > kNear) ai.targetPitch = orbit->minPitch + (kNearPitch - orbit->minPitch) * nearness;
  }
  ai.targetPitch = std::clamp(ai.targetPitch, orbit->minPitch, orbit->maxPitch);
}

/// Turns the cue fast at first, then slower and slower, and the last degree in very small steps.
void ComputerTurn::Aim(float dt) {
  constexpr float kFastSpeed = 150;    // degrees per second; half of that in the 3D view
  constexpr float kSlowRange = 10;     // degrees before the target
  constexpr float kSlowRate = 2;       // 1/s: multiplies the remaining turn
  constexpr float kLastSteps = 0.02f;  // degrees per step
  auto& ai = match.Computer();
  CameraSF* orbit = match.OrbitCamera();
  const float target = ai.getAngle();
  const float remainingTurn = CueAim::ShortestTurn(ai.aimAngle, target);
  const float remainingDegrees = std::abs(remainingTurn), sign = remainingTurn < 0 ? -1 : 1;
  if (match.computerPlaysBoth || remainingDegrees <= 0.1f) {
    ai.aimAngle = target;
    MovePracticeStrokes();
    timeLeft -= dt;
    if (timeLeft < 0) {
      phase = Phase::Shoot;
      ai.aiStrength = 0;
      match.Hud().AI_Pull_Start();
    }
  } else if (remainingDegrees > kSlowRange + 1) {  // + 1: more than any rounding error after the fast turn
    const bool arrives = dt > (remainingDegrees - kSlowRange) / kFastSpeed;
    ai.aimAngle =
        arrives ? target - kSlowRange * sign : ai.aimAngle + sign * kFastSpeed * (orbit ? 0.5f : 1) * dt;
  } else if (remainingDegrees > 1) {
    ai.aimAngle = target - (1 - kSlowRate * std::min(dt, 0.25f)) * remainingTurn;
  } else {
    ai.aimAngle += kLastSteps * sign;
  }
  match.PointCue(ai.aimAngle);
  if (!orbit) return;
  ai.pitch += (ai.targetPitch - ai.pitch) * std::min(dt, 1.0f);
  orbit->IdealPitch(ai.pitch);
}

void ComputerTurn::MovePracticeStrokes() {
  constexpr float kDelay = 0.25f, kStrokeTime = 0.75f;  // s
  constexpr float kPracticePull = 0.16f;                // fraction of a full pull
  if (match.computerPlaysBoth) return;
  const float strokesDone = (kPracticeTime - timeLeft - kDelay) / kStrokeTime;
  const float swing = strokesDone > 0 && strokesDone < 2 ? std::sin(strokesDone * glm::pi<float>()) : 0;
  match.aim.pull = kPracticePull * swing * swing;
  match.Hud().AI_Pull(match.aim.pull);
}

void ComputerTurn::Pull(float dt) {
  auto& ai = match.Computer();
  const float strength = ai.getStrength();
  if (ai.aiStrength < strength && !match.computerPlaysBoth) {
    // The harder the shot, the faster the pull.
    ai.aiStrength += dt * std::max(strength / 10000, 0.1f) * Var::MAX_STRENGTH;
    const auto& data = GameData::Instance().poolData;
    match.aim.pull = data.GetCueStrength_Unit(match.CueId(/*isSelf=*/false), ai.aiStrength, /*level=*/0);
    return match.Hud().AI_Pull(match.aim.pull);
  }
  phase = Phase::None;
  match.turn.Strike({.strength = strength, .angle = ai.getAngle()});
}
