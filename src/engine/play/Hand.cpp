#include "engine/play/Hand.h"

#include "engine/base/Random.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"

Hand& Hand::down(Vec2 at, int finger) {
  ahead_.push_back({Event::Kind::Down, at_[finger] = at, finger});
  return *this;
}

Hand& Hand::slide(Vec2 to, int steps, int finger) {
  const Vec2 from = at_[finger];
  for (int i = 1; i <= steps; ++i) {
    rest(1);
    ahead_.push_back({Event::Kind::Move, from + (to - from) * (float(i) / float(steps)), finger});
  }
  at_[finger] = to;
  return *this;
}

Hand& Hand::up(int finger) {
  ahead_.push_back({Event::Kind::Up, at_[finger], finger});
  return *this;
}

Hand& Hand::rest(int steps) {
  ahead_.insert(ahead_.end(), size_t(steps), {Event::Kind::Rest});
  return *this;
}

bool Hand::step() {
  while (!ahead_.empty()) {
    const Event event = ahead_.front();
    ahead_.pop_front();
    switch (event.kind) {
      case Event::Kind::Down:
        touch().fingerDown(event.at, event.finger);
        touch().step();  // immediately, because something else may be at this point in the next step
        break;
      case Event::Kind::Move:
        touch().fingerMove(event.at, event.finger);
        break;
      case Event::Kind::Up:
        touch().fingerUp(event.at, event.finger);
        break;
      case Event::Kind::Rest:
        return true;
    }
  }
  return false;
}

namespace {
/// Returns the size of a design unit in pixels.
float unit() { return surfaceSize().y / 480; }

/// Returns a point just outside the widget that is at `at`. In a list, the way there leads across the scroll
/// direction, so that the list doesn't scroll.
Vec2 beside(Vec2 at) {
  constexpr float kStep = 8;  // design units
  const Widget* on = touch().widgetAt(at);
  const ScrollView* list = on ? on->node().above<ScrollView>() : nullptr;
  const bool sideways = list ? list->vertical : chance().range(0, 2) == 0;
  const Vec2 way = Vec2(sideways, !sideways) * kStep * unit() * (chance().range(0, 2) ? 1.0f : -1.0f);
  const Vec2 end = surfaceSize();
  Vec2 to = at + way;
  while (touch().widgetAt(to) == on && to.x > 0 && to.y > 0 && to.x < end.x && to.y < end.y) to += way;
  return to + way;
}

template <class T>
bool liesAt(Vec2 at) {
  const Widget* widget = touch().widgetAt(at);
  return widget && widget->node().get<T>();
}

constexpr Habit kHabits[] = {
    {"plain", [](Hand& hand, Vec2 at) { hand.tap(at); }},
    {"trembling",
     [](Hand& hand, Vec2 at) {
       const float far = 7 * unit();
       hand.down(at).slide(at + Vec2(chance().range(-far, far), chance().range(-far, far)), 3).up().rest();
     }},
    {"slow", [](Hand& hand, Vec2 at) { hand.down(at).rest(60).up().rest(); }},
    {"twice",
     [](Hand& hand, Vec2 at) {
       hand.tap(at);
       if (!liesAt<Toggle>(at)) hand.rest(chance().range(0, 11)).tap(at);  // would switch a toggle back
     }},
    {"two", [](Hand& hand, Vec2 at) { hand.down(at).rest().down(beside(at), 1).rest(3).up(1).up().rest(); }},
    {"back",  // slides off the button and returns to it, then lifts
     [](Hand& hand, Vec2 at) {
       hand.down(at);
       if (liesAt<Button>(at)) hand.slide(beside(at), 6).slide(at, 6);
       hand.rest().up().rest();
     }},
    {"off",  // slides off the button and lifts there, then taps the button
     [](Hand& hand, Vec2 at) {
       // The pause lets whatever moved with the finger settle
       if (liesAt<Button>(at)) hand.down(at).slide(beside(at), 6).up().rest(10);
       hand.tap(at);
     }},
};
}  // namespace

std::span<const Habit> habits() { return kHabits; }

const Habit& someHabit() { return kHabits[chance().range(0, int(std::size(kHabits)))]; }
