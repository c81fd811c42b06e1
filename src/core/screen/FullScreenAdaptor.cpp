#include "core/screen/FullScreenAdaptor.h"

#include <algorithm>

#include "core/screen/DeviceUtil.h"
#include "core/screen/ScreenAdaptor.h"
#include "engine/input/Touch.h"

void FullScreenAdaptor::Start() {
  Resize();
  touch().onResize.connect(*this, [this] { Resize(); });
}

void FullScreenAdaptor::Resize() {
  if (ScreenAdaptor::isGameObjectScaledByScreenAdaptor(node())) return;
  float x = DeviceUtil::adjustScaleX * DeviceUtil::fullscreenWidth / width;
  if (keepAspectRatio) x = std::max(x, DeviceUtil::adjustScaleY);
  node().setScale({x, keepAspectRatio ? x : 1, node().scale().z});
}
