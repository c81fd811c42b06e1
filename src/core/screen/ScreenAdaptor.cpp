/*
 * Scales a node by the screen's width factor at the start and after each resize; `adjustPos`
 * applies the same factor to its x position.
 */
#include "core/screen/ScreenAdaptor.h"

#include <algorithm>

#include "core/screen/DeviceUtil.h"
#include "engine/input/Touch.h"

float ScreenAdaptor::getScaleX() { return std::min(DeviceUtil::adjustScaleX, 1.f); }

float ScreenAdaptor::getScaleXByScreenAdaptor(const Node& node) {
  return node.parent() && node.parent()->above<ScreenAdaptor>() ? getScaleX() : 1;
}

void ScreenAdaptor::Start() {
  initedOriginPos = false;
  Resize();
  touch().onResize.connect(*this, [this] { Resize(); });
}

void ScreenAdaptor::Resize() {
  const float scale = getScaleX();
  node().setScale({scale, notScaleY ? 1 : scale, node().scale().z});
  if (adjustPos) AdjustPos();
}

void ScreenAdaptor::AdjustPos() {
  // Read only once, so that repeated resizes scale the original x: 100 at a factor of 0.8 stays 80
  // instead of shrinking to 64.
  if (!initedOriginPos) originPos = node().position();
  initedOriginPos = true;
  node().setX(originPos.x * getScaleX());
}
