#include "match/ComputerTurn.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "match/PlaySceneCtr.h"

namespace {
constexpr float kThink = 2, kHold = 2;  // s
constexpr float kCarry = 10;            // mm that the cue ball is moved in a step
}  // namespace

void ComputerTurn::Start() {
  match.m_PoolAI->EnterThink();
  phase = Phase::Think;
  time = match.selfPlaying ? 0 : kThink;
}

void ComputerTurn::Update(float dt) {
  switch (phase) {
    case Phase::Think:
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
  const Next next = match.m_PoolAI->HandleThink();
  if (next == Next::None) return;  // it gave the turn back, and the other player's has begun
  if (next == Next::PickPocket) match.PickTargetPocket(std::max(match.m_PoolAI->targetPocketId, 0));
  if (!match.IsAIFreeBall()) return StartAim();
  phase = Phase::PutBall;
  match.tableTouch.Take();
}

void ComputerTurn::PutBall() {
  auto& ball = match.m_PoolTable.balls[0];
  const float x = match.m_PoolAI->getTarX(), y = match.m_PoolAI->getTarY();
  const float way = std::hypot(x - ball.x, y - ball.y);
  if (way >= kCarry && !match.selfPlaying) {
    ball.SetPosition(ball.x + (x - ball.x) / way * kCarry, ball.y + (y - ball.y) / way * kCarry);
    return match.hud_->UpdateMoveBallPos(match.CueBallPixel());
  }
  ball.SetPosition(x, y);
  match.tableTouch.Drop();
  StartAim();
}

void ComputerTurn::StartAim() {
  phase = Phase::Aim;
  time = match.selfPlaying ? 0 : kHold;
  auto& ai = *match.m_PoolAI;
  ai.aimAngle = match.aim.angle;
  const CameraSF* orbit = match.Orbit();
  if (!orbit) return;
  // The farther the pocket, the flatter the look.
  const float flattest = orbit->minPitch, middle = 0.4f * pool::PoolRule::TABLE_WIDTH;
  ai.pitch = orbit->Pitch();
  if (ai.targetPocketId >= 0) {
    const auto& ball = match.m_PoolTable.balls[0];
    const auto pocket = match.m_PoolRule->getHolePos(ai.targetPocketId);
    const float far = std::hypot(pocket.x - ball.x, pocket.y - ball.y) - middle;
    if (far > 0)
      ai.targetPitch =
          flattest + (40 - flattest) * std::max(0.0f, 1 - far / (0.6f * pool::PoolRule::TABLE_WIDTH));
  }
  ai.targetPitch = std::clamp(ai.targetPitch, orbit->minPitch, orbit->maxPitch);
}

void ComputerTurn::Aim(float dt) {
  auto& ai = *match.m_PoolAI;
  CameraSF* orbit = match.Orbit();
  const float target = ai.getAngle();
  const float rest = CueAim::Between(ai.aimAngle, target), gap = std::abs(rest), way = rest < 0 ? -1 : 1;
  if (match.selfPlaying || gap <= 0.1f) {
    ai.aimAngle = target;
    if ((time -= dt) < 0) {
      phase = Phase::Shoot;
      ai.aiStrength = 0;
      match.hud_->AI_Pull_Start();
    }
  } else if (gap > 11) {  // a sweep at 150 degrees a second,
    ai.aimAngle =
        dt > (gap - 10) / 150 ? target - 10 * way : ai.aimAngle + way * 150 * (orbit ? 0.5f : 1) * dt;
  } else if (gap > 1) {  // a correction that slows down,
    ai.aimAngle = target - (1 - 2 * std::min(dt, 0.25f)) * rest;
  } else {  // and a last hair
    ai.aimAngle += 0.02f * way;
  }
  if (!orbit) {
    match.aim.angle = CueAim::Between(0, ai.aimAngle);
    return;
  }
  orbit->IdealYaw(ai.aimAngle);
  ai.pitch += (ai.targetPitch - ai.pitch) * std::min(dt, 1.0f);
  orbit->IdealPitch(ai.pitch);
}

void ComputerTurn::Pull(float dt) {
  auto& ai = *match.m_PoolAI;
  const float strength = ai.getStrength();
  if (ai.aiStrength < strength && !match.selfPlaying) {
    ai.aiStrength += dt * std::max(strength / 10000, 0.1f) * Var::MAX_STRENGTH;
    const auto& data = GameData::Instance().poolData;
    match.aim.pull = data.GetCueStrength_Unit(match.CueId(false), ai.aiStrength, 0);
    return match.hud_->AI_Pull(match.aim.pull);
  }
  phase = Phase::None;
  match.hud_->AI_Pull_Over();
  match.Strike({.strength = strength, .angle = ai.getAngle()});
}
