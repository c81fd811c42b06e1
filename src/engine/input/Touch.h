#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/scene/Node.h"

class Widget;

/// Fingers, keys and window events become calls of components. Points and deltas are pixels of the drawing surface,
/// origin bottom left, y up. One finger plays; others are ignored until it lifts.
class Touch {
 public:
  // ---- what the window or a script says; handled in the input phase of the next step
  void fingerDown(Vec2 pixel, int finger = 0);
  void fingerMove(Vec2 pixel, int finger = 0);
  void fingerUp(Vec2 pixel, int finger = 0);
  void key(std::string_view name);  ///< "back", "enter", "erase"
  void typed(std::string_view utf8);

  // ---- what components ask
  Vec2 point() const { return point_; }        ///< the current or last touch point
  bool down() const { return down_; }
  bool pressed(const Node& node) const;        ///< is this node the one under the running press?
  /// The topmost widget that takes a press at a point: last camera first, then panel depth, then widget depth.
  Widget* topmost(Vec2 pixel) const;

  Signal<> onBack;          ///< Esc, the phone's back key
  Signal<> onResize;        ///< after the root is laid out anew
  Signal<> onPause, onResume;  ///< minimised or in the background; not keyboard focus
  Signal<> onQuit;

  /// Where a widget's middle is on the surface, for scripts.
  static Vec2 pixelOf(const Widget& widget);

  void step();   ///< the input phase
  void reset();

 private:
  struct Event {
    enum class Kind { Down, Move, Up, Key, Text } kind;
    Vec2 at{0};
    int finger = 0;
    std::string text;
  };
  void press(Vec2 at);
  void release(Vec2 at);
  std::vector<Event> events_;
  Vec2 point_{0}, pressedAt_{0}, reported_{0};
  bool down_ = false, dragged_ = false;
  int finger_ = 0;
  Ref<Node> target_;
};
Touch& touch();

/// Asks the system: open an https page, keep the screen awake, clipboard.
bool openWebPage(std::string_view url);
void keepAwake(bool on);
