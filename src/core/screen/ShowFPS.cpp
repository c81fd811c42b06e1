/*
 * Divides the frames since the last reading by the real seconds they took: 90 frames in 1.5
 * seconds show 60.
 */
#include "core/screen/ShowFPS.h"

#include <fmt/format.h>

#include "engine/base/Loop.h"

void ShowFPS::Start() {
  lastInterval = clockNow().real;
  lastFrame = clockNow().frame;
}

void ShowFPS::Update(float) {
  const double seconds = clockNow().real - lastInterval;
  if (seconds <= updateInterval) return;
  if (label) label->setText(fmt::format("{:.0f}", double(clockNow().frame - lastFrame) / seconds));
  Start();  // begins the next interval
}
