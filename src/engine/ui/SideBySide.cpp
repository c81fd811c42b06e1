/*
 * Adds up the widths of the active children that have a widget, then places them in a second pass.
 */
#include "engine/ui/SideBySide.h"

#include <algorithm>

#include "engine/scene/Node.h"

void SideBySide::Apply() {
  float totalWidth = -gap;  // there is no gap after the last child
  const auto forEachShown = [&](auto&& visit) {
    for (auto& child : node().children())
      if (const Widget* widget = child->activeSelf() ? child->get<Widget>() : nullptr)
        visit(*child, widget->localRect());
  };
  forEachShown([&](Node& child, Rect r) { totalWidth += r.w * child.scale().x + gap; });
  // Without such children totalWidth is -gap, hence the lower bound of 1.
  if (most > 0) node().setScale(std::min(1.0f, most / std::max(totalWidth, 1.0f)));
  float x = align == Align::Left ? 0 : align == Align::Right ? -totalWidth : -totalWidth / 2;
  forEachShown([&](Node& child, Rect r) {
    // Puts the widget's left edge at x: r.x = -20 at scale 1 gives x + 20.
    child.setX(x - r.x * child.scale().x);
    x += r.w * child.scale().x + gap;
  });
}
