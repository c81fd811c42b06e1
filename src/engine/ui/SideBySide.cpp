#include "engine/ui/SideBySide.h"

#include "engine/scene/Node.h"

void SideBySide::Apply() {
  float whole = -gap;
  const auto each = [&](auto&& visit) {
    for (auto& child : node().children())
      if (const Widget* widget = child->activeSelf() ? child->get<Widget>() : nullptr)
        visit(*child, widget->localRect());
  };
  each([&](Node& child, Rect r) { whole += r.w * child.scale().x + gap; });
  float x = align == Align::Left ? 0 : align == Align::Right ? -whole : -whole / 2;
  each([&](Node& child, Rect r) {
    child.setX(x - r.x * child.scale().x);
    x += r.w * child.scale().x + gap;
  });
}
