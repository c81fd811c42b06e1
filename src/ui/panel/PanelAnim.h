#pragma once
#include <functional>

#include "engine/tween/Tween.h"

/// A show or hide animation. It is created on first use, then started again with the same durations and start
/// values. It runs in real time, because dialogs can open over a paused match.
class PanelAnim {
 public:
  void Play(const std::function<Sequence()>& build) {
    if (sequence_)
      sequence_.restart();
    else
      sequence_ = build().realTime();
  }
  bool Playing() const { return sequence_ && sequence_.playing(); }
  /// Stops without completion.
  void Stop() { sequence_.kill(); }

 private:
  Sequence sequence_;
};
