#pragma once
#include <functional>

#include "engine/ui/Label.h"

/// The time left until a moment of the server's clock, as `common/TimeLeft` shows it: "1d 02:03:04".
class Countdown : public Component {
 public:
  FIELDS(Component, label)
  Ref<Label> label;

  /// `end` in the server's milliseconds. `over` runs once, when it has come and this is seen (or is seen
  /// again).
  void Until(int64_t end, std::function<void()> over = {});
  int64_t Left() const;  ///< milliseconds, never below 0

  void Update(float dt) override;

 private:
  void Show();
  int64_t end_ = 0, shown_ = -1;
  std::function<void()> over_;
};
