/*
 * Updates the `Volume`s below a guard's node from the state of the finger: they are all enabled
 * while no finger is down, otherwise the derived guard decides by the topmost widget.
 */
#include "ads/library/ImmersiveClickGuards.h"

#include <algorithm>

#include "engine/draw/Casts.h"
#include "engine/input/Touch.h"

namespace {
// The widget's own node counts as inside. A null `host` contains nothing, so without an `adUiHost`
// no press is allowed.
bool IsInside(const Widget& widget, const Node* host) {
  for (const Node* ancestor = &widget.node(); ancestor && host; ancestor = ancestor->parent())
    if (ancestor == host) return true;
  return false;
}
}  // namespace

void ImmersiveClickGuard::Update(float) {
  const Vec2 point = touch().point();
  const bool isAllowed =
      !touch().isDown() || (!touch().ignoresPressAt(point) && Allows(touch().widgetAt(point)));
  for (Volume* volume : node().allBelow<Volume>())
    if (volume->enabled() != isAllowed) volume->setEnabled(isAllowed);
}

bool ImmersiveWorldClickGuard::Allows(const Widget* top) const {
  return !top || std::any_of(ignoreUi.begin(), ignoreUi.end(),
                             [&](const Ref<Node>& ignored) { return IsInside(*top, ignored.get()); });
}

bool ImmersiveUiHostClickGuard::Allows(const Widget* top) const {
  return top && IsInside(*top, adUiHost.get()) && top->shownAlpha() > 0;
}
