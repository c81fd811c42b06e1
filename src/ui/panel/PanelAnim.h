#pragma once
#include <functional>

#include "engine/tween/Tween.h"

/// A show or hide animation: built on its first use, kept, and started again on every later one with the
/// lengths and start values of the first. In real time: a dialog opens over a match that stands still, too.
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
