#include "ui/inf/WaitingOppoTipCtr.h"

#include "engine/ui/UiTweens.h"

namespace {
constexpr float kSlide = 1;  // seconds
}

void WaitingOppoTipCtr::Show(float showTime) {
  isShowing = true;
  SetItemVisible(tip, true);
  slide_ = tween(*this, localY(tip->node()), endY, kSlide);
  timer = after(*this, showTime + kSlide, [this] { Hide(); });
}

void WaitingOppoTipCtr::Hide() {
  timer.kill();
  if (!isShowing) return;
  isShowing = false;
  slide_ = tween(*this, localY(tip->node()), startY, kSlide).then([this] { SetItemVisible(tip, false); });
}

void WaitingOppoTipCtr::_Reset() {
  timer.kill();
  slide_.kill();
  isShowing = false;
  tip->node().setY(startY);
  SetItemVisible(tip, false);
}
