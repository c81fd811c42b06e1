#include "engine/input/Touch.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/base/Loop.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Painter.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Widget.h"

namespace {
// Design units. A thumb that only rolls on the screen can move kMaxThumbRoll beyond kDragThreshold. Both
// distances together are 1.7 mm on a phone.
constexpr float kMaxThumbRoll = 5;
constexpr float kSamePointDistance = 24;  // taps that are closer together count as taps at the same point
// Seconds
constexpr double kDoubleTapTime = 0.3;     // longest time between the two taps
constexpr double kRepeatedTapTime = 0.65;  // after a longer pause, the player has looked at the screen

/// Converts a distance to design units.
float lengthInUnits(Vec2 pixels) { return glm::length(pixels) * UIRoot::unitsPerPixel(); }

/// Returns the active cameras. The camera that draws last comes first.
std::vector<Camera*> camerasFromTheTop() {
  auto cameras = scenes().active<Camera>();
  std::stable_sort(cameras.begin(), cameras.end(), [](Camera* a, Camera* b) { return a->order < b->order; });
  std::reverse(cameras.begin(), cameras.end());
  return cameras;
}

/// Returns the corners of the area in which a widget can be pressed, in pixels.
std::array<Vec2, 4> touchCorners(const Widget& widget, const Camera& camera) {
  Rect r = widget.localRect();
  if (widget.touchSize != Vec2(0)) {
    const Vec2 middle = r.center();
    r = {middle.x - widget.touchSize.x / 2, middle.y - widget.touchSize.y / 2, widget.touchSize.x,
         widget.touchSize.y};
  }
  const auto at = [&](float x, float y) {
    return Vec2(camera.worldToScreen(widget.node().toWorld({x, y, 0})));
  };
  return {at(r.x, r.y), at(r.x, r.y + r.h), at(r.x + r.w, r.y + r.h), at(r.x + r.w, r.y)};
}

/// Returns whether a point is inside a rectangle, which may be rotated or mirrored. An inner point is on the
/// same side of all edges.
bool isInside(const std::array<Vec2, 4>& corners, Vec2 p) {
  if (corners[0] == corners[2]) return false;
  bool isLeftOfAnEdge = false, isRightOfAnEdge = false;
  for (size_t i = 0; i < 4; ++i) {
    const Vec2 edge = corners[(i + 1) % 4] - corners[i], toPoint = p - corners[i];
    const float side = edge.x * toPoint.y - edge.y * toPoint.x;
    isLeftOfAnEdge |= side > 0;
    isRightOfAnEdge |= side < 0;
  }
  return !isLeftOfAnEdge || !isRightOfAnEdge;
}

/// Returns who gets a press on a widget: the widget, nobody, or what is behind its panel. When the panels
/// around the widget differ, `Behind` wins over `Nobody`, and `Nobody` over `Widget`.
Panel::PressReceiver pressReceiver(const Widget& widget) {
  auto receiver = Panel::PressReceiver::Widget;
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>()) receiver = std::max(receiver, panel->pressReceiver(widget));
  return receiver;
}

/// Returns whether a tapped node is gone, or is a button whose panel is closing. Returns false for the
/// background of a panel: a player who closes a menu by a tap beside it wants to reach what is behind it.
bool isGoneOrClosing(const Node* node) {
  if (!node) return true;
  const Widget* widget = node->get<Widget>();
  return node->get<Button>() && !Panel::isBackground(*widget) &&
         pressReceiver(*widget) != Panel::PressReceiver::Widget;
}

bool isCloseButton(const Node* node) {
  const Button* button = node ? node->get<Button>() : nullptr;
  return button && button->leaves;
}

bool hasOpenedSince(const Widget& widget, double time) {
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>(); panel && panel->hasOpenedSince(time)) return true;
  return false;
}

