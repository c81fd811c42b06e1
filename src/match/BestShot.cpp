#include "match/BestShot.h"

#include <algorithm>

#include "data/match/Verify.h"
#include "pool/ShotFinder.h"

namespace {
constexpr float kWon = 100, kGoesOn = 10, kFouled = -10;  // what a shot is worth
}

BestShot::BestShot(const pool::PoolTable& table, int mode, float strongest)
    : table_(table), mode_(mode), strongest_(strongest) {}

BestShot::Stroke BestShot::Find(Stroke plain) const {
  plain.strength = std::min(plain.strength, strongest_);
  const auto& balls = table_.balls;
  std::vector<pool::ShotFinder::Shot> pots;
  pool::ShotFinder finder(balls);
  for (const pool::PoolBall& ball : balls)
    for (int point = 0; point < pool::ShotFinder::kAimPoints; ++point)
      if (MayHit(balls, table_.roundstate.campstate, ball.id))
        if (const auto pot = finder.checkStraightPot(ball.id, point, 0)) pots.push_back(*pot);
  constexpr size_t kPots = 6;
  std::ranges::sort(pots, std::greater(), &pool::ShotFinder::Shot::cosda);
  pots.resize(std::min(pots.size(), kPots));
  pots.push_back({.angle = plain.angle, .strength = plain.strength});

  Stroke best = plain;
  float worth = WorthOf(plain);
  const auto consider = [&](float angle, float strength) {
    const Stroke stroke{angle, std::min(strength, strongest_)};
    if (const float own = WorthOf(stroke); own > worth) best = stroke, worth = own;
  };
  for (const auto& pot : pots)
    for (const float part : {0.7f, 0.9f, 1.1f, 1.4f, 2.0f}) consider(pot.angle, pot.strength * part);
  // If no straight pot works, try all directions. A bank shot may pot a ball, or at least avoid a foul.
  for (float angle = 0; worth < kGoesOn && angle < 360; angle += 2)
    for (const float part : {0.2f, 0.45f, 1.0f}) consider(angle, strongest_ * part);
  return best;
}

/// Returns what a shot is worth. A finger never aims exactly, so this is the worst of three results: with the
/// exact values, and slightly off to either side.
float BestShot::WorthOf(Stroke stroke) const {
  constexpr float kHair = 0.02f;  // degrees; the strength is off by 1%
  float worst = kWon;
  for (const float off : {0.0f, -kHair, kHair}) {
    const auto shot = ProtoHelper::CreateCCShootStatus(0, true, stroke.angle + off, 0, 0,
                                                       stroke.strength * (1 + off / 2), table_.balls, -1);
    const auto answer = Verify::HandleRequest(ProtoHelper::CreateCCVerifyRequestStatus(
        shot, table_.roundstate, Verify::ContestType(mode_), table_.isFirstShoot));
    const auto& result = answer.rrs();
    const int own = table_.roundstate.currentPlayer;
    float worth = 0;
    if (!answer.has_rrs() || result.win() == 1 - own) {
      worth = -kWon;
    } else if (result.win() == own) {
      worth = kWon;
    } else if (result.turn() != own + 1) {
      worth = result.fouled() ? kFouled : 0;
    } else {
      auto left = table_.balls;
      for (const auto& place : ProtoHelper::BallPlaces(result.balls())) {
        left[size_t(place.id)].SetPosition(place.x, place.y);
        left[size_t(place.id)].isAvailable = place.available;
      }
      worth = kGoesOn * (1 + BestPot(left, result.camp()));
    }
    worst = std::min(worst, worth);
  }
  return worst;
}

/// Returns how straight the next pot can be, from 0 to 1.
float BestShot::BestPot(std::span<const pool::PoolBall> balls, int camp) const {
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
