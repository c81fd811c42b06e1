#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/scene/Node.h"

class Camera;
class Widget;

/// Turns fingers, keys and window events into calls of components. Points and distances are pixels of the
/// drawing surface, origin bottom left, y up.
///
///     finger down        moves                      lifts
///     OnPress(true) ---> OnDrag, once per step ---> OnPress(false), then OnClick if it is a click
///
/// **A press** belongs to the node under the finger until the finger lifts, wherever the finger moves. All
/// components of the node are called. The calls end when the node is hidden or destroyed.
///
/// **A press is a click** when the finger lifts on the pressed node and nothing has moved with the finger.
/// The finger may leave the node and return.
///
/// **Each finger has its own press**: the player can aim with one thumb and pull the cue with the other. A
/// second finger on the same node does nothing. While a finger holds a button, other fingers can't click.
///
/// **A tap is ignored** when the player probably means something that is no longer there:
///   - After a click has made something else appear at the same point, a tap there within 0.3 s is ignored,
///     because it is the second half of a double tap.
///   - After a button has closed its dialog, all taps at the same point are ignored until the player pauses:
///
///     tap                tap          tap          tap
///     closes a dialog    ignored      ignored      works
///     |----- < 0.65 -----|-- < 0.65 --|-- longer --|          seconds
///
/// Never ignored are:
///   - taps on a dialog that has opened since the click
///   - taps on the clicked node and its neighbours, while that node is still there and a click on it has the
///     same effect
///   - taps on a close button that was behind the clicked close button, except for a double tap
///   - drags and the mouse wheel
class Touch : public Alive {
 public:
  /// Distance at which a drag starts, in design units. Only the distance beyond it moves anything, so that
  /// nothing jumps.
  static constexpr float kDragThreshold = 8;
  /// The finger number of the mouse. A mouse is steadier than a finger: its drags start at half the distance.
  static constexpr int kMouse = -1;

  // ---- input from the window or a script; handled in the next input phase
  void fingerDown(Vec2 pixel, int finger = 0);
  void fingerMove(Vec2 pixel, int finger = 0);
  void fingerUp(Vec2 pixel, int finger = 0);
  void wheel(Vec2 pixel, float notches);  ///< scrolls the list under the pointer
  void key(std::string_view name);        ///< "back", "enter", "erase"
  void typed(std::string_view utf8);

  // ---- for components
  /// Returns the current or last touch point. While nothing is pressed, it follows the mouse.
  Vec2 point() const { return current_.point; }
  int currentFinger() const { return current_.finger; }  ///< the finger whose event is being handled
  bool isDown() const { return current_.isDown || !others_.empty(); }
  /// Returns the distance at which the current press becomes a drag, in design units.
  float dragThreshold() const { return dragThreshold(current_.finger); }
  bool isPressed(const Node& node) const;        ///< a finger holds this node
  bool isPressedWithin(const Node& root) const;  ///< a finger holds this node or a node below it
  Vec2 pointOn(const Node& node) const;  ///< the touch point in the space of the node, on its plane z = 0
  static Vec2 inUnitsOf(const Node& node, Vec2 pixels);  ///< converts a distance to units of the node
  /// Returns the widget that a press at this point would reach, or null. The camera that draws last is on
  /// top, then the panel with the highest depth, then the widget with the highest depth.
  Widget* widgetAt(Vec2 pixel) const;
  /// Returns whether a press at this point would be ignored, because the player probably means something that
  /// was there before. `widgetAt` then returns null, as it does where there is no widget.
  bool ignoresPressAt(Vec2 pixel) const;
  /// Call when a click on this node, or on a node below it, has a new effect from now on. A press that has
  /// already begun then doesn't click, and the second half of a double tap is ignored.
  void ignoreOutdatedClicks(const Node& root);
  /// Call in `OnPress(true)` of something without `OnClick`. Its drags start with the first pixel.
  void dragFromFirstPixel() { current_.isDrag = true; }
  /// Call in `OnPress(true)` when the press stops something that was moving. The press is then no click, and
  /// its drag starts with the first pixel.
  void turnIntoDrag() { current_.isDrag = current_.cannotClick = true; }
  /// Returns whether the current press would be a click if the finger lifted now.
  bool isClickSoFar() const;
  /// Returns whether a drag may still be a thumb that only rolls on the screen. If so, something that can be
  /// both clicked and dragged should not move yet.
  bool isThumbRoll(Vec2 pixels) const;

