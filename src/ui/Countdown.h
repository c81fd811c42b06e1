#pragma once
#include <functional>

#include "engine/ui/Label.h"

/// Shows the time left until a moment in server time, as "1d 02:03:04". For the layout `common/TimeLeft`.
class Countdown : public Component {
 public:
  FIELDS(Component, label)
  Ref<Label> label;

  /// Counts down to `endMs` (server time). `onEnd` runs once, when the time is up and the node is active.
  void CountDownTo(int64_t endMs, std::function<void()> onEnd = {});
  int64_t RemainingMs() const;  ///< never below 0

  void Update(float dt) override;

 private:
  void UpdateText();
  int64_t endMs_ = 0, shownSeconds_ = -1;
  std::function<void()> onEnd_;
};
