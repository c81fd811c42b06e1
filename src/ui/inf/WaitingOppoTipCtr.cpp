/*
 * Slides a tip in, and a timer slides it out again unless Hide comes first.
 */
#include "ui/inf/WaitingOppoTipCtr.h"

#include "engine/ui/UiTweens.h"

namespace {
constexpr float kSlideSeconds = 1;
}

void WaitingOppoTipCtr::Show(float showTime) {
  isShowing = true;
  SetItemVisible(tip, true);
  slide_ = tween(*this, localY(tip->node()), endY, kSlideSeconds);
  // The time for the slide is added: with `showTime` 3, Hide runs after 4 s.
  timer = after(*this, showTime + kSlideSeconds, [this] { Hide(); });
}

void WaitingOppoTipCtr::Hide() {
  timer.kill();
  if (!isShowing) return;
  isShowing = false;
  slide_ =
      tween(*this, localY(tip->node()), startY, kSlideSeconds).then([this] { SetItemVisible(tip, false); });
}

void WaitingOppoTipCtr::_Reset() {
  timer.kill();
  slide_.kill();
  isShowing = false;
  tip->node().setY(startY);
  SetItemVisible(tip, false);
}
