#include "ui/Countdown.h"

#include <algorithm>
#include <utility>

#include "core/time/TimeUtil.h"

void Countdown::Until(int64_t end, std::function<void()> over) {
  end_ = end;
  over_ = std::move(over);
  shown_ = -1;
  Show();
}

int64_t Countdown::Left() const { return std::max<int64_t>(end_ - TimeUtil::CurrentTimeMills_Server(), 0); }

void Countdown::Show() {
  const int64_t seconds = (Left() + 999) / 1000;  // rounds up: 0 means that the time is up
  if (seconds == shown_) return;
  shown_ = seconds;
  label->setText(TimeUtil::GetTimeWithColonFormat(seconds * 1000));
}

void Countdown::Update(float) {
  if (end_ == 0 || !TimeUtil::isServerTimeValid) return;  // no end, or no server time yet
  Show();
  if (shown_ == 0)
    if (const auto over = std::exchange(over_, {})) over();
}
