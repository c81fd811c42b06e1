#pragma once
#include <deque>
#include <span>
#include <string_view>

#include "engine/base/Math.h"

/// Touches the screen for scripts. `down`, `slide`, `up`, `pause` and `tap` only queue events; `step` plays
/// them. Points are pixels, times are steps. The second finger has the number 1.
class Hand {
 public:
  Hand& down(Vec2 at, int finger = 0);
  Hand& slide(Vec2 to, int steps, int finger = 0);
  Hand& up(int finger = 0);
  Hand& pause(int steps = 2);
  Hand& tap(Vec2 at) { return down(at).pause().up().pause(); }

  /// If false, the script command `play` sometimes takes back a pull of the power bar before it shoots, as
  /// players do. The command `hands plain` sets this to true, any other `hands` to false.
  static inline bool isPrecise = true;

  /// Plays the events of this step. Returns false when the queue has ended.
  bool step();

 private:
  struct Event {
    enum class Kind { Down, Move, Up, Pause } kind;
    Vec2 at{0};
    int finger = 0;
  };
  std::deque<Event> queue_;
  Vec2 lastPoints_[2]{};  ///< where each finger is at the end of the queue
};

/// A way in which people press something: with a trembling finger, twice, with two fingers. Whatever the
/// habit, the game must react as if the player had tapped once.
struct Habit {
  std::string_view name;
  void (*press)(Hand& hand, Vec2 at);
};
std::span<const Habit> habits();  ///< the first is "plain", a simple tap
const Habit& randomHabit();
