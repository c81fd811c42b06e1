/*
 * Sets the node's scale from DeviceUtil's factors at the start and after each resize.
 */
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
  // On a narrow screen, a ScreenAdaptor above has already fitted the width.
  if (ScreenAdaptor::isGameObjectScaledByScreenAdaptor(node())) return;
  float scale = DeviceUtil::adjustScaleX * DeviceUtil::fullscreenWidth / width;
  // With adjustScaleX 0.75 and width 800, the scale rises from 0.75 to 1, so the height stays
  // covered.
  if (keepAspectRatio) scale = std::max(scale, DeviceUtil::adjustScaleY);
  node().setScale({scale, keepAspectRatio ? scale : 1, node().scale().z});
}
