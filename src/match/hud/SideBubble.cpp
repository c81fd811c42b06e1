#include "match/hud/SideBubble.h"

#include <algorithm>

namespace {
constexpr float kTail = 5;   // from the bubble's edge to the middle of the tail
constexpr float kRoom = 12;  // between bubble and control
constexpr float kInset = 5;  // for a bubble above its control: distance between their outer edges
}  // namespace

void SideBubble::PointLeft(bool left) {
  left_ = left;
  const float side = node().get<Widget>()->size.x / 2 + kTail;
  tail->setX(left ? -side : side);
  tail->setEuler({0, 0, left ? -90.0f : 90.0f});
}

void SideBubble::LateUpdate(float) { control_ ? Stand() : PointLeft(left_); }

void SideBubble::StandBeside(const Widget& control) {
  control_ = &control;
  Stand();
}

void SideBubble::Stand() {
  const Widget& control = *control_;
  const Vec2 own = node().get<Widget>()->size / 2.0f;
  const Vec3 at = node().parent()->toLocal(control.node().worldPosition());
  const bool left = at.x < 0;
  if (above) {
    const float aside = control.size.x / 2 - kInset - own.x;
    const float x = left ? at.x - aside : at.x + aside;
    node().setPosition({x, at.y + control.size.y / 2 + kRoom + own.y, 0});
    tail->setPosition({at.x - x, -own.y - kTail, 0});
    return;
  }
  constexpr float kEdge = 236;  // limit for the bubble's upper and lower edge
  const float away = control.size.x / 2 + kRoom + own.x;
  const float y = std::clamp(at.y, own.y - kEdge, kEdge - own.y);
  node().setPosition({left ? at.x + away : at.x - away, y, 0});
  PointLeft(left);
  tail->setY(at.y - y);
}
