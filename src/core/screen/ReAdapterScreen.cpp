/*
 * Evens out a distorted world scale by shrinking the node's larger axis.
 */
#include "core/screen/ReAdapterScreen.h"

#include "engine/input/Touch.h"

void ReAdapterScreen::Start() {
  initedoriginScale = false;
  Resize();
  touch().onResize.connect(*this, [this] { Resize(); });
}

void ReAdapterScreen::Resize() {
  if (!initedoriginScale) originScale = node().scale();
  initedoriginScale = true;
  // Undoes the previous correction first, so that worldScale() is measured without it.
  node().setScale(originScale);
  const Vec3 worldScale = node().worldScale();
  // A world scale of 1 × 1.25 multiplies the original y by 0.8.
  if (worldScale.x < worldScale.y && isSnapHeight)
    node().setScale({originScale.x, worldScale.x / worldScale.y * originScale.y, originScale.z});
  else if (worldScale.x > worldScale.y && isSnapWidth)
    node().setScale({worldScale.y / worldScale.x * originScale.x, originScale.y, originScale.z});
}