struct PressTarget {
  Widget* widget = nullptr;  ///< null when nothing gets the press
  bool isIgnored = false;    ///< a panel that is opening or closing ignores the press
};
PressTarget findPressTarget(Vec2 pixel) {
  for (const Camera* camera : camerasFromTheTop()) {
    const auto& items = painter().itemsDrawnBy(*camera);
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
      if (!item->widget->touch || !item->clip.contains(pixel) ||
          !isInside(touchCorners(*item->widget, *camera), pixel))
        continue;
      const auto receiver = pressReceiver(*item->widget);
      if (receiver == Panel::PressReceiver::Widget) return {.widget = item->widget};
      if (receiver == Panel::PressReceiver::Nobody) return {.isIgnored = true};
    }
  }
  return {};
}
Widget* pressTargetAt(Vec2 pixel) { return findPressTarget(pixel).widget; }
}  // namespace

Touch& touch() {
  static Touch& instance = *[] {
    auto* created = new Touch;
    loop().on(Loop::Phase::Input, *created, [created] { created->step(); });
    return created;
  }();
  return instance;
}

void Touch::reset() {
  events_.clear();
  current_ = {};
  others_.clear();
  lastClick_ = {};
  for (auto* signal : {&onBack, &onResize, &onPause, &onResume, &onQuit}) signal->clear();
}

// ---- events

void Touch::fingerDown(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Down, pixel, finger}); }
void Touch::fingerMove(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Move, pixel, finger}); }
void Touch::fingerUp(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Up, pixel, finger}); }
void Touch::wheel(Vec2 pixel, float notches) {
  events_.push_back({.kind = Event::Kind::Wheel, .point = pixel, .notches = notches});
}
void Touch::key(std::string_view name) {
  events_.push_back({.kind = Event::Kind::Key, .text = std::string(name)});
}
void Touch::typed(std::string_view utf8) {
  events_.push_back({.kind = Event::Kind::Text, .text = std::string(utf8)});
}

void Touch::step() {
  // Events that a handler adds wait for the next step.
  for (const Event& event : std::exchange(events_, {})) handle(event);
  for (const int finger : fingersDown())
    if (selectFinger(finger)) sendDrag();
}

void Touch::handle(const Event& event) {
  switch (event.kind) {
    case Event::Kind::Down:
      if (selectFinger(event.finger))
        cancelCurrent();  // the finger has lifted, but the system didn't report it
      if (current_.isDown) others_.push_back(current_);
      return startPress(event.point, event.finger);
    case Event::Kind::Move:
      // While nothing is pressed, `point` follows the mouse.
      if (selectFinger(event.finger) || !current_.isDown) current_.point = event.point;
      return;
    case Event::Kind::Up:
      if (!selectFinger(event.finger)) return;
      current_.point = event.point;
      sendDrag();
      return release();
    case Event::Kind::Wheel:
      if (const Widget* under = pressTargetAt(event.point))
        if (auto* list = under->node().above<ScrollView>()) list->wheel(event.notches);
      return;
    case Event::Kind::Key:
      return pressKey(event.text);
    case Event::Kind::Text:
      if (Input* input = Input::current()) input->typed(event.text);
      return;
  }
}

void Touch::pressKey(const std::string& name) {
  Input* input = Input::current();
  if (name == "back") {
    cancelPresses();                  // a button that is held down must not click after this
    if (input) return input->blur();  // the first "back" only closes the keyboard, as on phones
    onBack();
  } else if (input && name == "enter") {
    input->submit();
  } else if (input && name == "erase") {
    input->erase();
  }
}

// ---- the press

void Touch::startPress(Vec2 point, int finger) {
  const Widget* widget = pressTargetAt(point);
  current_ = {.finger = finger, .start = point, .isDown = true};
  current_.isIgnored = shouldIgnore(point, widget);
  const auto holdsButton = [](const Press& other) { return other.node && other.node->get<Button>(); };
  current_.cannotClick = std::ranges::any_of(others_, holdsButton);
  if (!current_.isIgnored) pressNode(widget);
}

