/*
 * Sets the widget's size from the label's rectangle plus margin, and with a fixed height scales
 * down a label that is too wide.
 */
#include "engine/ui/FitText.h"

#include <glm/common.hpp>

#include <algorithm>

#include "engine/scene/Node.h"

void FitText::Apply() {
  Widget* frame = node().get<Widget>();
  if (!frame || !label) return;
  const Rect text = label->localRect();
  const Vec2 wanted = glm::clamp(Vec2(text.w, text.h) + room, least, most);
  frame->size = {wanted.x, height ? wanted.y : frame->size.y};
  if (height || most.x == kNoLimit) return;
  // With `most.x` 200, `room.x` 24 and a text 352 wide, the scale is 176 / 352 = 0.5; short texts
  // stay at 1.
  label->node().setScale(std::min(1.0f, (most.x - room.x) / std::max(text.w, 1.0f)));
}