  /// Ends all presses while their fingers are still down, because the player has pressed Esc, or the window
  /// was hidden or resized. There is no click. Components still get `OnPress(false)`; an action that depends
  /// on the release, such as a shot, has to check `isCancelled`.
  void cancelPresses();
  bool isCancelled() const { return current_.isCancelled; }  ///< the last press was cancelled

  Signal<> onBack;    ///< Esc or the phone's back key, unless it has closed the keyboard
  Signal<> onResize;  ///< after all screens are laid out for the new size
  /// The window is hidden, or shown again. The keyboard focus doesn't matter.
  Signal<> onPause, onResume;
  Signal<> onQuit;

  /// Returns the point at the middle of a widget, for scripts.
  static Vec2 pixelOf(const Widget& widget);

  void step();   ///< runs the input phase
  void reset();  ///< for the next test: forgets all events and presses, and disconnects the signals

 private:
  struct Event {
    enum class Kind { Down, Move, Up, Wheel, Key, Text } kind;
    Vec2 point{0};
    int finger = 0;
    float notches = 0;
    std::string text;
  };
  struct Press {
    int finger = 0;
    Ref<Node> node;         ///< the pressed node
    Vec2 start{0};          ///< where the press began
    Vec2 point = start;     ///< where the finger is
    Vec2 lastDrag = start;  ///< where the finger was at the last OnDrag
    /// Where the finger was when OnDrag last moved something. The next OnDrag gets the distance from here.
    Vec2 lastMove = start;
    bool isDown = false, isCancelled = false;
    bool isIgnored = false;    ///< no component is called, unless the press becomes a drag
    bool isDrag = false;       ///< the finger has moved far enough for a drag
    bool cannotClick = false;  ///< something has moved with the finger, or something else prevents a click
  };
  /// The last click. The taps that follow it at the same point may be ignored.
  struct Click {
    Ref<Node> node;
    Vec2 point{0};
    double time = -1;           ///< s, real time
    double lastTapTime = time;  ///< s, real time: of the click or of the last ignored tap after it
    bool hasNewEffect = false;  ///< see ignoreOutdatedClicks
  };

  static float dragThreshold(int finger) { return finger == kMouse ? kDragThreshold / 2 : kDragThreshold; }
  static bool hasMovedFar(const Press& press);  ///< far enough for a drag
  void handle(const Event& event);
  void startPress(Vec2 point, int finger);
  void pressNode(const Widget* widget);
  void sendDrag();
  void release();
  void cancelCurrent();
  std::vector<int> fingersDown() const;
  /// Makes the press of a finger the current press. Returns false when the finger isn't down.
  bool selectFinger(int finger);
  bool shouldIgnore(Vec2 tap, const Widget* widget) const;
  void pressKey(const std::string& name);
  /// Calls each component of the pressed node. A component may destroy the others and the node.
  template <class Call>
  void callComponents(const char* hook, Call&& call);

  std::vector<Event> events_;
  Press current_;              ///< the press that is being handled, or was handled last
  std::vector<Press> others_;  ///< the presses of the other fingers that are down
  Click lastClick_;
};
Touch& touch();

/// Opens a web page in the browser, only with https. Returns false when that isn't possible.
bool openWebPage(std::string_view url);
void keepScreenOn(bool on);  ///< true: the system doesn't turn the screen off
