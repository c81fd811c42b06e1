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
constexpr float kTipGap = 5;         // from the ball's centre to the tip of a cue at rest
constexpr float kCueRadius = 1.25f;  // with a small margin
constexpr float kSteepest = 60;
constexpr int kStroke = 15;  // steps for which the cue is shown after the contact

/// The rails that the cue must not touch: the position of their inner faces, their height and their width.
constexpr Vec2 kRail{54.5f, 104.1f};
constexpr float kRailTop = 4, kRailWidth = 6;

bool MeetsBox(Vec3 from, Vec3 way, Vec3 low, Vec3 high) {
  float enter = 0, leave = CueAim::cueLength + kTipGap;
  for (int i = 0; i < 3; ++i) {
    if (std::abs(way[i]) < 1e-6f) {
      if (from[i] < low[i] || from[i] > high[i]) return false;
      continue;
    }
    const float a = (low[i] - from[i]) / way[i], b = (high[i] - from[i]) / way[i];
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  }
  return enter <= leave;
}

/// Returns whether a cue that points from the ball along `way` would touch a rail or another ball.
bool Touches(const pool::PoolTable& table, Vec3 ball, Vec3 way) {
  // The axis of the cue has to pass the rails at this height or higher.
  const float top = kRailTop + kCueRadius / std::hypot(way.x, way.z);
  for (const float side : {-1.0f, 1.0f}) {
    const auto rail = [&](float nearX, float farX, float nearZ, float farZ) {
      return MeetsBox(ball, way, {std::min(nearX, farX), 0, std::min(nearZ, farZ)},
                      {std::max(nearX, farX), top, std::max(nearZ, farZ)});
    };
    if (rail(side * kRail.x, side * (kRail.x + kRailWidth), -kRail.y, kRail.y)) return true;
    if (rail(-kRail.x, kRail.x, side * kRail.y, side * (kRail.y + kRailWidth))) return true;
  }
  return std::any_of(table.balls.begin() + 1, table.balls.end(), [&](const pool::PoolBall& other) {
    if (!other.isAvailable) return false;
    const Vec3 there = TableView::place(other) - ball;
    const float along = glm::dot(there, way);
    return along > 0 && glm::length(there - way * along) < TableView::kBallRadius + kCueRadius;
  });
}
}  // namespace

Vec3 CueAim::Direction(float degrees) {
  const float radians = glm::radians(degrees);
  return {std::sin(radians), 0, std::cos(radians)};
}
float CueAim::AngleOf(Vec3 direction) { return glm::degrees(std::atan2(direction.x, direction.z)); }
float CueAim::Between(float from, float to) { return std::remainder(to - from, 360.0f); }

void CueAim::Follow(Vec3 ball, bool held) {
  if (ball == ball_) return;
  if (const Vec3 way = ghostBall_ - ball; carried_ && keepsGhostBall_ && way.x * way.x + way.z * way.z > 1)
    angle = AngleOf(way);
  const Vec3 butt = ball_ - Direction(angle) * (cueLength / 2 + kTipGap + cuePullMaxDistance * pull);
  if (const Vec3 way = ball - butt; !held && !carried_ && way.x * way.x + way.z * way.z > 1e-8f)
    angle = AngleOf(way);
  ball_ = ball;
}

void CueAim::PickUpBall(pool::PoolTable& table, bool keepsGoal) {
  carried_ = true;
  keepsGhostBall_ = keepsGoal;
  ghostBall_ = ball_ + Direction(angle) * (table.calcAimTarget(angle) * 0.1f);
}

