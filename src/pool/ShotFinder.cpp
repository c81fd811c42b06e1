#include "pool/ShotFinder.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "pool/PoolMath.h"
#include "pool/PoolRule.h"

namespace pool {

namespace {

constexpr float r = PoolRule::BALL_RADIUS;
constexpr float h = r / 2;  // half a ball's radius
constexpr float kRight = PoolRule::insideTableCorners.right, kTop = PoolRule::insideTableCorners.top;

// mm/s. A slower ball already rolls when it reaches the rail. Then it leaves the rail at a flatter angle than
// FindBank expects.
constexpr float kMinBankStrength = 5000;

// Cosine of the thinnest cut that the opponent tries, 84 degrees.
constexpr float kMinCut = 0.1f;

struct AimPoint {
  float x, y;
};

// Three points in each pocket's opening: the middle, and a point toward each jaw.
constexpr AimPoint quickholesPosition[ShotFinder::kAimPoints] = {
    {-kRight, kTop},  {-kRight - h, kTop - 2 * h},  {-kRight + 2 * h, kTop + h},  //
    {0, kTop},        {-2 * h, kTop + h},           {2 * h, kTop + h},            //
    {kRight, kTop},   {kRight + 2 * h, kTop - h},   {kRight - h, kTop + 2 * h},   //
    {kRight, -kTop},  {kRight + 2 * h, -kTop + h},  {kRight - h, -kTop - 2 * h},  //
    {0, -kTop},       {2 * h, -kTop - h},           {-2 * h, -kTop - h},          //
    {-kRight, -kTop}, {-kRight + h, -kTop - 2 * h}, {-kRight - 2 * h, -kTop + h},
};

// The sides of the table, in the order in which bank shots try them.
enum Side { Left, Bottom, Right, Top };

struct Rail {
  Side side;
  float x0, y0, x1, y1;
};

// The cushions of the table with small pockets. They are used for every table.
constexpr Rail blockersPosition[] = {
    {Top, -927.5f, 495.3f, -75.1f, 495.3f},      {Top, 75.1f, 495.3f, 927.5f, 495.3f},
    {Right, 990.6f, 432.2f, 990.6f, -432.2f},    {Bottom, 927.5f, -495.3f, 75.1f, -495.3f},
    {Bottom, -75.1f, -495.3f, -927.5f, -495.3f}, {Left, -990.6f, -432.2f, -990.6f, 432.2f},
};
// The same, but with a single cushion along each side, across the side pockets.
constexpr Rail quickblockersPosition[] = {
    {Left, -990.6f, -432.2f, -990.6f, 432.2f},
    {Top, -927.5f, 495.3f, 927.5f, 495.3f},
    {Right, 990.6f, 432.2f, 990.6f, -432.2f},
    {Bottom, 927.5f, -495.3f, -927.5f, -495.3f},
};

// Returns how far a point moves along (vx, vy) until it is within `reach` of a target, as a multiple of the
// length of (vx, vy); below 0: never, or the point is already nearer. (dx, dy): the target relative to the
// point.
float calcAimTargetWith(float vx, float vy, float dx, float dy, float reach) {
  const float a = vx * dx + vy * dy;
  if (a < 0) return -1;
  const float q = vx * vx + vy * vy;
  const float disc = (2 * a) * (2 * a) - 4 * q * (dx * dx + dy * dy - reach * reach);
  if (disc < 0) return -1;
  return (2 * a - std::sqrt(disc)) / (2 * q);
}

// Returns how far a point moves along (vx, vy) until it crosses a line, as a multiple of this vector's
// length; -1: never. (x0, y0): the line's start relative to the point, (dx, dy): the unit vector along the
// line.
float workout(float x0, float y0, float dx, float dy, float vx, float vy, float length) {
  const float c = dy * vx - dx * vy;
  if (std::fabs(c) < 0.001f) return -1;
  const float s = (x0 * dy - y0 * dx) / c;
  const float fromStart = (s * vx - x0) * dx + (s * vy - y0) * dy;  // distance along the line
  return s > 0 && fromStart >= 0 && fromStart <= length ? s : -1;
}

float Length(float dx, float dy) { return PoolMath::Sqrt(dx * dx + dy * dy); }

// Returns whether a ball that moves from (x, y) along the unit vector (vx, vy) touches the rail within
// `length`.
bool MeetsRail(const Rail& rail, float x, float y, float vx, float vy, float length) {
  const float railLength = Length(rail.x1 - rail.x0, rail.y1 - rail.y0);
  const float ex = (rail.x1 - rail.x0) / railLength, ey = (rail.y1 - rail.y0) / railLength;
  const float nx = r * ey, ny = r * -ex;
  const float x0 = rail.x0 - x, y0 = rail.y0 - y;
  const float touches[] = {calcAimTargetWith(vx, vy, x0, y0, r),
                           calcAimTargetWith(vx, vy, rail.x1 - x, rail.y1 - y, r),
                           workout(x0 + nx, y0 + ny, ex, ey, vx, vy, railLength),
                           workout(x0 - nx, y0 - ny, ex, ey, vx, vy, railLength)};
  // A ball that touches the rail at the start can still leave it.
  return std::ranges::any_of(touches, [&](float touch) { return touch > 0.01f && touch < length; });
}

// Returns whether a ball at (x, y) touches no rail. The limits are insideTableCorners less a ball's radius.
bool IsInside(float x, float y) { return std::fabs(x) < 962 && std::fabs(y) < 466.7f; }

// Returns whether the edge of a ball at (x, y) is less than 80 mm from an aim point.
bool IsNearPocket(float x, float y) {
  return std::ranges::any_of(quickholesPosition,
                             [&](const AimPoint& p) { return Length(p.x - x, p.y - y) < r + 80; });
}

// To roll over a distance, a ball needs the speed sqrt(2 * ROLLING_FORCE * distance). These factors
// replace the 2, because the ball loses some of its speed at each contact.
constexpr float kDirectPotFactor = 20, kBankPotFactor = 30;

}  // namespace

ShotFinder::ShotFinder(std::span<const PoolBall> balls) : count_(static_cast<int>(balls.size())) {
  for (int i = 0; i < count_; i++) balls_[i] = {{balls[i].x, balls[i].y}, balls[i].isAvailable};
}

int ShotFinder::LowestBallBetween(Point from, Point to, int moving, int ignored) const {
  const float dx = to.x - from.x, dy = to.y - from.y;
  for (int i = 1; i < count_; i++) {
    if (!balls_[i].onTable || i == moving || i == ignored) continue;
    const float touch = calcAimTargetWith(dx, dy, balls_[i].x - from.x, balls_[i].y - from.y, 2 * r);
    if (touch > 0 && touch < 1) return i;
  }
  return 0;
}

bool ShotFinder::MissesRails(Point from, Point to, int touchedSide) {
  if (IsInside(from.x, from.y) && IsInside(to.x, to.y)) return true;
  const float length = Length(to.x - from.x, to.y - from.y);
  const float vx = (to.x - from.x) / length, vy = (to.y - from.y) / length;
  return std::ranges::none_of(blockersPosition, [&](const Rail& rail) {
    return rail.side != touchedSide && MeetsRail(rail, from.x, from.y, vx, vy, length);
  });
}

bool ShotFinder::checkRoad(Point from, Point to, int ignored, int touchedSide) const {
  return LowestBallBetween(from, to, 0, ignored) == 0 && MissesRails(from, to, touchedSide);
}

// The cue ball doesn't block this path, because it will have moved by then.
bool ShotFinder::checkRoad1(int ind, int hole) {
  Path& road = potPaths_[ind][hole];
  if (road == Path::Unknown) {
    const Point pocket = {quickholesPosition[hole].x, quickholesPosition[hole].y};
    const bool isFree = LowestBallBetween(balls_[ind], pocket, ind, ind) == 0 &&
                        MissesRails(balls_[ind], pocket, /*touchedSide=*/-1);
    road = isFree ? Path::Free : Path::Blocked;
  }
  return road == Path::Free;
}

ShotFinder::Pot ShotFinder::PotTo(int ind, int hole) const {
  Pot pot;
  pot.vx = quickholesPosition[hole].x - balls_[ind].x;
  pot.vy = quickholesPosition[hole].y - balls_[ind].y;
  pot.length = Length(pot.vx, pot.vy);
  pot.ghost = {balls_[ind].x - pot.vx / pot.length * (2 * r), balls_[ind].y - pot.vy / pot.length * (2 * r)};
  return pot;
}

std::optional<ShotFinder::Shot> ShotFinder::checkStraightPot(int ind, int hole, float cosda) {
  const Pot pot = PotTo(ind, hole);
  const float wx = pot.ghost.x - balls_[0].x, wy = pot.ghost.y - balls_[0].y;
  const float length = Length(wx, wy);
  const float cut = (pot.vx * wx + pot.vy * wy) / (pot.length * length);  // cosine of the cut angle
  if (!(cut >= kMinCut && cut > cosda)) return {};
  const float strength =
      PoolMath::Sqrt((pot.length + length) * PoolRule::ROLLING_FORCE * kDirectPotFactor / cut);
  if (strength > PoolRule::MAX_STRENGTH || !checkRoad1(ind, hole) || !checkRoad(balls_[0], pot.ghost, ind))
    return {};
  return Shot{pot.length + length, PoolMath::Atan2Deg(wy, wx), strength, cut};
}

// Mirrors the path at the line where the ball's centre is when the ball touches the rail.
std::optional<ShotFinder::Bank> ShotFinder::FindBank(int side, Point target) const {
  const Point cue = balls_[0];
  const bool isEndRail = side == Left || side == Right;
  const float lineDistance = (isEndRail ? kRight : kTop) - r;  // from the middle of the table
  const float line = side == Left || side == Bottom ? -lineDistance : lineDistance;  // its x or y
  if ((isEndRail ? target.x : target.y) / line >= 1) return {};  // in a pocket's jaws, behind that line
  Bank bank;
  bank.side = side;
  bank.mirror = isEndRail ? Point{2 * line - cue.x, cue.y} : Point{cue.x, 2 * line - cue.y};
  const float mx = target.x - bank.mirror.x, my = target.y - bank.mirror.y;
  bank.length = Length(mx, my);
  if (std::fabs(isEndRail ? mx : my) < 1) return {};  // the path runs along the rail
  bank.contact = isEndRail ? Point{line, bank.mirror.y + my / mx * (line - bank.mirror.x)}
                           : Point{bank.mirror.x + mx / my * (line - bank.mirror.y), line};
  bank.angle = isEndRail ? PoolMath::Atan2Deg(my, -mx) : PoolMath::Atan2Deg(-my, mx);
  return bank;
}

bool ShotFinder::IsBankFree(const Bank& bank, Point target, int ind) const {
  return !IsNearPocket(bank.contact.x, bank.contact.y) &&
         checkRoad(balls_[0], bank.contact, /*ignored=*/-1, bank.side) &&
         checkRoad(bank.contact, target, ind, bank.side);
}

std::optional<ShotFinder::Shot> ShotFinder::checkPotByBlocker(int ind, int hole) {
  if (!checkRoad1(ind, hole)) return {};
  const Pot pot = PotTo(ind, hole);
  std::optional<Shot> best;
  for (const int side : {Left, Bottom, Right, Top}) {
    const auto bank = FindBank(side, pot.ghost);
    if (!bank) continue;
    const float mx = pot.ghost.x - bank->mirror.x, my = pot.ghost.y - bank->mirror.y;
    const float cut = (pot.vx * mx + pot.vy * my) / (pot.length * bank->length);  // cosine of the cut angle
    const float distance = pot.length + bank->length;
    if (cut < kMinCut || (best && distance >= best->distance)) continue;
    const float strength =
        std::max(PoolMath::Sqrt(distance * PoolRule::ROLLING_FORCE * kBankPotFactor / cut), kMinBankStrength);
    if (strength > PoolRule::MAX_STRENGTH || !IsBankFree(*bank, pot.ghost, ind)) continue;
    best = Shot{distance, bank->angle, strength, cut};
  }
  return best;
}

ShotFinder::Shot ShotFinder::DirectShot(int ind) const {
  const float dx = balls_[ind].x - balls_[0].x, dy = balls_[ind].y - balls_[0].y;
  return {Length(dx, dy), PoolMath::Atan2Deg(dy, dx)};
}

std::optional<ShotFinder::Shot> ShotFinder::checkStraightShot(int ind, float maxDistance) const {
  Shot shot = DirectShot(ind);
  if (shot.distance - 2 * r >= maxDistance) return {};
  const Point cue = balls_[0], ball = balls_[ind];
  if (checkRoad(cue, ball, ind)) return shot;

  // Turn the aim away from the ball in the way, until the cue ball just passes it.
  const float dx = ball.x - cue.x, dy = ball.y - cue.y;
  const int inTheWay = LowestBallBetween(cue, ball, 0, ind);
  if (inTheWay == 0) return {};  // a rail is in the way
  const Point blocker = balls_[inTheWay];
  const bool isBlockerLeft = dx * (blocker.y - cue.y) - dy * (blocker.x - cue.x) > 0;
  const float turn = isBlockerLeft ? -0.1f : 0.1f;
  for (;;) {
    shot.angle += turn;
    const float c = PoolMath::CosDeg(shot.angle), s = PoolMath::SinDeg(shot.angle);
    shot.distance = calcAimTargetWith(c, s, dx, dy, 2 * r);
    if (!(shot.distance > 0)) return {};
    if (LowestBallBetween(cue, {cue.x + c * shot.distance, cue.y + s * shot.distance}, 0, ind) == 0)
      return shot;
  }
}

std::optional<ShotFinder::Shot> ShotFinder::checkShotByBlocker(int ind) const {
  std::optional<Shot> best;
  for (const int side : {Left, Bottom, Right, Top}) {
    const auto bank = FindBank(side, balls_[ind]);
    if (!bank || (best && bank->length >= best->distance) || !IsBankFree(*bank, balls_[ind], ind)) continue;
    best = Shot{bank->length, bank->angle};
  }
  return best;
}

std::optional<ShotFinder::Placement> ShotFinder::checkFreeballPot(int ind, int hole) {
  if (!checkRoad1(ind, hole)) return {};
  const Pot pot = PotTo(ind, hole);
  const Point ball = balls_[ind];
  const float ux = -pot.vx / pot.length, uy = -pot.vy / pot.length;

  // The free distance behind the ball, up to the next ball or rail.
  float freeDistance = std::numeric_limits<float>::max();
  const auto limitTo = [&](float distance) {  // 0 or less: nothing is in the way
    if (distance > 0 && distance < freeDistance) freeDistance = distance;
  };
  for (int i = 1; i < count_; i++) {
    if (i != ind && balls_[i].onTable) {
      limitTo(calcAimTargetWith(ux, uy, balls_[i].x - ball.x, balls_[i].y - ball.y, 2 * r));
    }
  }
  for (const Rail& rail : quickblockersPosition) {
    const float length = Length(rail.x1 - rail.x0, rail.y1 - rail.y0);
    const float ex = (rail.x1 - rail.x0) / length, ey = (rail.y1 - rail.y0) / length;
    // Follow the point of the ball that would touch this rail first.
    const float side = ux * ey - uy * ex >= 0 ? r : -r;
    limitTo(workout(rail.x0 - (ball.x + side * ey), rail.y0 - (ball.y - side * ex), ex, ey, ux, uy, length));
  }
  if (freeDistance < 2 * r || freeDistance == std::numeric_limits<float>::max()) return {};

  const float d = std::clamp(freeDistance / 2, 2 * r, 10 * r);  // from the cue ball to the object ball
  const float strength = PoolMath::Sqrt((pot.length + d) * PoolRule::ROLLING_FORCE * kDirectPotFactor);
  return Placement{ball.x + ux * d,
                   ball.y + uy * d,
                   {pot.length, PoolMath::Atan2Deg(-uy, -ux), std::min(strength, PoolRule::MAX_STRENGTH), 1}};
}

}  // namespace pool
