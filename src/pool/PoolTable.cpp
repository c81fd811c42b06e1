#include "pool/PoolTable.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "pool/PoolMath.h"

// The order of all operations below affects the result. The opponent's game simulates each shot too, and must
// get the same result to the last bit. If a sum is reordered or a common factor taken out, the two tables
// differ.

namespace pool {

namespace {

constexpr float ROLL_K = 2.5f;          // friction changes rvx and rvy this many times as much as vx and vy
constexpr float BLOCK_HIT_LOST = 0.6f;  // fraction of the speed that is left after a cushion
constexpr float kBreakContactSpan = 0.008f;  // s; contacts of a break within this time happen at once
constexpr int kMaxSteps = 120000;            // more than six minutes: the shot never ends
constexpr int kMaxContactsAtOnce = 5000;     // contacts at the same moment
constexpr int kMaxSoundsAtOnce = 8;          // contacts at the same moment that can be heard
constexpr float kPotSoundDepth = 2;          // mm; depth of a falling ball when its sound starts
constexpr float kRackOverlap = 1;            // mm; possible overlap of two balls in a random rack

// The search for contacts skips everything that a ball can't reach before the end of the step. The margins
// allow for all rounding errors: without these checks, the results would be the same to the last bit.
constexpr int kLookAheadSteps = 24;             // steps for which FindNearPairs chooses pairs
constexpr float kStepWithMargin = 0.0034f;      // s; a little more than a step
constexpr float kBreakStepWithMargin = 0.013f;  // s; a little more than a step and kBreakContactSpan
constexpr float kTouchDistance = 58;            // mm; a little more than the 57.15 at which two balls touch
constexpr float kClearance = 0.85f;             // mm; margin around each cushion
// mm; nearer to the middle than this, a ball can only touch other balls.
constexpr float kInnerX = 961, kInnerY = 465.5f;

// Distances along an aim, mm. Nearer objects don't count. The maximum is the result if nothing is hit.
constexpr float kMinAimDistance = 0.0001f;
constexpr float kMaxAimDistance = PoolRule::TABLE_HEIGHT + PoolRule::TABLE_WIDTH;

constexpr float MAX_TIME = PoolTable::MAX_TIME;

// Returns the seconds until a point comes within r of another point. (dx, dy): its position relative to the
// other point, (dvx, dvy): its relative velocity.
// Solves distance(t) = r, which is the equation a * t^2 - b * t + c = 0.
float TimeToReach(float dx, float dy, float dvx, float dvy, float r) {
  const float c = (dx * dx + dy * dy) - r * r;
  const float b = (dx * dvx + dy * dvy) * -2;
  if (c <= 0.0001f && b > 0) return 0;  // already within r, and still approaching
  const float a = dvx * dvx + dvy * dvy;
  if (a < 0.0001f) return MAX_TIME;
  const float disc = b * b + (a * -4) * c;
  if (disc <= 0.0001f) return MAX_TIME;
  const float t = (b - std::sqrt(disc)) / (a + a);
  return t >= 0 ? t : MAX_TIME;
}

// Returns the seconds until a point that moves at (vx, vy) crosses a cushion's line. (px, py): the line's
// start relative to the point, (ux, uy): the unit vector along the line.
float TimeToCross(float px, float py, float ux, float uy, float vx, float vy, float length) {
  const float den = uy * vx - ux * vy;
  // Compared as doubles, because 0.0001f would be a slightly different limit.
  if (std::fabs(static_cast<double>(den)) < 0.0001) return MAX_TIME;
  const float t = (px * uy - py * ux) / den;
  if (!(t > 0)) return MAX_TIME;
  const float fromStart = (t * vx - px) * ux + (t * vy - py) * uy;  // distance along the line
  return fromStart < 0 || fromStart > length ? MAX_TIME : t;
}

// Returns how far a ray along (cos, sin) goes until its distance from the point (dx, dy) is r; 0: never,
// below 0: the ray starts within r.
// Solves a quadratic equation, as TimeToReach does.
float RayToCircle(float cos, float sin, float dx, float dy, float r) {
  const float p = cos * dx + sin * dy;
  if (p < 0) return 0;
  const float a = cos * cos + sin * sin;
  const float b = p + p;
  const float disc = b * b + (a * -4) * (dx * dx + dy * dy - r * r);
  if (disc < 0) return 0;
  return (b - std::sqrt(disc)) / (a + a);
}

// Returns how far a ray along (cos, sin) goes until it crosses a cushion's line; 0 or less: never. (x0, y0):
// the line's start relative to the ray's, (dx, dy): the unit vector along the line.
float RayToSegment(float x0, float y0, float dx, float dy, float cos, float sin, float length) {
  const float den = dy * cos - dx * sin;
  if (std::fabs(static_cast<double>(den)) < 0.001) return 0;
  const float t = (x0 * dy - y0 * dx) / den;
  if (t <= 0) return t;
  const float fromStart = (t * cos - x0) * dx + (t * sin - y0) * dy;  // distance along the line
  return fromStart < 0 || fromStart > length ? 0 : t;
}

float Speed(const PoolBall& ball) { return std::sqrt(ball.vx * ball.vx + ball.vy * ball.vy); }

// Rotates the drawn ball: it rolls over the cloth and spins about the vertical axis. The angles of one step
// are so small that tan(angle / 2) is nearly angle / 2.
void Roll(PoolBall& ball, float t) {
  constexpr float half = PoolRule::V2W * PoolMath::Deg2Rad / 2;
  // Half of the angles about the three axes, and then the product of two quaternions.
  const float x = ball.rvy * t * half, y = -ball.rvx * t * half, z = ball.w * t / 2;
  const Quat q = ball.quat;
  const Quat turned = {q.x + x * q.w + y * q.z - z * q.y, q.y + y * q.w + z * q.x - x * q.z,
                       q.z + z * q.w + x * q.y - y * q.x, q.w - x * q.x - y * q.y - z * q.z};
  const float k =
      1 / std::sqrt(turned.x * turned.x + turned.y * turned.y + turned.z * turned.z + turned.w * turned.w);
  ball.quat = {turned.x * k, turned.y * k, turned.z * k, turned.w * k};
}

// Applies the friction of one step. Returns whether the ball still slides or rolls.
bool ProcessFriction(PoolBall& ball, float t) {
  const float spinLoss = PoolRule::SPIN_DECE_RATE * t;
  // The velocity of the ball's lowest point over the cloth. It is 0 while the ball rolls.
  const float ux = ball.rvx + ball.vx, uy = ball.rvy + ball.vy;
  const float slip = std::sqrt(ux * ux + uy * uy);
  const bool sliding = slip > ROLL_K * PoolRule::SLIDING_FORCE * t;
  if (sliding) {
    const float f = PoolRule::SLIDING_FORCE / slip;
    const float dux = ux * f * t, duy = uy * f * t;
    ball.vx = ball.vx - dux;
    ball.vy = ball.vy - duy;
    ball.rvx = ball.rvx - dux * ROLL_K;
    ball.rvy = ball.rvy - duy * ROLL_K;
  } else {
    ball.rvx = -ball.vx;
    ball.rvy = -ball.vy;
  }

  if (std::fabs(ball.w) > spinLoss) {
    ball.w = ball.w < 0 ? ball.w + spinLoss : ball.w - spinLoss;
  } else {
    ball.w = 0;
  }
  if (sliding) return true;

  const float speed = Speed(ball);
  if (speed > PoolRule::ROLLING_FORCE * t) {
    const float k = PoolRule::ROLLING_FORCE / speed;
    const float dvx = ball.vx * k * t, dvy = ball.vy * k * t;
    ball.vx = ball.vx - dvx;
    ball.vy = ball.vy - dvy;
    ball.rvx = dvx + ball.rvx;
    ball.rvy = dvy + ball.rvy;
    return true;
  }
  ball.vx = ball.vy = 0;
  return false;
}

}  // namespace

// --- Setting up ------------------------------------------------------------------------------------------

void PoolTable::setRule(PoolRule* newRule) {
  rule = newRule;
  clear();
}

void PoolTable::clear() {
  balls.clear();
  blockers.clear();
  holes.clear();
  cushions_.clear();
  movingBalls_.clear();
  nearPairs_.clear();
  roundstate = {};
}

void PoolTable::reset() {
  if (!rule) return clear();
  blockers.resize(rule->getBlockerCount());
  rule->resetBlockers(blockers);
  holes.resize(rule->getHoleCount());
  rule->resetHoles(holes);
  balls.resize(std::min(rule->getBallCount(), kMaxBalls));
  for (size_t i = 0; i < balls.size(); i++) {
    balls[i].id = static_cast<int>(i);
    balls[i].scale = PoolRule::BALL_RADIUS;
  }
  rule->resetBalls(balls);
  rule->resetRoundState(roundstate);
  isFirstShoot = true;
  movingBalls_.reserve(kMaxBalls);
  nearPairs_.reserve(kMaxBalls * kMaxBalls);

  constexpr float r = PoolRule::BALL_RADIUS, reach = r + kClearance;
  cushions_.clear();
  for (const PoolBlocker& b : blockers) {
    const float dx = b.x1 - b.x0, dy = b.y1 - b.y0;
    const float length = std::sqrt(dx * dx + dy * dy);
    const float ux = dx / length, uy = dy / length;
    cushions_.push_back({ux, uy, length, uy * r, r * -ux,                             //
                         std::min(b.x0, b.x1) - reach, std::max(b.x0, b.x1) + reach,  //
                         std::min(b.y0, b.y1) - reach, std::max(b.y0, b.y1) + reach});
  }
}

void PoolTable::SetBalls(std::span<const BallPlace> places) {
  for (const BallPlace& place : places) {
    if (place.IsValid() && place.id < static_cast<int>(balls.size())) {
      balls[place.id].Update(place);
    } else if (rule) {
      rule->Context().Log(LogLevel::Warning, "Ignored a ball with an unknown id or an invalid position: " +
                                                 std::to_string(place.id));
    }
  }
}

int PoolTable::getAvailableBallCount() const {
  return static_cast<int>(
      std::ranges::count_if(balls, [](const PoolBall& ball) { return ball.isAvailable; }));
}

// --- The stroke ------------------------------------------------------------------------------------------

void PoolTable::click(float strength, float px, float py, float angle) {
  if (balls.empty() || roundstate.state != PoolRule::STATE_WAITING) return;
  if (!std::isfinite(strength) || !std::isfinite(px) || !std::isfinite(py) || !std::isfinite(angle)) {
    rule->Context().Log(LogLevel::Warning, "Ignored a stroke: a value is not finite");
    return;
  }
  strength = PoolMath::Clamp(strength, 0, 2 * PoolRule::MAX_STRENGTH);
  px = PoolMath::Clamp(px, -1, 1);
  py = PoolMath::Clamp(py, -1, 1);
  const float c = PoolMath::CosDeg(angle), s = PoolMath::SinDeg(angle);

  // The opponent's game may not know the spin that is left from the last shot. So this spin must not affect
  // the new shot.
  for (PoolBall& ball : balls) {
    if (ball.isAvailable) ball.Reset(/*resetQuat=*/false);
  }
  PoolBall& cueBall = balls[0];
  // A hit at the edge of the ball loses half of the speed.
  const float speed = (1 - std::fabs(px) * 0.5f) * (1 - std::fabs(py) * 0.5f) * strength;
  cueBall.vx = speed * c;
  cueBall.vy = speed * s;
  const float roll = (strength + strength) * py;
  cueBall.rvx = roll * c;
  cueBall.rvy = roll * s;
  cueBall.w = (-px * strength) / PoolRule::BALL_RADIUS;

  time_LastLeft = 0;
  rule->onClick(roundstate, balls);
  constexpr float third = PoolRule::MAX_STRENGTH / 3;
  PlaySound(strength < third       ? PoolContext::kSoftStroke
            : strength < 2 * third ? PoolContext::kFirmStroke
                                   : PoolContext::kHardStroke,
            /*volume=*/1);
}

void PoolTable::tick(float seconds) {
  if (!visible || roundstate.state != PoolRule::STATE_RUNNING) return;
  time_LastLeft += seconds;
  CollectMovingBalls();
  while (time_LastLeft >= fixedTimeSpan) {
    time_LastLeft = time_LastLeft - fixedTimeSpan;
    if (!Step()) break;
  }
}

bool PoolTable::clickAndGetResult(float strength, float px, float py, float angle) {
  if (!visible) {
    if (rule) rule->Context().Log(LogLevel::Error, "Can't simulate a shot: the table is invisible");
    return false;
  }
  click(strength, px, py, angle);
  if (roundstate.state != PoolRule::STATE_RUNNING) return false;

  updateRotation_ = false;
  CollectMovingBalls();
  int steps = 0;
  while (roundstate.state == PoolRule::STATE_RUNNING && steps++ < kMaxSteps) Step();
  updateRotation_ = true;
  if (roundstate.state != PoolRule::STATE_RUNNING) return true;
  rule->Context().Log(LogLevel::Error, "The balls don't come to rest");
  return false;
}

// --- The simulation --------------------------------------------------------------------------------------

// Simulates one fixed step: each contact at its exact time, then friction. Returns false when all balls are
// at rest.
bool PoolTable::Step() {
  float remaining = fixedTimeSpan;
  int contactsAtOnce = 0;
  for (Hit hit = FindNextHit(); hit.time < remaining; hit = FindNextHit()) {
    // When two balls graze each other, the change of their speeds can get lost in rounding. Then they would
    // touch again and again while no time passes. After kMaxContactsAtOnce contacts, the balls move on
    // without a further contact, and are apart in the next step.
    const bool noTimePasses = remaining - hit.time == remaining;
    contactsAtOnce = noTimePasses ? contactsAtOnce + 1 : 0;
    if (contactsAtOnce > kMaxContactsAtOnce) break;
    muted_ = contactsAtOnce > kMaxSoundsAtOnce;
    remaining = remaining - hit.time;
    doRunning(hit.time);
    processHit(hit);
    CollectMovingBalls();
  }
  muted_ = false;
  doRunning(remaining);
  lookAheadSteps_--;
  if (ProcessForce(fixedTimeSpan)) return true;
  isFirstShoot = false;
  FreeStuckBalls();
  rule->onRoundOver(roundstate, balls);
  return false;
}

// Two errors must stay, because the opponent's game makes them too: rounding can lose a contact with a
// cushion, and when a ball is hit from behind, doHit can move it backwards into the ball that hits it. But at
// the end of a shot, every ball must be where it can be played.
void PoolTable::FreeStuckBalls() {
  for (PoolBall& ball : balls) {
    if (ball.isAvailable && (IsBehindCushion(ball) || OverlapsLowerBall(ball))) MoveToFreePosition(ball);
  }
}

// Returns whether a cushion is between the ball and the middle of the table. At the velocity (-x, -y), the
// ball would reach the middle after 1 s, so an earlier contact means a cushion in between.
bool PoolTable::IsBehindCushion(const PoolBall& ball) const {
  for (size_t k = 0; k < blockers.size(); k++) {
    const PoolBlocker& b = blockers[k];
    const Cushion& c = cushions_[k];
    if (TimeToCross(b.x0 - ball.x, b.y0 - ball.y, c.ux, c.uy, -ball.x, -ball.y, c.length) < 1) return true;
  }
  return false;
}

// Returns whether the ball overlaps a ball with a lower number. Of two such balls, only the higher moves
// away.
bool PoolTable::OverlapsLowerBall(const PoolBall& ball) const {
  constexpr float minDistance = 2 * PoolRule::BALL_RADIUS - kRackOverlap;
  return std::any_of(balls.begin(), balls.begin() + ball.id, [&](const PoolBall& other) {
    const float dx = ball.x - other.x, dy = ball.y - other.y;
    return other.isAvailable && dx * dx + dy * dy < minDistance * minDistance;
  });
}

// Moves the ball to a free position nearby. Searches on circles around the ball, each 1 mm larger.
void PoolTable::MoveToFreePosition(PoolBall& ball) const {
  for (float distance = 1; distance < kMaxAimDistance; distance++) {
    for (float angle = 0; angle < 360; angle += 5) {
      const float x = ball.x + distance * PoolMath::CosDeg(angle);
      const float y = ball.y + distance * PoolMath::SinDeg(angle);
      if (rule->canPut(balls, ball.id, x, y)) return ball.SetPosition(x, y);
    }
  }
}

// Call when something other than friction has changed a ball: then every ball may move.
void PoolTable::CollectMovingBalls() {
  movingBalls_.clear();
  for (PoolBall& ball : balls) {
    if (ball.visible && ball.isAvailable) movingBalls_.push_back(&ball);
  }
  lookAheadSteps_ = 0;
}

// Finds the pairs of balls that can touch within the next steps, so that FindNextHit has to check only these.
// Until the next contact, a ball's velocity stays between its current value and its value when the ball
// starts to roll. But a ball in a pocket can circle in it, so its velocity may get any direction. The margins
// allow for rolling friction, and for the pull of a pocket.
void PoolTable::FindNearPairs() {
  struct Motion {
    float x, y;
    float lowX, highX, lowY, highY;  // limits of the velocity, mm/s
  };
  Motion motions[kMaxBalls];
  const int count = static_cast<int>(balls.size());
  for (int i = 0; i < count; i++) motions[i] = {balls[i].x, balls[i].y, 0, 0, 0, 0};
  for (const PoolBall* b : movingBalls_) {
    const float margin = b->inHole ? 500 + 2 * Speed(*b) : 17;  // mm/s
    constexpr float k = 1 + ROLL_K;
    const float rollX = b->vx - (b->vx + b->rvx) / k, rollY = b->vy - (b->vy + b->rvy) / k;
    Motion& motion = motions[b->id];
    motion.lowX = std::min(b->vx, rollX) - margin, motion.highX = std::max(b->vx, rollX) + margin;
    motion.lowY = std::min(b->vy, rollY) - margin, motion.highY = std::max(b->vy, rollY) + margin;
  }

  lookAheadSteps_ = kLookAheadSteps;
  const float time =
      kLookAheadSteps * fixedTimeSpan + (isFirstShoot ? kBreakStepWithMargin : kStepWithMargin);
  nearPairs_.clear();
  for (int i = 1; i < count; i++) {
    if (!balls[i].visible || !balls[i].isAvailable) continue;
    const Motion& a = motions[i];
    for (int j = 0; j < i; j++) {
      const Motion& b = motions[j];
      // Two balls can't touch while they are apart along x or along y.
      const float gapX = std::fabs(a.x - b.x) - kTouchDistance, gapY = std::fabs(a.y - b.y) - kTouchDistance;
      const float closingX = a.x > b.x ? b.highX - a.lowX : a.highX - b.lowX;
      const float closingY = a.y > b.y ? b.highY - a.lowY : a.highY - b.lowY;
      const bool apart = (gapX > 0 && gapX > closingX * time) || (gapY > 0 && gapY > closingY * time);
      if (!apart && balls[j].visible && balls[j].isAvailable) nearPairs_.push_back({i, j, MAX_TIME});
    }
  }
}

float PoolTable::getNextHitTime(const PoolBall& ball, const PoolBall& other) {
  return TimeToReach(ball.x - other.x, ball.y - other.y, ball.vx - other.vx, ball.vy - other.vy,
                     ball.scale + other.scale);
}

// Finds the next contact in this step. If several happen at the same time, returns the first that is checked.
// The balls are checked by number: each first with the balls of lower numbers, then with the cushions, then
// with the pockets.
PoolTable::Hit PoolTable::FindNextHit() {
  if (lookAheadSteps_ <= 0) FindNearPairs();
  Hit next;
  size_t pair = 0;
  for (const PoolBall* ball : movingBalls_) {
    for (; pair < nearPairs_.size() && nearPairs_[pair].ball <= ball->id; pair++)
      FindHitWithBall(nearPairs_[pair], next);
    FindHitWithTable(*ball, next);
  }
  for (; pair < nearPairs_.size(); pair++) FindHitWithBall(nearPairs_[pair], next);
  return next;
}

void PoolTable::FindHitWithBall(Pair& pair, Hit& next) const {
  const PoolBall &ball = balls[pair.ball], &other = balls[pair.other];
  const float time = isFirstShoot ? kBreakStepWithMargin : kStepWithMargin;
  const float dvx = std::fabs(ball.vx - other.vx), dvy = std::fabs(ball.vy - other.vy);
  pair.time = MAX_TIME;
  if ((dvx == 0 && dvy == 0) || std::fabs(ball.x - other.x) - dvx * time >= kTouchDistance ||
      std::fabs(ball.y - other.y) - dvy * time >= kTouchDistance) {
    return;
  }
  pair.time = getNextHitTime(ball, other);
  if (pair.time < next.time) next = {Hit::WithBall, pair.time, pair.ball, pair.other};
}

void PoolTable::FindHitWithTable(const PoolBall& ball, Hit& next) const {
  if (ball.vx == 0 && ball.vy == 0) return;
  if (std::fabs(ball.x) + std::fabs(ball.vx) * kStepWithMargin < kInnerX &&
      std::fabs(ball.y) + std::fabs(ball.vy) * kStepWithMargin < kInnerY) {
    return;
  }
  FindHitWithBlocker(ball.id, next);
  if (!ball.inHole) FindHitWithHole(ball.id, next);
}

void PoolTable::FindHitWithBlocker(int index, Hit& next) const {
  const PoolBall& ball = balls[index];
  const float r = ball.scale;
  const float reachX = std::fabs(ball.vx) * kStepWithMargin, reachY = std::fabs(ball.vy) * kStepWithMargin;
  for (size_t k = 0; k < blockers.size(); k++) {
    const PoolBlocker& b = blockers[k];
    const Cushion& c = cushions_[k];
    if (!b.visible || ball.x + reachX < c.left || ball.x - reachX > c.right || ball.y + reachY < c.bottom ||
        ball.y - reachY > c.top) {
      continue;
    }
    // First the cushion's ends, then the line between them. The ball touches the line with the side that
    // faces it.
    float time = TimeToReach(ball.x - b.x0, ball.y - b.y0, ball.vx, ball.vy, r);
    float hitx = b.x0, hity = b.y0;
    const float endTime = TimeToReach(ball.x - b.x1, ball.y - b.y1, ball.vx, ball.vy, r);
    if (endTime < time) time = endTime, hitx = b.x1, hity = b.y1;

    const bool isNormalBehind = c.nx * ball.vx + c.ny * ball.vy < 0;
    const float qx = ball.x + (isNormalBehind ? -c.nx : c.nx);
    const float qy = ball.y + (isNormalBehind ? -c.ny : c.ny);
    const float lineTime = TimeToCross(b.x0 - qx, b.y0 - qy, c.ux, c.uy, ball.vx, ball.vy, c.length);
    if (lineTime < time) time = lineTime, hitx = qx + lineTime * ball.vx, hity = qy + lineTime * ball.vy;

    if (time < next.time) next = {Hit::WithBlocker, time, index, static_cast<int>(k), hitx, hity};
  }
}

void PoolTable::FindHitWithHole(int index, Hit& next) const {
  const PoolBall& ball = balls[index];
  for (size_t h = 0; h < holes.size(); h++) {
    const PoolHole& hole = holes[h];
    if (!hole.visible) continue;
    const float time = TimeToReach(ball.x - hole.x, ball.y - hole.y, ball.vx, ball.vy, hole.width / 2);
    if (time < next.time) next = {Hit::WithHole, time, index, static_cast<int>(h)};
  }
}

void PoolTable::doRunning(float t) {
  for (PoolBall* b : movingBalls_) {
    PoolBall& ball = *b;
    if (ball.inHole) {
      const float zBefore = ball.z;
      const bool isOver = ball.CheckFallOver(t);
      if (zBefore > -kPotSoundDepth && ball.z <= -kPotSoundDepth)
        PlaySound(PoolContext::kBallInPocket, /*volume=*/1);
      if (isOver) {
        ball.isAvailable = false;
        rule->onPotBall(roundstate, ball.id, balls, *ball.inHole);
        ball.OnPottedOver();
        lookAheadSteps_ = 0;
        continue;
      }
      ProcessInHole(ball, t);
    }
    ball.x = ball.x + ball.vx * t;
    ball.y = ball.y + ball.vy * t;
  }
}

// A pocket pulls the caught ball to its middle and slows it down.
void PoolTable::ProcessInHole(PoolBall& ball, float t) const {
  const float dx = ball.inHole->x - ball.x, dy = ball.inHole->y - ball.y;
  const float squaredDistance = dx * dx + dy * dy;
  const float d = std::sqrt(squaredDistance);
  const float nx = d > 0 ? dx / d : 0, ny = d > 0 ? dy / d : 0;
  const float approachSpeed = nx * ball.vx + ny * ball.vy;
  if (approachSpeed < 0) {  // the ball can't move away from the middle
    ball.vx = ball.vx - nx * approachSpeed;
    ball.vy = ball.vy - ny * approachSpeed;
  }
  const float pull = t * 0.5f * PoolRule::HOLE_GRAVITY, damping = 1 + t * -5;
  ball.vx = nx * pull + ball.vx * damping;
  ball.vy = ny * pull + ball.vy * damping;
  const float squaredStep = (ball.vx * ball.vx + ball.vy * ball.vy) * t * t;
  if (squaredStep > squaredDistance) {  // the ball would move past the middle
    const float k = squaredDistance / squaredStep;
    ball.vx = ball.vx * k;
    ball.vy = ball.vy * k;
  }
  ball.rvx = nx * 0.1f * t + ball.rvx;
  ball.rvy = ny * 0.1f * t + ball.rvy;
}

void PoolTable::processHit(const Hit& hit) {
  PoolBall& ball = balls[hit.ball];
  switch (hit.kind) {
    case Hit::WithBall:
      if (isFirstShoot) return doHitAllBall(hit.time);
      return doHit(hit.ball, hit.other);
    case Hit::WithBlocker:
      doHit(ball, hit.x, hit.y);
      return rule->onHitBlocker(roundstate, hit.ball, hit.other);
    case Hit::WithHole:
      ball.inHole = &holes[hit.other];
      ball.isStartFallInHole = true;
      ball.isEndFallInHole = false;
      return;
    case Hit::None:
      return;
  }
}

// The balls of the rack are so close that one contact would pass from ball to ball. So all pairs that touch
// within kBreakContactSpan exchange their speeds now. Each ball takes part at most once as the first and once
// as the second ball of a pair.
void PoolTable::doHitAllBall(float time) {
  const float limit = time + kBreakContactSpan;
  bool wasFirst[kMaxBalls] = {}, wasSecond[kMaxBalls] = {};
  for (const Pair& pair : nearPairs_) {
    if (wasFirst[pair.ball] || wasSecond[pair.other] || pair.time > limit) continue;
    doHit(pair.ball, pair.other);
    wasFirst[pair.ball] = wasSecond[pair.other] = true;
  }
}

// Two balls exchange their speeds along the line between them. If they overlap, the first ball is moved
// back before. Only the first ball, which always has the higher number, loses a little speed. This must stay,
// because the opponent's game does the same.
void PoolTable::doHit(int first, int second) {
  PoolBall &a = balls[first], &b = balls[second];
  float dx = b.x - a.x, dy = b.y - a.y;
  float d = std::sqrt(dx * dx + dy * dy);
  const float overlap = (a.scale + a.scale) - d;
  if (overlap > 0) {
    const float heading = PoolMath::Atan2(a.vx, a.vy);  // from +y, so x is its sine and y its cosine
    a.x = a.x - PoolMath::Sin(heading) * overlap;
    a.y = a.y - PoolMath::Cos(heading) * overlap;
    dx = b.x - a.x, dy = b.y - a.y;
    d = std::sqrt(dx * dx + dy * dy);
  }
  const float nx = dx / d, ny = dy / d;
  const float closingSpeed = (a.vx * nx + ny * a.vy) - (nx * b.vx + ny * b.vy);
  a.vx = a.vx - nx * closingSpeed;
  a.vy = a.vy - ny * closingSpeed;
  b.vx = b.vx + nx * closingSpeed;
  b.vy = b.vy + ny * closingSpeed;
  a.vx = a.vx * 0.95f;
  a.vy = a.vy * 0.95f;
  a.rvx = a.rvx * 0.8f;
  a.rvy = a.rvy * 0.8f;
  PlayCollisionSound(PoolContext::kBallOnBall, std::fabs(closingSpeed));
  rule->onHitBall(roundstate, first, second, balls);
}

// The ball bounces off a cushion at (hitx, hity). Side spin pushes it along the cushion.
void PoolTable::doHit(PoolBall& ball, float hitx, float hity) {
  const float dx = ball.x - hitx, dy = ball.y - hity;
  const float d = std::sqrt(dx * dx + dy * dy);
  const float nx = dx / d, ny = dy / d;
  const float vn = nx * ball.vx + ny * ball.vy;
  if (vn < 0) {
    ball.vx = ball.vx + nx * (vn * -2);
    ball.vy = ball.vy + ny * (vn * -2);
    if (std::fabs(ball.w) > 0) {
      const float push = ROLL_K * PoolRule::BALL_RADIUS * ball.w * 0.5f * 0.1f;
      ball.vx = ball.vx - ny * push;
      ball.vy = ball.vy + nx * push;
    }
    ball.vx = ball.vx * BLOCK_HIT_LOST;
    ball.vy = ball.vy * BLOCK_HIT_LOST;
    ball.rvx = (ball.rvx - ball.vx) * 0.5f;
    ball.rvy = (ball.rvy - ball.vy) * 0.5f;
    ball.w = ball.w * 0.5f;
  }
  PlayCollisionSound(PoolContext::kBallOnCushion, std::fabs(vn));
}

// Ends a step: rotates the drawn balls, moves them out of cushions, and applies friction. Returns false when
// all balls are at rest.
bool PoolTable::ProcessForce(float t) {
  bool running = false;
  size_t movingCount = 0;
  for (PoolBall* b : movingBalls_) {
    PoolBall& ball = *b;
    if (!ball.isAvailable) continue;
    if (ball.inHole) running = true;
    if (updateRotation_) Roll(ball, t);
    if (std::fabs(ball.x) > kInnerX || std::fabs(ball.y) > kInnerY) {
      const float x = ball.x, y = ball.y;
      rule->checkBallPosition(ball);
      if (ball.x != x || ball.y != y) lookAheadSteps_ = 0;
    }
    const bool wasAtRest =
        ball.vx == 0 && ball.vy == 0 && ball.rvx == 0 && ball.rvy == 0 && ball.w == 0 && !ball.inHole;
    if (ProcessFriction(ball, t)) running = true;
    if (!wasAtRest) movingBalls_[movingCount++] = b;
  }
  movingBalls_.resize(movingCount);
  return running;
}

void PoolTable::PlaySound(int clip, float volume) const {
  if (!muted_) rule->Context().PlaySound(clip, volume);
}

// Plays the sound of a collision. `speed`: the relative speed along the line of contact, mm/s. Loudness is
// heard as a ratio: half the speed is 4 dB less.
void PoolTable::PlayCollisionSound(int clip, float speed) const {
  constexpr float kFullVolumeSpeed = 5000;  // mm/s
  PlaySound(clip, PoolMath::Clamp(std::pow(speed / kFullVolumeSpeed, 0.7f), 0.02f, 1));
}

// --- Aiming ----------------------------------------------------------------------------------------------

float PoolTable::calcAimTarget(float aimAngle) {
  lastAimBallIndex = -1;
  float best = kMaxAimDistance;
  if (balls.empty()) return best;
  const PoolBall& struckBall = balls[rule->getClickTarget(roundstate)];
  const float c = PoolMath::CosDeg(aimAngle), s = PoolMath::SinDeg(aimAngle);
  for (size_t k = 0; k < blockers.size(); k++) {
    if (!blockers[k].visible) continue;
    const float d = AimDistance(struckBall, blockers[k], cushions_[k], c, s);
    if (d < best && d >= kMinAimDistance) best = d;
  }
  for (const PoolBall& ball : balls) {
    if (&ball == &struckBall || !ball.isAvailable) continue;
    const float d =
        RayToCircle(c, s, ball.x - struckBall.x, ball.y - struckBall.y, struckBall.scale + ball.scale);
    if (d < best && d >= kMinAimDistance) best = d, lastAimBallIndex = ball.id;
  }
  return best;
}

// Returns how far the ball travels until it touches the cushion: one of the cushion's ends, or the line
// between them with one of the ball's sides.
float PoolTable::AimDistance(const PoolBall& ball, const PoolBlocker& b, const Cushion& cushion, float c,
                             float s) const {
  const float r = ball.scale;
  float best = kMaxAimDistance;
  const auto keepNearest = [&](float d) {
    if (d >= kMinAimDistance && d < best) best = d;
  };
  keepNearest(RayToCircle(c, s, b.x0 - ball.x, b.y0 - ball.y, r));
  keepNearest(RayToCircle(c, s, b.x1 - ball.x, b.y1 - ball.y, r));
  const float ux = cushion.ux, uy = cushion.uy;
  for (const float side : {r, -r}) {
    const float qx = ball.x - uy * side, qy = ball.y + ux * side;
    keepNearest(RayToSegment(b.x0 - qx, b.y0 - qy, ux, uy, c, s, cushion.length));
  }
  return best;
}

bool PoolTable::IsValidAimBall() const {
  return lastAimBallIndex == -1 || rule->isAvailableTarget(roundstate, balls, lastAimBallIndex);
}

}  // namespace pool
