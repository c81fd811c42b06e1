#pragma once
#include <functional>

#include "engine/ui/Label.h"

/// Shows the time left until a moment in server time, as "1d 02:03:04". For `common/TimeLeft`.
class Countdown : public Component {
 public:
  FIELDS(Component, label)
  Ref<Label> label;

  /// Counts down to `end` (ms, server time). `over` runs once, when the time is up and the node is active.
  void Until(int64_t end, std::function<void()> over = {});
  int64_t Left() const;  ///< milliseconds, never below 0

  void Update(float dt) override;

 private:
  void Show();
  int64_t end_ = 0, shown_ = -1;
  std::function<void()> over_;
};
