#include "core/screen/ShowFPS.h"

#include <fmt/format.h>

#include "engine/base/Loop.h"

void ShowFPS::Start() {
  lastInterval = clockNow().real;
  lastFrame = clockNow().frame;
}

void ShowFPS::Update(float) {
  const double passed = clockNow().real - lastInterval;
  if (passed <= updateInterval) return;
  if (label) label->setText(fmt::format("{:.0f}", double(clockNow().frame - lastFrame) / passed));
  Start();
}
