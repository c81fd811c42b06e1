#include "engine/play/Hand.h"

#include "engine/base/Random.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/play/Shown.h"
#include "engine/scene/Node.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"

Hand& Hand::down(Vec2 at, int finger) {
  lastPoints_[finger] = at;
  queue_.push_back({Event::Kind::Down, at, finger});
  return *this;
}

Hand& Hand::slide(Vec2 to, int steps, int finger) {
  const Vec2 from = lastPoints_[finger];
  for (int i = 1; i <= steps; ++i) {
    pause(1);
    queue_.push_back({Event::Kind::Move, from + (to - from) * (float(i) / float(steps)), finger});
  }
  lastPoints_[finger] = to;
  return *this;
}

Hand& Hand::up(int finger) {
  queue_.push_back({Event::Kind::Up, lastPoints_[finger], finger});
  return *this;
}

Hand& Hand::pause(int steps) {
  queue_.insert(queue_.end(), size_t(steps), {Event::Kind::Pause});
  return *this;
}

bool Hand::step() {
  while (!queue_.empty()) {
    const Event event = queue_.front();
    queue_.pop_front();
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
      case Event::Kind::Pause:
        return true;
    }
  }
  return false;
}

namespace {
/// Returns a point just outside the widget that is at `at`. In a list that scrolls up and down, the point is
/// to the left or right of `at`; in other lists, above or below. So a finger that slides there doesn't
/// scroll the list.
Vec2 pointBeside(Vec2 at) {
  constexpr float kStep = 8;  // design units
  const Widget* on = touch().widgetAt(at);
  const ScrollView* list = on ? on->node().above<ScrollView>() : nullptr;
  const bool sideways = list ? list->vertical : randomNumbers().range(0, 2) == 0;
  const float direction = randomNumbers().range(0, 2) ? 1.0f : -1.0f;
  const Vec2 step = Vec2(sideways, !sideways) * (kStep * pixelsPerUnit() * direction);
  const Vec2 surface = surfaceSize();
  const auto isOnScreen = [&](Vec2 p) { return p.x > 0 && p.y > 0 && p.x < surface.x && p.y < surface.y; };
  Vec2 to = at + step;
  while (touch().widgetAt(to) == on && isOnScreen(to)) to += step;
  return to + step;  // with a margin
}

/// Returns whether the widget at a point has a component of this type.
template <class T>
bool isOn(Vec2 at) {
  const Widget* widget = touch().widgetAt(at);
  return widget && widget->node().get<T>();
}

constexpr Habit kHabits[] = {
    {"plain", [](Hand& hand, Vec2 at) { hand.tap(at); }},
    {"trembling",
     [](Hand& hand, Vec2 at) {
       const float maxOffset = 7 * pixelsPerUnit();
       const Vec2 offset{randomNumbers().range(-maxOffset, maxOffset),
                         randomNumbers().range(-maxOffset, maxOffset)};
       hand.down(at).slide(at + offset, /*steps=*/3).up().pause();
     }},
    {"slow", [](Hand& hand, Vec2 at) { hand.down(at).pause(/*steps=*/60).up().pause(); }},
    {"twice",
     [](Hand& hand, Vec2 at) {
       hand.tap(at);
       if (!isOn<Toggle>(at)) hand.pause(randomNumbers().range(0, 11)).tap(at);  // a toggle would switch back
     }},
    {"two",  // a second finger touches beside the button meanwhile
     [](Hand& hand, Vec2 at) {
       constexpr int kSecondFinger = 1;
       hand.down(at).pause().down(pointBeside(at), kSecondFinger).pause(3).up(kSecondFinger).up().pause();
     }},
    {"back",  // slides off the button and returns to it, then lifts
     [](Hand& hand, Vec2 at) {
       hand.down(at);
       if (isOn<Button>(at)) hand.slide(pointBeside(at), /*steps=*/6).slide(at, /*steps=*/6);
       hand.pause().up().pause();
     }},
    {"off",  // slides off the button and lifts there, then taps the button
     [](Hand& hand, Vec2 at) {
       // During the pause, things that moved with the finger come to rest.
       if (isOn<Button>(at)) hand.down(at).slide(pointBeside(at), /*steps=*/6).up().pause(/*steps=*/10);
       hand.tap(at);
     }},
};
}  // namespace

std::span<const Habit> habits() { return kHabits; }

const Habit& randomHabit() { return kHabits[randomNumbers().range(0, int(std::size(kHabits)))]; }
