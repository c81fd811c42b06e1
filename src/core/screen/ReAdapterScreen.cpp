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
  const Vec3 total = node().worldScale();  // with the scales of all parents
  if (total.x < total.y && isSnapHeight)
    node().setScale({originScale.x, total.x / total.y * originScale.y, originScale.z});
  else if (total.x > total.y && isSnapWidth)
    node().setScale({total.y / total.x * originScale.x, originScale.y, originScale.z});
}
