#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Signal.h"
#include "engine/scene/Node.h"

class Camera;
class Widget;

/// Fingers, keys and window events become calls of components. Points and deltas are pixels of the drawing
/// surface, origin bottom left, y up. One finger plays. A second one waits until it lifts, and then holds
/// what it has been put on: one thumb aims, the other already lies on the power bar.
///
/// All components of the pressed node get `OnPress(true)`, one `OnDrag` a step, `OnPress(false)`, and
/// `OnClick` if it is one. Wherever the finger goes, they go to that node; once it is hidden or gone, it
/// hears nothing more. Nor does the second half of a double tap reach what lay below.
///
/// One rule says what is a click (`isClick`): the finger lifts on what it pressed, and nothing has moved with
/// it. It may wander on the way.
class Touch : public Alive {
 public:
  /// A finger that moves less than this rests; design units. The first drag then carries the whole way.
  static constexpr float kDragStart = 8;

  // ---- what the window or a script says; handled in the input phase of the next step
  void fingerDown(Vec2 pixel, int finger = 0);
  void fingerMove(Vec2 pixel, int finger = 0);
  void fingerUp(Vec2 pixel, int finger = 0);
  void wheel(Vec2 pixel, float notches);  ///< scrolls the list under the pointer
  void key(std::string_view name);        ///< "back", "enter", "erase"
  void typed(std::string_view utf8);

  // ---- what components ask
  Vec2 point() const { return point_; }  ///< the current or last touch point
  bool down() const { return down_; }
  bool pressed(const Node& node) const;                  ///< is this node the one under the running press?
  Vec2 pointOn(const Node& node) const;                  ///< the touch point in the space of a flat node
  static Vec2 inUnitsOf(const Node& node, Vec2 pixels);  ///< a way on the screen in the node's own units
  /// The topmost widget that takes a press at a point: last camera first, then panel depth, then widget
  /// depth.
  Widget* topmost(Vec2 pixel) const;
  /// What lies below this node stands for other things from now on: whoever taps twice, or has a finger on
  /// it, meant the first.
  void changed(const Node& around);
  /// The running press has only stopped what was moving: it is no click, and drags at once.
  void stops() { dragged_ = moved_ = true; }
  /// Said in `OnPress(true)`: a finger that rests on this gives way to another one that drags. Many a thumb
  /// never leaves the glass.
  void givesWay() { givesWay_ = true; }
  /// Would it be a click if the finger lifted now?
  bool isClick() const;
  /// A thumb rolls on the glass: what can be clicked, and moved, doesn't move yet.
  bool wanders(Vec2 pixels) const;

  /// Ends the running press without its finger: by Esc, or because the window has gone or changed its shape.
  /// There is no click, and whatever the release would have set off should not happen.
  void letGo();
  bool isLetGo() const { return isLetGo_; }  ///< so ended the last one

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
  void handle(const Event& event);
  void press(Vec2 at);
  void keepPlace();
  bool isKept(Vec2 pixel, const Widget& from) const;
  bool isSecondTap(Vec2 at, const Widget* under) const;
  bool isFar() const;  ///< from where it was pressed
  void drag();
  void release();
  void takeNext();
  bool isNextAhead() const;
  void pressKey(const std::string& name);
  /// Calls each component of the pressed node; they may destroy each other and the node.
  template <class Call>
  void tell(const char* hook, Call&& call);

  std::vector<Event> events_, handled_;
  Vec2 point_{0}, pressedAt_{0}, reported_{0};
  Vec2 carried_{0};  ///< up to here something has gone with the finger
  bool down_ = false, dragged_ = false, moved_ = false, isLetGo_ = false, givesWay_ = false;
  double rests_ = -1;  ///< the finger, since then: s, real time
  int finger_ = 0;
  std::optional<Event> next_;  ///< the finger that waits, where it was put
  Vec2 nextAt_{0};             ///< and where it is by now
  Ref<Node> target_, released_, nextOn_;
  Ref<Node> clickedOn_;
  Vec2 clickedAt_{0};
  double clicked_ = -1;  ///< real time of the last click
  double kept_ = -1;     ///< until then its place belongs to what has closed with it
};
Touch& touch();

/// Asks the system: open a web page (https only), keep the screen awake.
bool openWebPage(std::string_view url);
void keepAwake(bool on);
