#include "match/CueAim.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

#include "match/table/TableView.h"
#include "pool/PoolMath.h"
#include "pool/PoolTable.h"

namespace {
// Lengths are scene units.
constexpr float kTipGap = 5;         // from the ball's centre to the tip of a cue at rest
constexpr float kCueRadius = 1.25f;  // with a small margin
constexpr float kMaxTilt = 60;       // degrees
constexpr int kStrokeSteps = 15;     // steps for which the cue stays visible after the contact

/// The rails that the cue must not touch: the position of their inner faces (x, z) and their height. They are
/// wider than kRailWidth, but the cue rises toward the butt, so it can only touch the inner faces.
constexpr Vec2 kRail{54.5f, 104.1f};
constexpr float kRailTop = 4, kRailWidth = 6;

constexpr float kMmToSceneUnits = 0.1f;
/// Converts a position of the simulation (x along the table) to the scene's (x, z).
Vec2 ToScene(Vec2 position) { return Vec2(position.y, position.x) * kMmToSceneUnits; }

/// Returns whether a cue that starts at `from` and points along `direction` passes through the box.
bool IntersectsBox(Vec3 from, Vec3 direction, Vec3 low, Vec3 high) {
  float enter = 0, leave = CueAim::cueLength + kTipGap;
  for (int i = 0; i < 3; ++i) {
    if (std::abs(direction[i]) < 1e-6f) {
      if (from[i] < low[i] || from[i] > high[i]) return false;
      continue;
    }
    const float a = (low[i] - from[i]) / direction[i], b = (high[i] - from[i]) / direction[i];
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  }
  return enter <= leave;
}

/// Returns the direction from the ball to the butt of the cue.
Vec3 ButtDirection(float angle, float tilt) {
  const float radians = glm::radians(tilt);
  return -CueAim::Direction(angle) * std::cos(radians) + Vec3(0, std::sin(radians), 0);
}

/// Returns whether a cue whose butt points from the ball along `butt` would touch a rail or another ball.
bool TouchesRailOrBall(const pool::PoolTable& table, Vec3 ball, Vec3 butt) {
  // The axis of the cue has to pass the rails at this height or higher.
  const float top = kRailTop + kCueRadius / std::hypot(butt.x, butt.z);
  for (const float side : {-1.0f, 1.0f}) {
    const auto rail = [&](float nearX, float farX, float nearZ, float farZ) {
      return IntersectsBox(ball, butt, {std::min(nearX, farX), 0, std::min(nearZ, farZ)},
                           {std::max(nearX, farX), top, std::max(nearZ, farZ)});
    };
    if (rail(side * kRail.x, side * (kRail.x + kRailWidth), -kRail.y, kRail.y)) return true;
    if (rail(-kRail.x, kRail.x, side * kRail.y, side * (kRail.y + kRailWidth))) return true;
  }
  return std::any_of(table.balls.begin() + 1, table.balls.end(), [&](const pool::PoolBall& other) {
    if (!other.isAvailable) return false;
    const Vec3 toOther = TableView::ballPosition(other) - ball;
    const float along = glm::dot(toOther, butt);
    return along > 0 && glm::length(toOther - butt * along) < TableView::kBallRadius + kCueRadius;
  });
}
}  // namespace

Vec3 CueAim::Direction(float degrees) {
  const float radians = glm::radians(degrees);
  return {std::sin(radians), 0, std::cos(radians)};
}
float CueAim::AngleOf(Vec3 direction) { return glm::degrees(std::atan2(direction.x, direction.z)); }
float CueAim::NormalizeAngle(float degrees) { return std::remainder(degrees, 360.0f); }
float CueAim::ShortestTurn(float from, float to) { return NormalizeAngle(to - from); }

void CueAim::FollowBall(Vec3 ball, bool keepsAngle) {
  if (ball == ballPosition_) return;
  // A very short vector has no clear direction.
  const auto pointAlong = [this](Vec3 vector, float minLength) {
    if (vector.x * vector.x + vector.z * vector.z > minLength * minLength) angle = AngleOf(vector);
  };
  if (isBallCarried_) {
    if (keepsGhostBall_) pointAlong(ghostBall_ - ball, /*minLength=*/1);
  } else if (!keepsAngle) {
    // The cue now points from the previous position of its middle to the ball.
    const float toMiddle = cueLength / 2 + kTipGap + cuePullMaxDistance * pull;
    const Vec3 cueMiddle = ballPosition_ - Direction(angle) * toMiddle;
    pointAlong(ball - cueMiddle, /*minLength=*/1e-4f);
  }
  ballPosition_ = ball;
}

void CueAim::PickUpBall(pool::PoolTable& table, bool keepsGhostBall) {
  isBallCarried_ = true;
  keepsGhostBall_ = keepsGhostBall;
  ghostBall_ = ballPosition_ + Direction(angle) * (table.calcAimTarget(angle) * kMmToSceneUnits);
}

