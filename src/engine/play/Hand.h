#pragma once
#include <deque>
#include <span>
#include <string_view>

#include "engine/base/Math.h"

/// Fingers on the glass. First it is said what they will do, then they do it step by step. Points are pixels.
class Hand {
 public:
  Hand& down(Vec2 at, int finger = 0);
  Hand& slide(Vec2 to, int steps, int finger = 0);
  Hand& up(int finger = 0);
  Hand& rest(int steps = 2);
  Hand& tap(Vec2 at) { return down(at).rest().up().rest(); }

  /// How a script's player presses, and pulls the power bar: until a line `hands`.
  static inline bool isPlain = true;

  /// Does what is due in this step; false once all is done.
  bool step();

 private:
  struct Event {
    enum class Kind { Down, Move, Up, Rest } kind;
    Vec2 at{0};
    int finger = 0;
  };
  std::deque<Event> ahead_;
  Vec2 at_[2]{};  ///< where each finger will be by then
};

/// A way to press something: people don't just come down once, in the middle, with one finger. All of them
/// mean what lies there, and mean it once.
struct Habit {
  std::string_view name;
  void (*press)(Hand& hand, Vec2 at);
};
std::span<const Habit> habits();  ///< the first one is plain
const Habit& someHabit();
