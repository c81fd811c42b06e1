#include "match/hud/SideBubble.h"

#include <algorithm>

namespace {
// Design units.
constexpr float kTailOffset = 5;  // from the bubble's edge to the middle of the tail
constexpr float kGap = 12;        // between bubble and control
constexpr float kInset = 5;       // for a bubble above its control: distance between their outer edges
}  // namespace

void SideBubble::PointLeft(bool left) {
  pointsLeft_ = left;
  const float tailX = node().get<Widget>()->size.x / 2 + kTailOffset;
  tail->setX(left ? -tailX : tailX);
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
  const Vec3 controlAt = node().parent()->toLocal(control.node().worldPosition());
  const bool left = controlAt.x < 0;
  if (above) {
    const float offset = control.size.x / 2 - kInset - halfSize.x;
    const float x = left ? controlAt.x - offset : controlAt.x + offset;
    node().setPosition({x, controlAt.y + control.size.y / 2 + kGap + halfSize.y, 0});
    tail->setPosition({controlAt.x - x, -halfSize.y - kTailOffset, 0});
    return;
  }
  constexpr float kMaxY = 236;  // limit for the bubble's upper and lower edge
  const float offset = control.size.x / 2 + kGap + halfSize.x;
  const float y = std::clamp(controlAt.y, halfSize.y - kMaxY, kMaxY - halfSize.y);
  node().setPosition({left ? controlAt.x + offset : controlAt.x - offset, y, 0});
  PointLeft(left);
  tail->setY(controlAt.y - y);
}
