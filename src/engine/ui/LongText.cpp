/*
 * Compares the heights of view and text with the stored ones, and moves the label only when one
 * differs.
 */
#include "engine/ui/LongText.h"

#include <algorithm>

void LongText::LateUpdate(float) {
  const float viewHeight = scroll->viewAtStart().h, textHeight = label->localRect().h;
  if (viewHeight == viewHeight_ && textHeight == textHeight_) return;
  viewHeight_ = viewHeight;
  textHeight_ = textHeight;
  const float yAtTop = (viewHeight - textHeight) / 2;  // with this position, the text begins at the top
  // A view of 100 and a text of 60 give 20, which min lowers to 0, the middle.
  label->node().setY(fromTop ? yAtTop : std::min(0.0f, yAtTop));
  scroll->contentChanged();
  scroll->reset();
}
