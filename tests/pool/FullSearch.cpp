#include "FullSearch.h"

#include <cmath>

#include "pool/PoolMath.h"

using namespace pool;

namespace {

constexpr float MAX_TIME = 3600, STEP = 0.0032f;

// Returns the seconds until the distance between two objects is `r`. (dx, dy), (dvx, dvy): the position and
// the velocity of one object relative to the other.
float TimeToReach(float dx, float dy, float dvx, float dvy, float r) {
  float c = (dx * dx + dy * dy) - r * r;
  float b = (dx * dvx + dy * dvy) * (-2.0f);  // above 0: the objects approach each other
  if (c <= 0.0001f && b > 0) return 0;
  float a = dvx * dvx + dvy * dvy;
  if (a < 0.0001f) return MAX_TIME;
  float disc = b * b + (a * (-4.0f)) * c;
  if (disc <= 0.0001f) return MAX_TIME;
  float t = (b - std::sqrt(disc)) / (a + a);
  if (t >= 0) return t;
  return MAX_TIME;
}

// Returns the seconds until a point that moves at (vx, vy) crosses a cushion's line. (px, py): the line's
// start relative to the point, (ux, uy): the unit vector along the line, len: the line's length.
float TimeToCross(float px, float py, float ux, float uy, float vx, float vy, float len) {
  float den = uy * vx - ux * vy;
  if (std::fabs(static_cast<double>(den)) < 0.0001) return MAX_TIME;
  float t = (px * uy - py * ux) / den;
  if (!(t > 0)) return MAX_TIME;
  float s = (t * vx - px) * ux + (t * vy - py) * uy;
  if (s < 0 || s > len) return MAX_TIME;
  return t;
}

// Returns the seconds until the ball touches the cushion, and sets (hitx, hity) to the point where they
// touch.
float TimeToCushion(const PoolBall& ball, const PoolBlocker& line, float& hitx, float& hity) {
  float r = ball.scale;
  float best = TimeToReach(ball.x - line.x0, ball.y - line.y0, ball.vx, ball.vy, r);
  hitx = line.x0, hity = line.y0;
  float other = TimeToReach(ball.x - line.x1, ball.y - line.y1, ball.vx, ball.vy, r);
  if (other < best) best = other, hitx = line.x1, hity = line.y1;
  float dx = line.x1 - line.x0, dy = line.y1 - line.y0;
  float len = std::sqrt(dx * dx + dy * dy);
  float ux = dx / len, uy = dy / len;
  // (qx, qy): the point of the ball that reaches the line first.
  float nx = uy * r, ny = r * (-ux);
  if (nx * ball.vx + ny * ball.vy < 0) nx = -nx, ny = -ny;
  float qx = ball.x + nx, qy = ball.y + ny;
  float cross = TimeToCross(line.x0 - qx, line.y0 - qy, ux, uy, ball.vx, ball.vy, len);
  if (cross < best) best = cross, hitx = qx + cross * ball.vx, hity = qy + cross * ball.vy;
  return best;
}

}  // namespace

bool FullSearch::Play(int maxSteps) {
  while (table_.roundstate.state == PoolRule::STATE_RUNNING) {
    if (maxSteps-- == 0) return false;
    Step();
  }
  return true;
}

bool FullSearch::Step() {
  float remaining = STEP;
  float t = NextHit();
  int contactsAtOnce = 0;
  while (t < remaining) {
    // `remaining - t == remaining` when t is so small that the subtraction doesn't change the float.
    contactsAtOnce = remaining - t == remaining ? contactsAtOnce + 1 : 0;
    if (contactsAtOnce > 5000) break;  // otherwise the same contact would be found forever
    remaining = remaining - t;
    Advance(t);
    ApplyHit();
    t = NextHit();
  }
  Advance(remaining);
  if (Friction()) return true;  // a ball still moves
  table_.isFirstShoot = false;
  table_.FreeStuckBalls();
  table_.rule->onRoundOver(table_.roundstate, table_.balls);
  return false;
}

