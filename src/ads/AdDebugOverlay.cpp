/*
 * Writes a text report on the ads that are showing and renews it at a fixed interval. Each place
 * that shows an ad lets it inspect itself, and the results become coloured lines in one string
 * that replaces the label's text. Only the countdown is kept between updates.
 */
#include "ads/AdDebugOverlay.h"

#include <fmt/format.h>

#include <algorithm>

#include "ads/library/ImmersiveAdAnchor.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"

namespace {
std::string FormatLine(bool isPassed, const std::string& text) {
  constexpr const char *kGreen = "73ff80", *kRed = "ff6161";
  return fmt::format("[{}]{}[-]\n", isPassed ? kGreen : kRed, text);
}
std::string FormatLine(const AdCheck::Line& check) {
  return FormatLine(check.ok, fmt::format("{}: {} | {}{}{}", check.label, check.ok ? "OK" : "FAIL",
                                          check.status, check.message.empty() ? "" : " | ", check.message));
}
}  // namespace

void ImmersiveInGameDisplayAdDebugOverlay::Update(float) {
  const QuilletAds* ads = QuilletAds::Instance();
  if (!ads) return;  // a script can show this layout in a game without ads
  // The countdown starts at 0, so the first update that finds ads polls at once.
  timeToPoll_ -= clockNow().realDt;
  if (timeToPoll_ > 0) return;
  timeToPoll_ = pollInterval;
  const Camera* camera = ads->MeasureCamera();
  std::string text = "=== Immersive Ad Debug ===\n";
  text += FormatLine(ads->IsReady() && camera,
                     fmt::format("Init: {} | MeasureCam: {}", ads->IsReady() ? "yes" : "no",
                                 camera ? camera->node().name() : "none"));
  for (const ImmersiveAdAnchor* place : scenes().all<ImmersiveAdAnchor>()) {
    if (!place->IsShowing()) continue;
    const AdCheck check = place->Display()->inspect();
    // One failed line is enough to turn the summary red. The click check has its own line and
    // doesn't count here.
    bool viewable = true;
    text += "\n" + place->adName + "\n";
    for (const auto& line : check.viewable) {
      text += FormatLine(line);
      viewable = viewable && line.ok;
    }
    text += FormatLine(viewable, viewable ? "Viewability: Viewable" : "Viewability: Not Viewable") +
            FormatLine(check.clickable);
  }
  label->setText(text);
  constexpr float kMargins = 16, kMaxHeight = 300;
  // Read after `setText`, as the height follows the text: 100 gives 116, and from 284 on it stays
  // at 300.
  back->size.y = std::min(label->localRect().h + kMargins, kMaxHeight);
}
