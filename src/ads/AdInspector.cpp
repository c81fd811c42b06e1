#include "ads/AdInspector.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Widget.h"

namespace {
constexpr int kGrid = 7;  // the image is checked in 7 x 7 patches

AdCheck::Line Line(std::string_view label, bool ok, std::string message) {
  return {label, ok, ok ? "Viewable" : "NotViewable", std::move(message)};
}

/// Returns the angle in degrees at which the camera sees the image: 0 is straight on.
float Angle(const Node& picture, const Camera& camera) {
  const Vec3 direction =
      camera.orthographic ? camera.node().forward() : picture.worldPosition() - camera.node().worldPosition();
  return glm::degrees(
      std::acos(std::min(std::abs(glm::dot(glm::normalize(direction), picture.forward())), 1.0f)));
}

/// A small part of the image, as it appears on the screen.
struct Patch {
  Vec2 center{0};  // pixels
  float area = 0;  // square pixels
};

/// Returns the patches whose centres are on the screen.
std::vector<Patch> VisiblePatches(const Node& picture, Vec2 size, const Camera& camera) {
  const Rect screen{0, 0, surfaceSize().x, surfaceSize().y};
  const Vec2 step = size / float(kGrid);
  const auto project = [&](Vec2 point) { return camera.worldToScreen(picture.toWorld(Vec3(point, 0))); };
  std::vector<Patch> patches;
  for (int i = 0; i < kGrid * kGrid; ++i) {
    const Vec2 corner = Vec2(i % kGrid, i / kGrid) * step - size / 2.0f;
    const Vec3 center = project(corner + step / 2.0f);
    if (center.z <= 0 || !screen.contains(Vec2(center))) continue;
    // Two sides of the patch on the screen. Their cross product is its area.
    const Vec2 across = Vec2(project(corner + Vec2(step.x, step.y / 2)) - center) * 2.0f,
               up = Vec2(project(corner + Vec2(step.x / 2, step.y)) - center) * 2.0f;
    patches.push_back({Vec2(center), std::abs(across.x * up.y - across.y * up.x)});
  }
  return patches;
}

/// Counts the patches that other images of the interface hide. Images of the ad itself, in the node `ad` or
/// its children, don't count.
int CountCovered(const Node& ad, const std::vector<Patch>& patches, const Camera& camera,
                 const Widget* ownWidget) {
  constexpr float kMinAlpha = 0.5f;  // fainter images hide nothing
  std::vector<char> isCovered(patches.size());
  for (const Camera* other : scenes().active<Camera>()) {
    if (other->order < camera.order) continue;
    // A camera draws its widgets after its scene, so every widget is above an image in the scene.
    bool isAbove = other != &camera || !ownWidget;
    // The items are in the order of drawing: those after the ad's own widget are above it.
    for (const Painter::Item& item : painter().itemsDrawnBy(*other)) {
      if (item.widget == ownWidget) isAbove = true;
      const bool isImage = dynamic_cast<Sprite*>(item.widget) || dynamic_cast<Picture*>(item.widget);
      const bool isOpaque = item.alpha * item.widget->alpha() >= kMinAlpha;
      if (!isAbove || !isImage || !isOpaque || item.widget->node().isWithin(ad)) continue;
      for (size_t i = 0; i < patches.size(); ++i) {
        const Vec2 point = patches[i].center,
                   inWidget = Vec2(item.widget->node().toLocal(other->screenToWorld({point, 1})));
        if (item.clip.contains(point) && item.widget->localRect().contains(inWidget)) isCovered[i] = true;
      }
    }
  }
  return int(std::count(isCovered.begin(), isCovered.end(), true));
}
}  // namespace

std::vector<AdCheck::Line> InspectView(const Node& picture, Vec2 size, const Camera* camera,
                                       const Widget* ownWidget) {
  constexpr float kMaxAngle = 70, kMinArea = 0.5f;  // degrees, percent of the screen
  // Percent of the image that must be on the screen. Of this part, less than the same percentage may be
  // covered.
  constexpr int kMinPercent = 50;
  const bool isVisible = picture.activeInTree() && camera && camera->active();
  std::vector<AdCheck::Line> lines{Line("Visible", isVisible, "")};
  if (!isVisible) {
    for (const auto* label : {"Angle", "On Screen", "Area", "Occlusion"})
      lines.push_back(Line(label, false, ""));
    return lines;
  }
  const std::vector<Patch> patches = VisiblePatches(picture, size, *camera);
  float area = 0;
  for (const Patch& patch : patches) area += 100 * patch.area / (surfaceSize().x * surfaceSize().y);
  const float angle = Angle(picture, *camera);
  const int visibleCount = int(patches.size()),
            coveredCount = CountCovered(picture, patches, *camera, ownWidget);
  const int onScreen = 100 * visibleCount / (kGrid * kGrid);
  const int covered = visibleCount == 0 ? 0 : 100 * coveredCount / visibleCount;
  lines.push_back(Line("Angle", angle <= kMaxAngle, fmt::format("{:.0f} degrees", angle)));
  lines.push_back(Line("On Screen", onScreen >= kMinPercent, fmt::format("{} %", onScreen)));
  lines.push_back(Line("Area", area >= kMinArea, fmt::format("{:.1f} % of the screen", area)));
  lines.push_back(
      Line("Occlusion", onScreen > 0 && covered < kMinPercent, fmt::format("{} % covered", covered)));
  return lines;
}
