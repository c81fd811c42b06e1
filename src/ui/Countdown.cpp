/*
 * Turns a server-time deadline into a text that is rewritten only when the second changes, and
 * calls a callback once at zero.
 */
#include "ui/Countdown.h"

#include <algorithm>
#include <utility>

#include "core/time/TimeUtil.h"

void Countdown::CountDownTo(int64_t endMs, std::function<void()> onEnd) {
  endMs_ = endMs;
  onEnd_ = std::move(onEnd);
  // No real count is -1, so the new text is always written.
  shownSeconds_ = -1;
  UpdateText();
}

int64_t Countdown::RemainingMs() const {
  return std::max<int64_t>(endMs_ - TimeUtil::CurrentTimeMills_Server(), 0);
}

void Countdown::UpdateText() {
  const int64_t seconds = (RemainingMs() + 999) / 1000;  // rounds up: 0 means that the time is up
  if (seconds == shownSeconds_) return;
  shownSeconds_ = seconds;
  label->setText(TimeUtil::GetTimeWithColonFormat(seconds * 1000));
}

void Countdown::Update(float) {
  if (endMs_ == 0 || !TimeUtil::isServerTimeValid) return;  // no end, or no server time yet
  UpdateText();
  // Emptying `onEnd_` before the call lets the callback start another countdown.
  if (shownSeconds_ == 0)
    if (const auto onEnd = std::exchange(onEnd_, {})) onEnd();
}
