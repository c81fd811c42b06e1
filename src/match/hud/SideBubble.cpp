#include "match/hud/SideBubble.h"

#include <algorithm>

namespace {
constexpr float kTailOffset = 5;  // from the bubble's edge to the middle of the tail
constexpr float kGap = 12;        // between bubble and control
constexpr float kInset = 5;       // for a bubble above its control: distance between their outer edges
}  // namespace

void SideBubble::PointLeft(bool left) {
  pointsLeft_ = left;
  const float side = node().get<Widget>()->size.x / 2 + kTailOffset;
  tail->setX(left ? -side : side);
  tail->setEuler({0, 0, left ? -90.0f : 90.0f});
}

void SideBubble::LateUpdate(float) { control_ ? UpdatePosition() : PointLeft(pointsLeft_); }

void SideBubble::PlaceBeside(const Widget& control) {
  control_ = &control;
  UpdatePosition();
}

void SideBubble::UpdatePosition() {
  const Widget& control = *control_;
  const Vec2 halfSize = node().get<Widget>()->size / 2.0f;
  const Vec3 at = node().parent()->toLocal(control.node().worldPosition());
  const bool left = at.x < 0;
  if (above) {
    const float offset = control.size.x / 2 - kInset - halfSize.x;
    const float x = left ? at.x - offset : at.x + offset;
    node().setPosition({x, at.y + control.size.y / 2 + kGap + halfSize.y, 0});
    tail->setPosition({at.x - x, -halfSize.y - kTailOffset, 0});
    return;
  }
  constexpr float kMaxY = 236;  // limit for the bubble's upper and lower edge
  const float offset = control.size.x / 2 + kGap + halfSize.x;
  const float y = std::clamp(at.y, halfSize.y - kMaxY, kMaxY - halfSize.y);
  node().setPosition({left ? at.x + offset : at.x - offset, y, 0});
  PointLeft(left);
  tail->setY(at.y - y);
}
