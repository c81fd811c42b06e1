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
  node().setScale(originScale);
  const Vec3 world = node().worldScale();
  if (world.x < world.y && isSnapHeight)
    node().setScale({originScale.x, world.x / world.y * originScale.y, originScale.z});
  else if (world.x > world.y && isSnapWidth)
    node().setScale({world.y / world.x * originScale.x, originScale.y, originScale.z});
}
