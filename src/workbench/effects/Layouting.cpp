/*
 * Sizes and places nodes by code: stretches a widget between edges taken from a target, lines up
 * copies of a pattern, and evens out an unequal scale. The first repeats its work on each resize,
 * the second runs once at start, and the third retries from step to step until it succeeds once,
 * which `scaled` records.
 */
#include "workbench/effects/Layouting.h"

#include <cmath>

#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"

namespace {
// The names stand in the order of the enumerators.
constexpr std::string_view kHoriz[] = {"Left", "Right", "Center"}, kVert[] = {"Top", "Bottom", "Center"};
}  // namespace

std::span<const std::string_view> EnumNames(SimpleAnchor::HorizPivot) { return kHoriz; }
std::span<const std::string_view> EnumNames(SimpleAnchor::VertPivot) { return kVert; }

void SimpleAnchor::Start() {
  Resize();
  touch().onResize.connect(*this, [this] { Resize(); });
}

void SimpleAnchor::Resize() {
  if (!Target) return;
  std::array<Vec3, 4> corners;
  if (const Widget* widget = Target->get<Widget>())
    corners = widget->worldCorners();
  else if (const Panel* panel = Target->get<Panel>())
    corners = panel->worldCorners();
  else
    return;
  const Vec3 low = corners[0], high = corners[2];
  const UIRoot* root = node().above<UIRoot>();
  const float unit = root ? root->node().scale().x : 1;  // size of a design unit in the scene
  // Example: with a target from x = 100 to 300, a unit of 0.5, `Center` and a distance of 20, the
  // edge lies at 100 + 200 * 0.5 + 0.5 * 20 = 210.
  const auto worldX = [&](HorizPivot pivot, int distance) {
    const float fraction = pivot == HorizPivot::Left ? 0 : pivot == HorizPivot::Right ? 1 : 0.5f;
    return low.x + (high.x - low.x) * fraction + unit * float(distance);
  };
  const auto worldY = [&](VertPivot pivot, int distance) {
    const float fraction = pivot == VertPivot::Bottom ? 0 : pivot == VertPivot::Top ? 1 : 0.5f;
    return low.y + (high.y - low.y) * fraction + unit * float(distance);
  };
  const float left = worldX(LeftPivot, Left), right = worldX(RightPivot, Right);
  const float bottom = worldY(BottomPivot, Bottom), top = worldY(TopPivot, Top);
  node().setWorldPosition({(left + right) / 2, (bottom + top) / 2, Target->worldPosition().z});
  if (Widget* widget = node().get<Widget>())
    widget->size = Vec2(std::abs(right - left), std::abs(top - bottom)) / unit;
}

void DistributeObj::Start() {
  for (int i = 0; i < num; ++i) {
    Node& item = *copy(*pattern, &node());
    item.setName(pattern->name() + std::to_string(i));
    item.setScale(1);
    // Example: 5 copies over 800 stand at -400, -200, 0, 200 and 400. A single copy stands at 0,
    // which avoids a division by zero.
    item.setPosition({num > 1 ? areaLength * (float(i) / float(num - 1) - 0.5f) : 0, 0, 0});
    item.setActive(true);
  }
}

void UpdatePanelScale::Enable() {
  if (scaled) return;
  // Tries from the next step on, once in each step, until the scale is corrected.
  loop().start(*this, [this, waited = false]() mutable {
    if (waited && DelayScale()) return Wait::done();
    waited = true;
    return Wait::nextStep();
  });
}

/// Corrects the scale. Returns false while it is 0, as in a dialog that is still opening.
bool UpdatePanelScale::DelayScale() {
  // A second correction would divide the clip area again.
  if (scaled) return true;
  const Vec3 world = node().worldScale();
  if (world.x == 0 || world.y == 0 || world.z == 0) return false;
  const auto* list = node().get<ScrollView>();
  const bool hasOneDirection = list && list->horizontal != list->vertical;
  // The list keeps its scale in the direction in which it scrolls.
  const float evenScale = !hasOneDirection ? 1 : list->horizontal ? world.x : world.y;
  // Example: a horizontal list with local scale 1 and world scale (2, 1, 1) gets (1, 2, 2), so its
  // world scale becomes (2, 2, 2).
  const Vec3 newScale = node().scale() * evenScale / world;
  node().setScale(newScale);
  if (Panel* panel = node().get<Panel>()) {
    panel->clipSize /= Vec2(newScale);
    panel->clipOffset /= Vec2(newScale);
  }
  // The inverse cancels the new scale for the rows: (1, 2, 2) gives (1, 0.5, 0.5).
  for (auto& child : node().children()) child->setScale(1.0f / newScale);
  scaled = true;
  return true;
}
