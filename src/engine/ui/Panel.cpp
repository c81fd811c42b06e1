/*
 * Decides how deep a panel is drawn, who receives presses on its widgets, and where its clip
 * rectangle lies. The two `ignorePresses` methods only record a state and the real time;
 * `pressReceiver` compares them with the clock at each press.
 */
#include "engine/ui/Panel.h"

#include "engine/base/Loop.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

int Panel::drawDepth() const {
  if (!above) return depth;
  // Depths add up through nested panels: `above` 2 inside a panel whose depth is 10 gives 12.
  // Without an outer panel, `above` counts from 0.
  const Panel* outer = node().parent() ? node().parent()->above<Panel>() : nullptr;
  return above + (outer ? outer->drawDepth() : 0);
}

Panel::PressReceiver Panel::pressReceiver(const Widget& widget) const {
  constexpr double kReactionTime = 0.3;  // s: a press within this time was meant for what was there before
  const bool isTooEarly = clockNow().real - changeTime_ < kReactionTime;
  if (!closing_) return isTooEarly ? PressReceiver::Nobody : PressReceiver::Widget;
  return isTooEarly && !isBackground(widget) ? PressReceiver::Nobody : PressReceiver::Behind;
}
bool Panel::isBackground(const Widget& widget) {
  // One unit of slack: a height of 479.5 counts as full screen, 479 does not.
  return widget.size.x + 1 > UIRoot::screenWidth() && widget.size.y + 1 > UIRoot::kScreenHeight;
}
void Panel::ignorePressesBriefly() {
  closing_ = false;
  changeTime_ = clockNow().real;
}
void Panel::ignorePressesWhileClosing() {
  closing_ = true;
  changeTime_ = clockNow().real;
}

Rect Panel::clipRect() const {
  const Vec2 size = clipTo ? clipTo->size + clipSize : clipSize;
  return {clipOffset.x - size.x / 2, clipOffset.y - size.y / 2, size.x, size.y};
}

std::array<Vec3, 4> Panel::worldCorners() const {
  const Rect r = clipRect();
  return {node().toWorld({r.x, r.y, 0}), node().toWorld({r.x, r.y + r.h, 0}),
          node().toWorld({r.x + r.w, r.y + r.h, 0}), node().toWorld({r.x + r.w, r.y, 0})};
}

float UIRoot::unitsPerPixel() { return kScreenHeight / surfaceSize().y; }

float UIRoot::screenWidth() {
  const Vec2 size = surfaceSize();
  return kScreenHeight * size.x / size.y;
}
void UIRoot::Create() {
  constexpr float kVisibleHeight = 2;  // of the interface's camera, world units
  // 480 design units become 2 world units.
  node().setScale(kVisibleHeight / kScreenHeight);
}
