#include "match/BestShot.h"

#include <algorithm>

#include "data/match/Verify.h"
#include "pool/ShotFinder.h"

namespace {
// Values of a shot, see Evaluate. If the player continues, the value is 10 to 20: the straighter the next
// pot, the higher.
constexpr float kWon = 100, kContinues = 10, kFouled = -10;
}  // namespace

BestShot::BestShot(const pool::PoolTable& table, int contest, float maxStrength)
    : table_(table), contest_(contest), maxStrength_(maxStrength) {}

BestShot::Stroke BestShot::Find(Stroke fallback) const {
  fallback.strength = std::min(fallback.strength, maxStrength_);
  const auto& balls = table_.balls;
  // All direct pots, even with a cut of nearly 90 degrees.
  std::vector<pool::ShotFinder::Shot> pots;
  pool::ShotFinder finder(balls);
  for (const pool::PoolBall& ball : balls)
    for (int point = 0; point < pool::ShotFinder::kAimPoints; ++point)
      if (MayHit(balls, table_.roundstate.campstate, ball.id))
        if (const auto pot = finder.checkStraightPot(ball.id, point, /*cosda=*/0)) pots.push_back(*pot);
  constexpr size_t kMaxPots = 6;
  std::ranges::sort(pots, std::greater(), &pool::ShotFinder::Shot::cosda);  // the straightest first
  pots.resize(std::min(pots.size(), kMaxPots));
  // Also try the fallback with other strengths.
  pots.push_back({.angle = fallback.angle, .strength = fallback.strength});

  Stroke best = fallback;
  float bestValue = Evaluate(fallback);
  const auto consider = [&](float angle, float strength) {
    const Stroke stroke{angle, std::min(strength, maxStrength_)};
    if (const float value = Evaluate(stroke); value > bestValue) best = stroke, bestValue = value;
  };
  for (const auto& pot : pots)
    for (const float factor : {0.7f, 0.9f, 1.1f, 1.4f, 2.0f}) consider(pot.angle, pot.strength * factor);
  // If no straight pot works, try all directions. A bank shot may pot a ball, or at least avoid a foul.
  for (float angle = 0; bestValue < kContinues && angle < 360; angle += 2)
    for (const float factor : {0.2f, 0.45f, 1.0f}) consider(angle, maxStrength_ * factor);
  return best;
}

/// A finger never aims exactly, so this is the worst of three results: with the exact angle and strength,
/// with both slightly too low, and with both slightly too high.
float BestShot::Evaluate(Stroke stroke) const {
  constexpr float kAngleError = 0.02f, kStrengthError = 0.01f;  // degrees, fraction of the strength
  float worst = kWon;
  for (const float side : {0.0f, -1.0f, 1.0f}) {
    const auto shot = ProtoHelper::CreateCCShootStatus(
        /*cue_id=*/0, /*has_shooted=*/true, stroke.angle + side * kAngleError, /*aim_px=*/0, /*aim_py=*/0,
        stroke.strength * (1 + side * kStrengthError), table_.balls, /*target_pocket_id=*/-1);
    const auto answer = Verify::HandleRequest(
        ProtoHelper::CreateCCVerifyRequestStatus(shot, table_.roundstate, contest_, table_.isFirstShoot));
    const auto& result = answer.rrs();
    const int shooter = table_.roundstate.currentPlayer;
    const bool continues = result.turn() == shooter + 1;  // `turn` counts the players from 1, `win` from 0
    float value = 0;
    if (!answer.has_rrs() || result.win() == 1 - shooter) {
      value = -kWon;
    } else if (result.win() == shooter) {
      value = kWon;
    } else if (!continues) {
      value = result.fouled() ? kFouled : 0;
    } else {
      auto ballsAfter = table_.balls;
      for (const auto& place : ProtoHelper::BallPlaces(result.balls())) {
        ballsAfter[size_t(place.id)].SetPosition(place.x, place.y);
        ballsAfter[size_t(place.id)].isAvailable = place.available;
      }
      value = kContinues * (1 + StraightestPot(ballsAfter, result.camp()));
    }
    worst = std::min(worst, value);
  }
  return worst;
}

float BestShot::StraightestPot(std::span<const pool::PoolBall> balls, int camp) const {
  pool::ShotFinder finder(balls);
  float best = 0;
  for (const pool::PoolBall& ball : balls)
    for (int point = 0; point < pool::ShotFinder::kAimPoints; ++point)
      if (MayHit(balls, camp, ball.id))
        if (const auto pot = finder.checkStraightPot(ball.id, point, best)) best = pot->cosda;
  return best;
}

bool BestShot::MayHit(std::span<const pool::PoolBall> balls, int camp, int ball) const {
  auto round = table_.roundstate;
  round.campstate = camp;
  return ball > 0 && balls[size_t(ball)].isAvailable && table_.rule->isAvailableTarget(round, balls, ball);
}
