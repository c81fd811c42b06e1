#include "ads/library/ImmersiveClickGuards.h"

#include <algorithm>

#include "engine/draw/Casts.h"
#include "engine/input/Touch.h"

namespace {
bool IsInside(const Widget& widget, const Node* around) {
  for (const Node* at = &widget.node(); at && around; at = at->parent())
    if (at == around) return true;
  return false;
}
}  // namespace

void ImmersiveClickGuard::Update(float) {
  const bool open = !touch().isDown() || Allows(touch().widgetAt(touch().point()));
  for (Volume* volume : node().allBelow<Volume>())
    if (volume->enabled() != open) volume->setEnabled(open);
}

bool ImmersiveWorldClickGuard::Allows(const Widget* top) const {
  return !top || std::any_of(ignoreUi.begin(), ignoreUi.end(),
                             [&](const Ref<Node>& ignored) { return IsInside(*top, ignored.get()); });
}

bool ImmersiveUiHostClickGuard::Allows(const Widget* top) const {
  return top && IsInside(*top, adUiHost.get());
}