void CueAim::ShowGuide(pool::PoolTable& table, TableView& view, bool lines, float length) {
  constexpr float r = pool::PoolRule::BALL_RADIUS, gap = 1.2f * r;
  const bool seen = shown || carried_;
  view.ghost.shown = seen;
  view.aimLine.shown = view.objectLine.shown = view.cueBallLine.shown = false;
  if (!seen) return;

  const float way = table.calcAimTarget(angle);
  targetBall = table.getLastAimBallIndex();
  const bool valid = table.IsValidAimBall();
  const auto& from = table.balls[size_t(table.rule->getClickTarget(table.roundstate))];
  const Vec2 ball{from.x, from.y}, along{pool::PoolMath::CosDeg(angle), pool::PoolMath::SinDeg(angle)};
  const Vec2 ghost = ball + along * way;

  const auto draw = [](TableView::Line& line, Vec2 start, Vec2 end) {
    line.shown = true;
    line.from = Vec2(start.y, start.x) * 0.1f;
    line.to = Vec2(end.y, end.x) * 0.1f;
  };
  view.ghost.at = Vec2(ghost.y, ghost.x) * 0.1f;
  view.ghost.color = valid ? Color{1, 1, 1, 162 / 255.0f} : Color{1, 0, 0, 162 / 255.0f};
  if (way > 2 * gap) draw(view.aimLine, ball + along * gap, ghost - along * gap);

  if (!lines || !valid || targetBall < 0) return;
  const auto& hit = table.balls[size_t(targetBall)];
  const Vec2 target{hit.x, hit.y};
  const Vec2 out = glm::normalize(target - ghost);  // the ball moves along the line through both centres
  const float full = glm::dot(along, out);
  const auto untilNextBall = [&](Vec2 start, Vec2 way) {  // distance to the contact with the next ball
    float reach = 1e9f;
    for (const pool::PoolBall& other : table.balls) {
      const Vec2 to = Vec2(other.x, other.y) - start;
      const float ahead = glm::dot(to, way), aside2 = glm::dot(to, to) - ahead * ahead;
      if (other.isAvailable && &other != &hit && &other != &from && ahead > 0 && aside2 < 4 * r * r)
        reach = std::min(reach, ahead - std::sqrt(4 * r * r - aside2) + r);
    }
    return reach;
  };
  if (const float reach = std::min(gap * (1 + length * full), untilNextBall(target, out)); reach > gap)
    draw(view.objectLine, target + out * gap, target + out * reach);

  // After a straight hit, the cue ball stops. After a cut, its distance grows with the square of the cut
  // angle's sine: from a few degrees on, a hard shot takes it to the cushion.
  constexpr float kLeastCut = 0.035f;  // sine of 2 degrees
  constexpr float kHard = 100000;      // mm for a cut of 90 degrees
  const Vec2 rest = along - out * full;
  const float cut = glm::length(rest);
  if (cut < kLeastCut) return;
  const Vec2 away = rest / cut;
  const float run = gap + std::min(gap * 0.6f * length, kHard * cut) * cut;
  if (const float reach = std::min(run, untilNextBall(ghost, away)); reach > gap)
    draw(view.cueBallLine, ghost + away * gap, ghost + away * reach);
}

void CueAim::RaiseButt(const pool::PoolTable& table) {
  const auto clear = [&](float tilt) {
    const float radians = glm::radians(tilt);
    return !Touches(table, ball_, -Direction(angle) * std::cos(radians) + Vec3(0, std::sin(radians), 0));
  };
  if (!clear(tilt_))
    tilt_ = std::min(tilt_ + 1, kSteepest);
  else if (tilt_ > 0 && clear(tilt_ - 1))
    tilt_ -= 1;
}

bool CueAim::IsNear(Vec3 place) const {
  constexpr float kRoom = 4;
  const float radians = glm::radians(tilt_);
  const Vec3 butt = -Direction(angle) * std::cos(radians) + Vec3(0, std::sin(radians), 0);
  const Vec3 to = place - ball_;
  const float along = std::clamp(glm::dot(to, butt), 0.0f, cueLength + cuePullMaxDistance);
  return glm::length(to - butt * along) < kRoom;
}

void CueAim::Strike() {
  if (shown) stroke_ = {ball_, angle, tilt_, pull, kStroke};
  shown = carried_ = false;
  pull = tilt_ = 0;
}

void CueAim::ShowCue(TableView& view, int cueId, bool flat) {
  view.cue.id = cueId;
  const auto show = [&](Vec3 ball, float aim, float tilt, float gap) {
    view.cue.shown = true;
    view.cue.pointAt(flat ? ball + Vec3(0, 5, 0) : ball, aim, flat ? 0 : tilt, gap);
  };
  view.cue.shown = false;
  if (shown) {
    stroke_.left = 0;
    return show(ball_, angle, tilt_, kTipGap + cuePullMaxDistance * pull);
  }
  if (stroke_.left <= 0) return;
  constexpr float kThrough = 6;  // how far the tip moves on after the contact, at full power
  const float part = 1 - float(stroke_.left--) / kStroke;
  show(stroke_.ball, stroke_.angle, stroke_.tilt,
       TableView::kBallRadius - kThrough * stroke_.force * std::sin(part * glm::pi<float>()));
}
