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
constexpr float kThink = 2, kHold = 2;  // s
constexpr float kCarry = 10;            // mm per step, for the ball in hand
}  // namespace

void ComputerTurn::Start() {
  match.Computer().EnterThink();
  phase = Phase::Think;
  time = match.computerPlaysBoth ? 0 : kThink;
  ChooseLooks();
}

/// Chooses two balls at which the cue points while the computer thinks: the lowest two in 9-ball, otherwise
/// the two that are nearest to the aim line.
void ComputerTurn::ChooseLooks() {
  const auto& balls = match.M_PoolTable().balls;
  const unsigned left = match.ballsLeft.Of(match.CurPlayId());
  const bool inOrder = GameData::Instance().poolData.Is9BallMode();
  std::fill(std::begin(looks), std::end(looks), match.aim.angle);
  float cost[] = {1e9f, 1e9f};
  for (const auto& ball : balls) {
    if (ball.id == 0 || !(left >> ball.id & 1)) continue;
    const float angle = glm::degrees(std::atan2(ball.y - balls[0].y, ball.x - balls[0].x));
    const float own = inOrder ? float(ball.id) : std::abs(CueAim::Between(match.aim.angle, angle));
    if (own < cost[0]) {
      cost[1] = std::exchange(cost[0], own);
      looks[2] = std::exchange(looks[1], angle);
    } else if (own < cost[1]) {
      cost[1] = own;
      looks[2] = angle;
    }
  }
}

void ComputerTurn::Look() {
  constexpr float kFirst = 0.3f, kSwing = 0.7f, kRest = 0.2f;  // s
  if (!match.aim.shown || match.computerPlaysBoth || match.Orbit())
    return;  // in the 3D view, the camera would turn with the cue
  const float t = kThink - time - kFirst;
  float angle = looks[0];
  for (int i = 0; i < 2; ++i) {
    const float part = std::clamp((t - float(i) * (kSwing + kRest)) / kSwing, 0.0f, 1.0f);
    angle += CueAim::Between(looks[i], looks[i + 1]) * glm::smoothstep(0.0f, 1.0f, part);
  }
  match.PointCue(angle);
}

void ComputerTurn::Update(float dt) {
  switch (phase) {
    case Phase::Think:
      Look();
      if ((time -= dt) <= 0) Think();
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
  if (next == Next::None) return;  // the computer has given the turn back to the other player
  if (next == Next::PickPocket)
    match.pocketCall.PickTargetPocket(std::max(match.Computer().targetPocketId, 0));
  if (!match.IsBallInHand()) return StartAim();
  phase = Phase::PutBall;
  match.tableTouch.Take();
}

void ComputerTurn::PutBall() {
  auto& ball = match.M_PoolTable().balls[0];
  const float x = match.Computer().getTarX(), y = match.Computer().getTarY();
  const float way = std::hypot(x - ball.x, y - ball.y);
  if (way >= kCarry && !match.computerPlaysBoth) {
    ball.SetPosition(ball.x + (x - ball.x) / way * kCarry, ball.y + (y - ball.y) / way * kCarry);
    return match.Hud().UpdateMoveBallPos(match.CueBallPixel());
  }
  ball.SetPosition(x, y);
  match.Listener().BallMoved();
  match.Listener().TableReleased();  // sends the whole movement at once
  match.tableTouch.Drop();
  match.PlaySound(SoundManager::putBall_ID, 1);
  StartAim();
}

void ComputerTurn::StartAim() {
  phase = Phase::Aim;
  time = match.computerPlaysBoth ? 0 : kHold;
  auto& ai = match.Computer();
  ai.aimAngle = match.aim.angle;
  const CameraSF* orbit = match.Orbit();
  if (!orbit) return;
  // The farther away the pocket, the flatter the view.
  const float flattest = orbit->minPitch, middle = 0.4f * pool::PoolRule::TABLE_WIDTH;
  ai.pitch = orbit->Pitch();
  if (ai.targetPocketId >= 0) {
    const auto& ball = match.M_PoolTable().balls[0];
    const auto pocket = match.M_PoolRule()->getHolePos(ai.targetPocketId);
    const float far = std::hypot(pocket.x - ball.x, pocket.y - ball.y) - middle;
    if (far > 0)
      ai.targetPitch =
          flattest + (40 - flattest) * std::max(0.0f, 1 - far / (0.6f * pool::PoolRule::TABLE_WIDTH));
  }
  ai.targetPitch = std::clamp(ai.targetPitch, orbit->minPitch, orbit->maxPitch);
}

void ComputerTurn::Aim(float dt) {
  auto& ai = match.Computer();
  CameraSF* orbit = match.Orbit();
  const float target = ai.getAngle();
  const float rest = CueAim::Between(ai.aimAngle, target), gap = std::abs(rest), way = rest < 0 ? -1 : 1;
  if (match.computerPlaysBoth || gap <= 0.1f) {
    ai.aimAngle = target;
    Practise();
    if ((time -= dt) < 0) {
      phase = Phase::Shoot;
      ai.aiStrength = 0;
      match.Hud().AI_Pull_Start();
    }
  } else if (gap > 11) {  // fast at first: 150 degrees per second, or half of that in the 3D view
    ai.aimAngle =
        dt > (gap - 10) / 150 ? target - 10 * way : ai.aimAngle + way * 150 * (orbit ? 0.5f : 1) * dt;
  } else if (gap > 1) {  // then slower and slower
    ai.aimAngle = target - (1 - 2 * std::min(dt, 0.25f)) * rest;
  } else {  // the last degree in very small steps
    ai.aimAngle += 0.02f * way;
  }
  match.PointCue(ai.aimAngle);
  if (!orbit) return;
  ai.pitch += (ai.targetPitch - ai.pitch) * std::min(dt, 1.0f);
  orbit->IdealPitch(ai.pitch);
}

/// Makes two short practice strokes that don't touch the ball.
void ComputerTurn::Practise() {
  constexpr float kFirst = 0.25f, kStroke = 0.75f, kWay = 0.16f;  // s, s, fraction of a full pull
  if (match.computerPlaysBoth) return;
  const float strokes = (kHold - time - kFirst) / kStroke;
  const float swing = strokes > 0 && strokes < 2 ? std::sin(strokes * glm::pi<float>()) : 0;
  match.aim.pull = kWay * swing * swing;
  match.Hud().AI_Pull(match.aim.pull);
}

void ComputerTurn::Pull(float dt) {
  auto& ai = match.Computer();
  const float strength = ai.getStrength();
  if (ai.aiStrength < strength && !match.computerPlaysBoth) {
    ai.aiStrength += dt * std::max(strength / 10000, 0.1f) * Var::MAX_STRENGTH;
    const auto& data = GameData::Instance().poolData;
    match.aim.pull = data.GetCueStrength_Unit(match.CueId(false), ai.aiStrength, 0);
    return match.Hud().AI_Pull(match.aim.pull);
  }
  phase = Phase::None;
  match.turn.Strike({.strength = strength, .angle = ai.getAngle()});
}
