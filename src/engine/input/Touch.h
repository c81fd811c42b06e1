#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/scene/Node.h"

class Camera;
class Widget;

/// Fingers, keys and window events become calls of components. Points and deltas are pixels of the drawing
/// surface, origin bottom left, y up.
///
///     down               moves                   lifts
///     OnPress(true) ---> OnDrag, one a step ---> OnPress(false), and OnClick if it is one
///
/// **A press** belongs to the node under the finger, with all its components, wherever the finger goes. Once
/// the node is hidden or gone, it hears nothing more.
///
/// **It is a click** when the finger lifts on what it pressed, and nothing has moved with it. It may wander
/// on the way.
///
/// **Each finger has its own press**: one thumb aims while the other pulls the cue. A second finger on the
/// same node does nothing, and while one holds a button, no other one clicks.
///
/// **A tap is left over** when something else has come to light where one has just tapped: it was meant for
/// what was there at first. So is the second half of a double tap, within 0.3 s, and all that go on where a
/// button has closed its dialog, until there is a pause:
///
///     tap          tap          tap          tap
///     closes       left over    left over    is heard
///     |-- < 0.65 --|-- < 0.65 --|-- longer --|          seconds
///
/// Always free are what has come up since, such as the next dialog of a row, a cross beneath a cross, the
/// first thing itself and its neighbours while it is there, every drag, and the mouse wheel.
class Touch : public Alive {
 public:
  /// A finger that moves less than this rests; design units. From here on things go with it: nothing leaps.
  static constexpr float kDragStart = 8;
  /// The mouse among the fingers: a hand on the desk is steadier, so half of that is a drag.
  static constexpr int kMouse = -1;

  // ---- what the window or a script says; handled in the input phase of the next step
  void fingerDown(Vec2 pixel, int finger = 0);
  void fingerMove(Vec2 pixel, int finger = 0);
  void fingerUp(Vec2 pixel, int finger = 0);
  void wheel(Vec2 pixel, float notches);  ///< scrolls the list under the pointer
  void key(std::string_view name);        ///< "back", "enter", "erase"
  void typed(std::string_view utf8);

  // ---- what components ask
  Vec2 point() const { return press_.at; }  ///< the current or last touch point
  bool down() const { return press_.isDown || !others_.empty(); }
  float dragStart() const { return dragStart(press_.finger); }  ///< of the current press, design units
  bool pressed(const Node& node) const;                         ///< does a finger hold this node?
  Vec2 pointOn(const Node& node) const;                  ///< the touch point in the space of a flat node
  static Vec2 inUnitsOf(const Node& node, Vec2 pixels);  ///< a way on the screen in the node's own units
  /// The topmost widget that takes a press at a point: last camera first, then panel depth, then widget
  /// depth.
  Widget* topmost(Vec2 pixel) const;
  /// The widgets below this node mean something new from now on: a press that has begun already, and the
  /// second half of a double tap, were for the old, and click nothing.
  void changed(const Node& around);
  /// For `OnPress(true)`: drags begin with the first pixel. For what is never clicked.
  void dragFromFirstPixel() { press_.drags = true; }
  /// The running press has only stopped what was moving: it is no click, and drags at once.
  void stops() { press_.drags = press_.moved = true; }
  /// Would it be a click if the finger lifted now?
  bool isClick() const;
  /// So short a way may be a thumb that only rolls: what can be clicked and dragged should not move yet.
  bool isThumbRoll(Vec2 pixels) const;

  /// Ends all presses without their fingers: by Esc, or because the window has gone or changed its shape.
  /// There is no click, and whatever the release would have set off should not happen.
  void cancelPress();
  bool isCancelled() const { return press_.isCancelled; }  ///< the last press ended like that

  Signal<> onBack;             ///< Esc, the phone's back key
  Signal<> onResize;           ///< after the root is laid out anew
  Signal<> onPause, onResume;  ///< minimised or in the background; not keyboard focus
  Signal<> onQuit;

  /// Where a widget's middle is on the surface, for scripts.
  static Vec2 pixelOf(const Widget& widget);

  void step();  ///< the input phase
  void reset();

 private:
  struct Event {
    enum class Kind { Down, Move, Up, Wheel, Key, Text } kind;
    Vec2 at{0};
    int finger = 0;
    float notches = 0;
    std::string text;
  };
  struct Press {
    int finger = 0;
    Ref<Node> on;         ///< hears it
    Vec2 from{0};         ///< where it began
    Vec2 at = from;       ///< where the finger is
    Vec2 told = from;     ///< where it was at the last OnDrag
    Vec2 carried = from;  ///< where it was at the last OnDrag that moved something: the next counts from here
    bool isDown = false, isCancelled = false;
    bool isIgnored = false;  ///< nothing hears it, unless it drags
    bool drags = false;      ///< it has been far from where it began
    bool moved = false;      ///< and something with it: no click
  };
  /// The last click, and what is left over from it.
  struct Tap {
    Ref<Node> on;
    Vec2 at{0};
    double clicked = -1;      ///< s, real time
    double lifted = clicked;  ///< the last tap there, left over or not
    bool changed = false;     ///< see `changed()`
  };

  static float dragStart(int finger) { return finger == kMouse ? kDragStart / 2 : kDragStart; }
  static bool isFar(const Press& press);  ///< from where it began
  void handle(const Event& event);
  void press(Vec2 at, int finger);
  void begin(const Widget* on);
  void drag();
  void release();
  void endPress();
  std::vector<int> fingers() const;  ///< those that are down
  bool turnTo(int finger);           ///< makes its press the current one; false when it is not down
  bool isIgnored(Vec2 tap, const Widget* on) const;
  void pressKey(const std::string& name);
  /// Calls each component of the pressed node; they may destroy each other and the node.
  template <class Call>
  void tell(const char* hook, Call&& call);

  std::vector<Event> events_;
  Press press_;                ///< the current one: whose calls are made, or the last
  std::vector<Press> others_;  ///< of further fingers that are down
  Tap last_;
};
Touch& touch();

/// Asks the system: open a web page (https only), keep the screen awake.
bool openWebPage(std::string_view url);
void keepAwake(bool on);