void Touch::pressNode(const Widget* widget) {
  if (widget && isPressed(widget->node())) return;  // a second finger on the same node does nothing
  current_.node = widget ? &widget->node() : nullptr;
  if (Input* input = Input::current(); input && current_.node != &input->node()) input->blur();
  callComponents("OnPress", [](Component& c) { c.OnPress(true); });
}

bool Touch::hasMovedFar(const Press& press) {
  return lengthInUnits(press.point - press.start) >= dragThreshold(press.finger);
}

void Touch::sendDrag() {
  if (current_.point == current_.lastDrag) return;
  if (!current_.isDrag && hasMovedFar(current_)) {
    const Vec2 distance = current_.point - current_.start;
    current_.isDrag = true;
    // OnDrag gets only the distance beyond the threshold, so that nothing jumps.
    current_.lastMove = current_.start + distance * (dragThreshold() / lengthInUnits(distance));
  }
  if (!current_.isDrag) return;
  if (std::exchange(current_.isIgnored, false)) {
    // A drag is never ignored, so its press must be sent now. For that call, `point` is where the press
    // began.
    const Vec2 point = std::exchange(current_.point, current_.start);
    pressNode(pressTargetAt(current_.start));
    current_.point = point;
    current_.cannotClick = true;
  }
  current_.lastDrag = current_.point;
  bool hasMoved = false;
  callComponents("OnDrag", [&](Component& c) { hasMoved |= c.OnDrag(current_.point - current_.lastMove); });
  if (!hasMoved) return;
  current_.lastMove = current_.point;
  current_.cannotClick = true;
}

void Touch::release() {
  const bool wasClick = isClickSoFar();
  // `isDown` stays true during this call: lists may reuse a row as soon as the row is no longer pressed.
  callComponents("OnPress", [](Component& c) { c.OnPress(false); });
  current_.isDown = false;
  // After an ignored tap, the player must pause for kRepeatedTapTime again.
  if (current_.isIgnored) lastClick_.lastTapTime = clockNow().real;
  if (!wasClick) return;
  lastClick_ = {.node = current_.node, .point = current_.start, .time = clockNow().real};
  callComponents("OnClick", [](Component& c) { c.OnClick(); });
}

void Touch::cancelCurrent() {
  current_.isCancelled = current_.cannotClick = true;
  release();
}

void Touch::cancelPresses() {
  for (const int finger : fingersDown())
    if (selectFinger(finger)) cancelCurrent();
}

bool Touch::isClickSoFar() const {
  const Widget* pressed = current_.node ? current_.node->get<Widget>() : nullptr;
  if (!pressed || !pressed->touch || current_.cannotClick) return false;
  // A finger that is still close to its start clicks, even if something has covered the widget since then.
  return !hasMovedFar(current_) || pressTargetAt(current_.point) == pressed;
}

bool Touch::isThumbRoll(Vec2 pixels) const { return lengthInUnits(pixels) < kMaxThumbRoll && isClickSoFar(); }

template <class Call>
void Touch::callComponents(const char* hook, Call&& call) {
  if (!current_.node || !current_.node->activeInTree()) {
    current_.node = nullptr;
    return;
  }
  std::vector<Ref<Component>> listeners;
  for (auto& component : current_.node->components())
    if (component->enabled()) listeners.emplace_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->active())
      tryCall(listener->node().path() + " " + hook, [&] { call(*listener); });
}

// ---- several fingers

std::vector<int> Touch::fingersDown() const {
  std::vector<int> down;
  for (const Press& other : others_) down.push_back(other.finger);
  if (current_.isDown) down.push_back(current_.finger);
  return down;
}

bool Touch::selectFinger(int finger) {
  if (current_.isDown && current_.finger == finger) return true;
  const auto other = std::ranges::find(others_, finger, &Press::finger);
  if (other == others_.end()) return false;
  const Press found = *other;
  others_.erase(other);
  if (current_.isDown) others_.push_back(current_);
  current_ = found;
  return true;
}

