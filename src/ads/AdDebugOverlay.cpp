#include "ads/AdDebugOverlay.h"

#include <fmt/format.h>

#include <algorithm>

#include "ads/library/ImmersiveAdAnchor.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"

namespace {
std::string Line(bool good, const std::string& text) {
  return fmt::format("[{}]{}[-]\n", good ? "73ff80" : "ff6161", text);
}
std::string Line(const AdCheck::Line& check) {
  return Line(check.ok, fmt::format("{}: {} | {}{}{}", check.label, check.ok ? "OK" : "FAIL", check.status,
                                    check.message.empty() ? "" : " | ", check.message));
}
}  // namespace

void ImmersiveInGameDisplayAdDebugOverlay::Update(float) {
  const QuilletAds* ads = QuilletAds::Instance();
  if (!ads) return;  // the layout is shown in a game without adverts
  left_ -= clockNow().realDt;
  if (left_ > 0) return;
  left_ = pollInterval;
  const Camera* camera = ads->MeasureCamera();
  std::string text = "=== Immersive Ad Debug ===\n";
  text +=
      Line(ads->IsReady() && camera, fmt::format("Init: {} | MeasureCam: {}", ads->IsReady() ? "yes" : "no",
                                                 camera ? camera->node().name() : "none"));
  for (const ImmersiveAdAnchor* place : scenes().all<ImmersiveAdAnchor>()) {
    if (!place->IsShowing()) continue;
    const AdCheck check = place->Picture()->inspect();
    bool viewable = true;
    text += "\n" + place->adName + "\n";
    for (const auto& line : check.viewable) {
      text += Line(line);
      viewable = viewable && line.ok;
    }
    text += Line(viewable, viewable ? "Viewability: Viewable" : "Viewability: Not Viewable") +
            Line(check.clickable);
  }
  label->setText(text);
  constexpr float kEdges = 16, kMost = 300;
  back->size.y = std::min(label->localRect().h + kEdges, kMost);
}