float FullSearch::NextHit() {
  auto& balls = table_.balls;
  const int count = static_cast<int>(balls.size());
  const int blockers = static_cast<int>(table_.blockers.size()),
            holes = static_cast<int>(table_.holes.size());
  for (int i = 0; i < count; i++) {
    PoolBall& ball = balls[i];
    const bool isInPlay = ball.visible && ball.isAvailable;
    for (int j = 0; j < i; j++) {
      PoolBall& other = balls[j];
      time_[kBall][i][j] = time_[kBall][j][i] =
          isInPlay && other.visible && other.isAvailable
              ? TimeToReach(ball.x - other.x, ball.y - other.y, ball.vx - other.vx, ball.vy - other.vy,
                            ball.scale + other.scale)
              : MAX_TIME;
    }
    for (int k = 0; k < blockers; k++) {
      time_[kCushion][i][k] =
          isInPlay ? TimeToCushion(ball, table_.blockers[k], contactX_[i][k], contactY_[i][k]) : MAX_TIME;
    }
    for (int h = 0; h < holes; h++) {
      const PoolHole& hole = table_.holes[h];
      time_[kPocket][i][h] = isInPlay && !ball.inHole ? TimeToReach(ball.x - hole.x, ball.y - hole.y, ball.vx,
                                                                    ball.vy, hole.width / 2)
                                                      : MAX_TIME;
    }
  }

  float best = MAX_TIME;
  hitKind_ = kNone;
  const auto consider = [&](Kind kind, int i, int other) {
    if (!(time_[kind][i][other] < best)) return;
    best = time_[kind][i][other];
    hitKind_ = kind, hitBall_ = i, hitOther_ = other;
    hitX_ = contactX_[i][other], hitY_ = contactY_[i][other];
  };
  for (int i = 0; i < count; i++) {
    for (int j = 0; j < i; j++) consider(kBall, i, j);
    for (int k = 0; k < blockers; k++) consider(kCushion, i, k);
    for (int h = 0; h < holes; h++) consider(kPocket, i, h);
  }
  return best;
}

void FullSearch::Advance(float t) {
  for (PoolBall& ball : table_.balls) {
    if (ball.CheckFallOver(t)) {
      ball.isAvailable = false;
      table_.rule->onPotBall(table_.roundstate, ball.id, table_.balls, *ball.inHole);
      ball.OnPottedOver();
    }
    if (!ball.visible || !ball.isAvailable) continue;
    if (ball.inHole) {
      float dx = ball.inHole->x - ball.x, dy = ball.inHole->y - ball.y;
      float d2 = dx * dx + dy * dy;
      float nx = dx / std::sqrt(d2), ny = dy / std::sqrt(d2);
      float vn = nx * ball.vx + ny * ball.vy;
      // The ball can't move away from the middle of the pocket.
      if (vn < 0) ball.vx = ball.vx - nx * vn, ball.vy = ball.vy - ny * vn;
      // The pocket pulls the ball to its middle, and slows it down.
      ball.vx = nx * (t * 0.5f * 3600.0f) + ball.vx * (1.0f + t * (-5.0f));
      ball.vy = ny * (t * 0.5f * 3600.0f) + ball.vy * (1.0f + t * (-5.0f));
      float squaredStep = (ball.vx * ball.vx + ball.vy * ball.vy) * t * t;
      // Slow the ball down if it would move past the middle.
      if (squaredStep > d2) ball.vx = ball.vx * (d2 / squaredStep), ball.vy = ball.vy * (d2 / squaredStep);
      ball.rvx = nx * 0.1f * t + ball.rvx;
      ball.rvy = ny * 0.1f * t + ball.rvy;
    }
    ball.x = ball.x + ball.vx * t;
    ball.y = ball.y + ball.vy * t;
  }
}

void FullSearch::ApplyHit() {
  PoolBall& ball = table_.balls[hitBall_];
  if (hitKind_ == kBall) {
    table_.isFirstShoot ? HitAllPairs() : HitBalls(hitBall_, hitOther_);
  } else if (hitKind_ == kCushion) {
    HitBlocker();
    table_.rule->onHitBlocker(table_.roundstate, hitBall_, hitOther_);
  } else if (hitKind_ == kPocket) {
    ball.inHole = &table_.holes[hitOther_];
    ball.isStartFallInHole = true;
    ball.isEndFallInHole = false;
  }
}

// On the break, all contacts within 8 ms happen at once.
void FullSearch::HitAllPairs() {
  const float limit = time_[kBall][hitBall_][hitOther_] + 0.008f;
  const int count = static_cast<int>(table_.balls.size());
  for (int i = 1; i < count; i++) {
    for (int j = 0; j < i; j++) {
      if (!(time_[kBall][i][j] <= limit)) continue;
      HitBalls(i, j);
      // From now on, ball i can't be the first of a pair, and ball j not the second.
      for (int k = 0; k < kMaxObjects; k++) time_[kBall][i][k] = time_[kBall][k][j] = MAX_TIME;
    }
  }
}

