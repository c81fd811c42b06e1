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
constexpr int kSamples = 7;  // points in each direction at which the image is checked

AdCheck::Line Line(std::string_view label, bool ok, std::string message) {
  return {label, ok, ok ? "Viewable" : "NotViewable", std::move(message)};
}

/// Returns the angle in degrees at which the camera sees the image: 0 is straight on.
float Angle(const Node& picture, const Camera& eye) {
  const Vec3 way =
      eye.orthographic ? eye.node().forward() : picture.worldPosition() - eye.node().worldPosition();
  return glm::degrees(std::acos(std::min(std::abs(glm::dot(glm::normalize(way), picture.forward())), 1.0f)));
}

/// A part of the image: its centre on the screen, and its area there in pixels.
struct Part {
  Vec2 at{0};
  float pixels = 0;
};

/// Returns the parts that are on the screen.
std::vector<Part> PartsInSight(const Node& picture, Vec2 size, const Camera& eye) {
  const Rect screen{0, 0, surfaceSize().x, surfaceSize().y};
  const Vec2 step = size / float(kSamples);
  const auto project = [&](Vec2 at) { return eye.worldToScreen(picture.toWorld(Vec3(at, 0))); };
  std::vector<Part> parts;
  for (int i = 0; i < kSamples * kSamples; ++i) {
    const Vec2 corner = Vec2(i % kSamples, i / kSamples) * step - size / 2.0f;
    const Vec3 middle = project(corner + step / 2.0f);
    if (middle.z <= 0 || !screen.contains(Vec2(middle))) continue;
    const Vec2 across = Vec2(project(corner + Vec2(step.x, step.y / 2)) - middle) * 2.0f,
               up = Vec2(project(corner + Vec2(step.x / 2, step.y)) - middle) * 2.0f;
    parts.push_back({Vec2(middle), std::abs(across.x * up.y - across.y * up.x)});
  }
  return parts;
}

bool IsInside(const Node* node, const Node& around) {
  while (node && node != &around) node = node->parent();
  return node;
}

/// Counts the parts that other images of the interface hide.
int Covered(const Node& around, const std::vector<Part>& parts, const Camera& eye, const Widget* self) {
  constexpr float kDense = 0.5f;  // fainter images don't hide what is below
  std::vector<char> covered(parts.size());
  for (const Camera* camera : scenes().active<Camera>()) {
    if (camera->order < eye.order) continue;
    bool above = camera != &eye || !self;
    for (const Painter::Item& item : painter().gather(*camera)) {
      if (item.widget == self) above = true;
      const bool picture = dynamic_cast<Sprite*>(item.widget) || dynamic_cast<Picture*>(item.widget);
      if (above && picture && item.alpha * item.widget->alpha() >= kDense &&
          !IsInside(&item.widget->node(), around))
        for (size_t i = 0; i < parts.size(); ++i) {
          const Vec2 at = parts[i].at,
                     there = Vec2(item.widget->node().toLocal(camera->screenToWorld({at, 1})));
          if (item.clip.contains(at) && item.widget->localRect().contains(there)) covered[i] = true;
        }
    }
  }
  return int(std::count(covered.begin(), covered.end(), true));
}
}  // namespace

std::vector<AdCheck::Line> InspectView(const Node& picture, Vec2 size, const Camera* eye,
                                       const Widget* self) {
  constexpr float kSteepest = 70, kSmallest = 0.5f;  // degrees, percent of the screen
  constexpr int kHalf = 50;                          // percent of the image
  const bool visible = picture.activeInTree() && eye && eye->active();
  std::vector<AdCheck::Line> lines{Line("Visible", visible, "")};
  if (!visible) {
    for (const auto* label : {"Angle", "On Screen", "Area", "Occlusion"})
      lines.push_back(Line(label, false, ""));
    return lines;
  }
  const std::vector<Part> parts = PartsInSight(picture, size, *eye);
  float area = 0;
  for (const Part& part : parts) area += 100 * part.pixels / (surfaceSize().x * surfaceSize().y);
  const float angle = Angle(picture, *eye);
  const int seen = 100 * int(parts.size()) / (kSamples * kSamples),
            covered = parts.empty() ? 0 : 100 * Covered(picture, parts, *eye, self) / int(parts.size());
  lines.push_back(Line("Angle", angle <= kSteepest, fmt::format("{:.0f} degrees", angle)));
  lines.push_back(Line("On Screen", seen >= kHalf, fmt::format("{} %", seen)));
  lines.push_back(Line("Area", area >= kSmallest, fmt::format("{:.1f} % of the screen", area)));
  lines.push_back(Line("Occlusion", seen > 0 && covered < kHalf, fmt::format("{} % covered", covered)));
  return lines;
}
