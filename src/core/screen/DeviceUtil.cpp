/*
 * Recomputes the shared scale factors from the surface size.
 */
#include "core/screen/DeviceUtil.h"

#include "core/log/Debuger.h"
#include "engine/draw/Renderer.h"

void DeviceUtil::updateByScreenResize() {
  const Vec2 size = surfaceSize();
  if (size.x <= 0 || size.y <= 0) return;  // the window is minimised
  width = size.x;
  height = size.y;
  scaleX = width / fullscreenWidth;
  scaleY = height / fullscreenHeight;
  ngui_Scale = height / fullscreenHeight;
  // For 1200 × 960 pixels, scaleX is 1.5 and ngui_Scale is 2, so this gives 0.75.
  adjustScaleX = scaleX / ngui_Scale;
  adjustScaleY = scaleY / ngui_Scale;
  Debuger::Log("DeviceUtil", "updateByScreenResize: width={} height={}", width, height);
}
