#include "engine/ui/LongText.h"

#include <algorithm>
#include <utility>

void LongText::LateUpdate(float) {
  const float room = scroll->viewAtStart().h, height = label->localRect().h;
  if (std::exchange(room_, room) == room && std::exchange(height_, height) == height) return;
  height_ = height;
  const float top = (room - height) / 2;
  label->node().setY(fromTop ? top : std::min(0.0f, top));
  scroll->contentChanged();
  scroll->reset();
}