void CueAim::ShowGuide(pool::PoolTable& table, TableView& view, bool showsBallPaths, float pathLength) {
  constexpr float r = pool::PoolRule::BALL_RADIUS;
  constexpr float gap = 1.2f * r;  // from the centre of a ball to the line that begins or ends there
  const bool isVisible = shown || isBallCarried_;
  view.ghost.shown = isVisible;
  view.aimLine.shown = view.objectLine.shown = view.cueBallLine.shown = false;
  if (!isVisible) return;

  // The positions below are those of the simulation: mm, x along the table.
  const float distance = table.calcAimTarget(angle);
  targetBall = table.getLastAimBallIndex();
  const bool valid = table.IsValidAimBall();
  const auto& cueBall = table.balls[size_t(table.rule->getClickTarget(table.roundstate))];
  const Vec2 start{cueBall.x, cueBall.y};
  const Vec2 aimDirection{pool::PoolMath::CosDeg(angle), pool::PoolMath::SinDeg(angle)};
  const Vec2 ghost = start + aimDirection * distance;

  const auto draw = [](TableView::Line& line, Vec2 from, Vec2 to) {
    line.shown = true;
    line.from = ToScene(from);
    line.to = ToScene(to);
  };
  view.ghost.position = ToScene(ghost);
  view.ghost.color = valid ? Color{1, 1, 1, 162 / 255.0f} : Color{1, 0, 0, 162 / 255.0f};
  if (distance > 2 * gap) draw(view.aimLine, start + aimDirection * gap, ghost - aimDirection * gap);

  if (!showsBallPaths || !valid || targetBall < 0) return;
  const auto& objectBall = table.balls[size_t(targetBall)];
  const Vec2 target{objectBall.x, objectBall.y};
  const Vec2 objectDirection = glm::normalize(target - ghost);     // along the line through both centres
  const float fullness = glm::dot(aimDirection, objectDirection);  // 1: a straight hit
  // Returns how far the front of a ball gets before it touches another ball.
  const auto distanceToNextBall = [&](Vec2 from, Vec2 direction) {
    float nearest = 1e9f;
    for (const pool::PoolBall& other : table.balls) {
      const Vec2 toOther = Vec2(other.x, other.y) - from;
      const float ahead = glm::dot(toOther, direction);
      const float asideSquared = glm::dot(toOther, toOther) - ahead * ahead;
      if (other.isAvailable && &other != &objectBall && &other != &cueBall && ahead > 0 &&
          asideSquared < 4 * r * r)
        nearest = std::min(nearest, ahead - std::sqrt(4 * r * r - asideSquared) + r);
    }
    return nearest;
  };
  const float objectLength =
      std::min(gap * (1 + pathLength * fullness), distanceToNextBall(target, objectDirection));
  if (objectLength > gap)
    draw(view.objectLine, target + objectDirection * gap, target + objectDirection * objectLength);

  // After a straight hit, the cue ball stops. After a cut, its distance grows with the square of the cut
  // angle's sine: from a few degrees on, a hard shot takes the ball to the cushion.
  constexpr float kMinCut = 0.035f;    // sine of 2 degrees
  constexpr float kFarthest = 100000;  // mm, for a cut of 90 degrees if `pathLength` set no limit
  const Vec2 sideways = aimDirection - objectDirection * fullness;
  const float cut = glm::length(sideways);  // sine of the cut angle
  if (cut < kMinCut) return;
  const Vec2 cueBallDirection = sideways / cut;
  const float run = gap + std::min(gap * 0.6f * pathLength, kFarthest * cut) * cut;
  const float cueBallLength = std::min(run, distanceToNextBall(ghost, cueBallDirection));
  if (cueBallLength > gap)
    draw(view.cueBallLine, ghost + cueBallDirection * gap, ghost + cueBallDirection * cueBallLength);
}

void CueAim::RaiseButt(const pool::PoolTable& table) {
  const auto isFree = [&](float tilt) {
    return !TouchesRailOrBall(table, ballPosition_, ButtDirection(angle, tilt));
  };
  if (!isFree(tilt_))
    tilt_ = std::min(tilt_ + 1, kMaxTilt);
  else if (tilt_ > 0 && isFree(tilt_ - 1))
    tilt_ -= 1;
}

bool CueAim::IsNear(Vec3 position) const {
  constexpr float kMargin = 4;
  const Vec3 butt = ButtDirection(angle, tilt_), fromBall = position - ballPosition_;
  const float along = std::clamp(glm::dot(fromBall, butt), 0.0f, cueLength + cuePullMaxDistance);
  return glm::length(fromBall - butt * along) < kMargin;
}

void CueAim::Strike() {
  if (shown) stroke_ = {ballPosition_, angle, tilt_, pull, kStrokeSteps};
  shown = isBallCarried_ = false;
  pull = tilt_ = 0;
}

void CueAim::ShowCue(TableView& view, int cueId, bool in2D) {
  view.cue.id = cueId;
  const auto show = [&](Vec3 ball, float cueAngle, float tilt, float gap) {
    view.cue.shown = true;
    // In the 2D view, the cue is level and above all balls.
    view.cue.pointAt(in2D ? ball + Vec3(0, 5, 0) : ball, cueAngle, in2D ? 0 : tilt, gap);
  };
  view.cue.shown = false;
  if (shown) {
    stroke_.stepsLeft = 0;
    return show(ballPosition_, angle, tilt_, kTipGap + cuePullMaxDistance * pull);
  }
  if (stroke_.stepsLeft <= 0) return;
  constexpr float kFollowThrough = 6;  // how far the tip moves on after the contact, at full power
  const float progress = 1 - float(stroke_.stepsLeft--) / kStrokeSteps;
  show(stroke_.ball, stroke_.angle, stroke_.tilt,
       TableView::kBallRadius - kFollowThrough * stroke_.force * std::sin(progress * glm::pi<float>()));
}