void FullSearch::HitBalls(int first, int second) {
  PoolBall &a = table_.balls[first], &b = table_.balls[second];
  float dx = b.x - a.x, dy = b.y - a.y;
  float d2 = dx * dx + dy * dy;
  // If the balls overlap, ball a moves back. (s, c) is the direction in which it was moving.
  float theta = PoolMath::Atan2(a.vx, a.vy);
  float s = PoolMath::Sin(theta), c = PoolMath::Cos(theta);
  // All balls have the same radius.
  float overlap = (a.scale + a.scale) - std::sqrt(d2);
  if (overlap > 0) {
    a.x = a.x - s * overlap;
    a.y = a.y - c * overlap;
    dx = b.x - a.x, dy = b.y - a.y;
    d2 = dx * dx + dy * dy;
  }
  float nx = dx / std::sqrt(d2), ny = dy / std::sqrt(d2);
  float l = (a.vx * nx + ny * a.vy) - (nx * b.vx + ny * b.vy);
  a.vx = a.vx - nx * l, a.vy = a.vy - ny * l;
  b.vx = b.vx + nx * l, b.vy = b.vy + ny * l;
  // Only the first ball, which has the higher number, loses speed.
  a.vx = a.vx * 0.95f, a.vy = a.vy * 0.95f;
  a.rvx = a.rvx * 0.8f, a.rvy = a.rvy * 0.8f;
  table_.rule->onHitBall(table_.roundstate, first, second, table_.balls);
}

void FullSearch::HitBlocker() {
  PoolBall& ball = table_.balls[hitBall_];
  float dx = ball.x - hitX_, dy = ball.y - hitY_;
  float d = std::sqrt(dx * dx + dy * dy);
  float nx = dx / d, ny = dy / d;
  float vn = nx * ball.vx + ny * ball.vy;
  if (vn >= 0) return;
  ball.vx = ball.vx + nx * (vn * (-2.0f));
  ball.vy = ball.vy + ny * (vn * (-2.0f));
  if (std::fabs(ball.w) > 0) {
    float k = 2.5f * 28.575f * ball.w * 0.5f * 0.1f;
    ball.vx = ball.vx - ny * k;
    ball.vy = ball.vy + nx * k;
  }
  ball.vx = ball.vx * 0.6f, ball.vy = ball.vy * 0.6f;
  ball.rvx = (ball.rvx - ball.vx) * 0.5f, ball.rvy = (ball.rvy - ball.vy) * 0.5f;
  ball.w = ball.w * 0.5f;
}

bool FullSearch::Friction() {
  bool running = false;
  for (PoolBall& ball : table_.balls) {
    if (!ball.visible || !ball.isAvailable) continue;
    if (ball.inHole) running = true;
    table_.rule->checkBallPosition(ball);

    const float t = STEP;
    // The velocity at which the ball slides over the cloth. It is 0 when the ball rolls.
    float ux = ball.rvx + ball.vx, uy = ball.rvy + ball.vy;
    float s = std::sqrt(ux * ux + uy * uy);
    bool isSliding = s > 2.5f * 1000.0f * t;
    if (isSliding) {
      float f = 1000.0f / s;
      float dux = ux * f * t, duy = uy * f * t;
      ball.vx = ball.vx - dux, ball.vy = ball.vy - duy;
      ball.rvx = ball.rvx - dux * 2.5f, ball.rvy = ball.rvy - duy * 2.5f;
      running = true;
    } else {
      ball.rvx = -ball.vx, ball.rvy = -ball.vy;
    }
    if (std::fabs(ball.w) > 10.0f * t) {
      ball.w = ball.w < 0 ? ball.w + 10.0f * t : ball.w - 10.0f * t;
    } else {
      ball.w = 0;
    }
    if (isSliding) continue;
    float speed = std::sqrt(ball.vx * ball.vx + ball.vy * ball.vy);
    if (speed > 70.0f * t) {
      float dvx = ball.vx * (70.0f / speed) * t, dvy = ball.vy * (70.0f / speed) * t;
      ball.vx = ball.vx - dvx, ball.vy = ball.vy - dvy;
      ball.rvx = dvx + ball.rvx, ball.rvy = dvy + ball.rvy;
      running = true;
    } else {
      ball.vx = 0, ball.vy = 0;
    }
  }
  return running;
}
