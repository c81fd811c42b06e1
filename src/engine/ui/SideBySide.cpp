#include "engine/ui/SideBySide.h"

#include <algorithm>

#include "engine/scene/Node.h"

void SideBySide::Apply() {
  float whole = -gap;
  const auto each = [&](auto&& visit) {
    for (auto& child : node().children())
      if (const Widget* widget = child->activeSelf() ? child->get<Widget>() : nullptr)
        visit(*child, widget->localRect());
  };
  each([&](Node& child, Rect r) { whole += r.w * child.scale().x + gap; });
  if (most > 0) node().setScale(std::min(1.0f, most / std::max(whole, 1.0f)));
  float x = align == Align::Left ? 0 : align == Align::Right ? -whole : -whole / 2;
  each([&](Node& child, Rect r) {
    child.setX(x - r.x * child.scale().x);
    x += r.w * child.scale().x + gap;
  });
}
