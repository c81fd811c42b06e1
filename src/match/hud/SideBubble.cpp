#include "match/hud/SideBubble.h"

#include <algorithm>

void SideBubble::PointLeft(bool left) {
  left_ = left;
  constexpr float kTail = 5;  // its middle beyond the bubble's edge
  const float side = node().get<Widget>()->size.x / 2 + kTail;
  tail->setX(left ? -side : side);
  tail->setEuler({0, 0, left ? -90.0f : 90.0f});
}

void SideBubble::StandBeside(const Widget& control) {
  constexpr float kTail = 12, kEdge = 236;  // room for the tail; the screen's upper and lower end
  const Vec2 own = node().get<Widget>()->size / 2.0f;
  const Vec3 at = node().parent()->toLocal(control.node().worldPosition());
  const bool left = at.x < 0;
  const float away = control.size.x / 2 + kTail + own.x;
  const float y = std::clamp(at.y, own.y - kEdge, kEdge - own.y);
  node().setPosition({left ? at.x + away : at.x - away, y, 0});
  PointLeft(left);
  tail->setY(at.y - y);
}