// ---- ignored taps

bool Touch::shouldIgnore(Vec2 tap, const Widget* widget) const {
  const double now = clockNow().real;
  const bool isDoubleTap = now - lastClick_.time < kDoubleTapTime;
  const Node* clicked = lastClick_.node.get();
  const bool closesNextScreen = widget && isCloseButton(&widget->node()) && isCloseButton(clicked);
  const bool isRepeatedTap =
      now - lastClick_.lastTapTime < kRepeatedTapTime && isGoneOrClosing(clicked) && !closesNextScreen;
  if (!isDoubleTap && !isRepeatedTap) return false;
  if (lengthInUnits(tap - lastClick_.point) >= kSamePointDistance) return false;

  const auto isClicked = [&](const Widget* target) {
    return target && &target->node() == clicked && !lastClick_.hasNewEffect;
  };
  const bool isStillThere = isClicked(widget) || isClicked(pressTargetAt(lastClick_.point));
  return !isStillThere && !(widget && hasOpenedSince(*widget, lastClick_.time));
}

void Touch::ignoreOutdatedClicks(const Node& root) {
  const auto isConcerned = [&](const Ref<Node>& node) { return node && node->isWithin(root); };
  if (isConcerned(lastClick_.node)) lastClick_.hasNewEffect = true;
  if (isConcerned(current_.node)) current_.cannotClick = true;
  for (Press& other : others_)
    if (isConcerned(other.node)) other.cannotClick = true;
}

// ---- positions

bool Touch::isPressed(const Node& node) const {
  const auto holds = [&](const Press& press) { return press.isDown && press.node == &node; };
  return holds(current_) || std::ranges::any_of(others_, holds);
}

bool Touch::isPressedWithin(const Node& root) const {
  const auto holds = [&](const Press& press) {
    return press.isDown && press.node && press.node->isWithin(root);
  };
  return holds(current_) || std::ranges::any_of(others_, holds);
}

Widget* Touch::widgetAt(Vec2 pixel) const {
  Widget* widget = pressTargetAt(pixel);
  return shouldIgnore(pixel, widget) ? nullptr : widget;
}

bool Touch::ignoresPressAt(Vec2 pixel) const {
  const PressTarget target = findPressTarget(pixel);
  return target.isIgnored || shouldIgnore(pixel, target.widget);
}

Vec2 Touch::pixelOf(const Widget& widget) {
  for (const Camera* camera : camerasFromTheTop())
    if (camera->sees(widget.node().layer())) {
      const auto corners = touchCorners(widget, *camera);
      return (corners[0] + corners[2]) * 0.5f;
    }
  return Vec2(-1);
}

Vec2 Touch::pointOn(const Node& node) const {
  for (const Camera* camera : camerasFromTheTop())
    if (camera->sees(node.layer())) {
      const Ray ray = camera->rayThrough(current_.point);
      // Where the ray through the touch point meets the node's plane, z = 0
      const Vec3 origin = node.toLocal(ray.origin);
      const Vec3 direction = node.toLocal(ray.origin + ray.direction) - origin;
      return Vec2(origin + direction * (direction.z != 0 ? -origin.z / direction.z : 0));
    }
  return Vec2(0);
}

Vec2 Touch::inUnitsOf(const Node& node, Vec2 pixels) {
  const Vec3 scale = node.worldScale();
  const float worldPerPixel = 2 / surfaceSize().y;  // the interface's camera shows a height of 2 units
  return {scale.x != 0 ? pixels.x * worldPerPixel / scale.x : 0,
          scale.y != 0 ? pixels.y * worldPerPixel / scale.y : 0};
}

bool openWebPage(std::string_view url) {
  if (!url.starts_with("https://")) return false;
  return SDL_OpenURL(std::string(url).c_str()) == 0;
}

void keepScreenOn(bool on) {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (on)
    SDL_DisableScreenSaver();
  else
    SDL_EnableScreenSaver();
}
