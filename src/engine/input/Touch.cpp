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
// Design units
constexpr float kRolls = 5;  // beyond the start of a drag; on a phone, 1.7 mm from the start of the press
constexpr float kNear = 24;  // largest distance between taps at the same point
// Seconds
constexpr double kTwice = 0.3;    // longest time between the halves of a double tap
constexpr double kTapsOn = 0.65;  // longest time between taps when the player doesn't look in between

/// Converts a distance to design units.
float lengthOf(Vec2 pixels) { return glm::length(pixels) * UIRoot::unitsPerPixel(); }

/// Returns the active cameras. The camera that draws last comes first.
std::vector<Camera*> camerasFromTheTop() {
  auto cameras = scenes().active<Camera>();
  std::stable_sort(cameras.begin(), cameras.end(), [](Camera* a, Camera* b) { return a->order < b->order; });
  std::reverse(cameras.begin(), cameras.end());
  return cameras;
}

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
bool inside(const std::array<Vec2, 4>& corners, Vec2 p) {
  if (corners[0] == corners[2]) return false;
  int left = 0, right = 0;
  for (size_t i = 0; i < 4; ++i) {
    const Vec2 edge = corners[(i + 1) % 4] - corners[i], to = p - corners[i];
    const float side = edge.x * to.y - edge.y * to.x;
    left += side > 0;
    right += side < 0;
  }
  return left == 0 || right == 0;
}

/// Returns who gets a press on a widget. When the panels around it differ, `Passes` wins over `Stops`, and
/// `Stops` over `Heard`.
Panel::Press pressOn(const Widget& widget) {
  auto press = Panel::Press::Heard;
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>()) press = std::max(press, panel->press(widget));
  return press;
}

/// Returns whether a tapped node is gone, or is a button whose panel is closing. The background of a panel
/// doesn't count: a player who closes a menu by a tap beside it wants to reach what is behind it.
bool hasClosed(const Node* node) {
  if (!node) return true;
  const Widget* widget = node->get<Widget>();
  return node->get<Button>() && !Panel::isGround(*widget) && pressOn(*widget) != Panel::Press::Heard;
}

bool leaves(const Node* node) {
  const Button* button = node ? node->get<Button>() : nullptr;
  return button && button->leaves;
}

bool hasComeSince(const Widget& widget, double time) {
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>(); panel && panel->hasOpenedSince(time)) return true;
  return false;
}

/// Returns the widget that gets a press at a point, or null.
Widget* pressTargetAt(Vec2 pixel) {
  for (const Camera* camera : camerasFromTheTop()) {
    const auto& items = painter().gather(*camera);
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
      if (!item->widget->touch || !item->clip.contains(pixel) ||
          !inside(touchCorners(*item->widget, *camera), pixel))
        continue;
      const auto press = pressOn(*item->widget);
      if (press != Panel::Press::Passes) return press == Panel::Press::Heard ? item->widget : nullptr;
    }
  }
  return nullptr;
}
}  // namespace

Touch& touch() {
  static Touch& instance = *[] {
    auto* made = new Touch;
    loop().on(Loop::Phase::Input, *made, [made] { made->step(); });
    return made;
  }();
  return instance;
}

void Touch::reset() {
  events_.clear();
  press_ = {};
  others_.clear();
  last_ = {};
  for (auto* signal : {&onBack, &onResize, &onPause, &onResume, &onQuit}) signal->clear();
}

// ---- events

void Touch::fingerDown(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Down, pixel, finger}); }
void Touch::fingerMove(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Move, pixel, finger}); }
void Touch::fingerUp(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Up, pixel, finger}); }
void Touch::wheel(Vec2 pixel, float notches) { events_.push_back({Event::Kind::Wheel, pixel, 0, notches}); }
void Touch::key(std::string_view name) { events_.push_back({Event::Kind::Key, {}, 0, 0, std::string(name)}); }
void Touch::typed(std::string_view utf8) {
  events_.push_back({Event::Kind::Text, {}, 0, 0, std::string(utf8)});
}

void Touch::step() {
  // Events that a handler adds wait for the next step
  for (const Event& event : std::exchange(events_, {})) handle(event);
  for (const int finger : fingers())
    if (turnTo(finger)) drag();
}

void Touch::handle(const Event& event) {
  switch (event.kind) {
    case Event::Kind::Down:
      if (turnTo(event.finger)) endPress();  // the finger has lifted, but the system didn't report it
      if (press_.isDown) others_.push_back(press_);
      return press(event.at, event.finger);
    case Event::Kind::Move:
      if (turnTo(event.finger) || !press_.isDown) press_.at = event.at;
      return;
    case Event::Kind::Up:
      if (!turnTo(event.finger)) return;
      press_.at = event.at;
      drag();
      return release();
    case Event::Kind::Wheel:
      if (const Widget* under = pressTargetAt(event.at))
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
    cancelPress();                    // a button that is held down must not click after this
    if (input) return input->blur();  // the first "back" only closes the keyboard, as on phones
    onBack();
  } else if (input && name == "enter") {
    input->submit();
  } else if (input && name == "erase") {
    input->erase();
  }
}

// ---- the press

void Touch::press(Vec2 at, int finger) {
  const Widget* on = pressTargetAt(at);
  press_ = {.finger = finger, .from = at, .isDown = true};
  press_.isIgnored = isIgnored(at, on);
  press_.moved =
      std::ranges::any_of(others_, [](const Press& other) { return other.on && other.on->get<Button>(); });
  if (!press_.isIgnored) begin(on);
}

void Touch::begin(const Widget* on) {
  if (on && pressed(on->node())) return;  // a second finger on the same node does nothing
  press_.on = on ? &on->node() : nullptr;
  if (Input* input = Input::current(); input && press_.on != &input->node()) input->blur();
  tell("OnPress", [](Component& c) { c.OnPress(true); });
}

bool Touch::isFar(const Press& press) { return lengthOf(press.at - press.from) >= dragStart(press.finger); }

void Touch::drag() {
  if (press_.at == press_.told) return;
  if (!press_.drags && isFar(press_)) {
    const Vec2 way = press_.at - press_.from;
    press_.drags = true;
    press_.carried = press_.from + way * (dragStart() / lengthOf(way));
  }
  if (!press_.drags) return;
  if (std::exchange(press_.isIgnored, false)) {  // a drag is never ignored: press what is here now
    const Vec2 now = std::exchange(press_.at, press_.from);
    begin(pressTargetAt(press_.from));
    press_.at = now;
    press_.moved = true;
  }
  press_.told = press_.at;
  bool moves = false;
  tell("OnDrag", [&](Component& c) { moves |= c.OnDrag(press_.at - press_.carried); });
  if (!moves) return;
  press_.carried = press_.at;
  press_.moved = true;
}

void Touch::release() {
  const bool clicks = isClick();
  // `isDown` stays true during this call, because lists may reuse a row as soon as it is no longer pressed.
  tell("OnPress", [](Component& c) { c.OnPress(false); });
  press_.isDown = false;
  if (press_.isIgnored) last_.lifted = clockNow().real;
  if (!clicks) return;
  last_ = {.on = press_.on, .at = press_.from, .clicked = clockNow().real};
  tell("OnClick", [](Component& c) { c.OnClick(); });
}

void Touch::endPress() {
  press_.isCancelled = press_.moved = true;
  release();
}

void Touch::cancelPress() {
  for (const int finger : fingers())
    if (turnTo(finger)) endPress();
}

bool Touch::isClick() const {
  const Widget* pressed = press_.on ? press_.on->get<Widget>() : nullptr;
  if (!pressed || !pressed->touch || press_.moved) return false;
  // Close to the start it is a click even if something has covered the widget since
  return !isFar(press_) || pressTargetAt(press_.at) == pressed;
}

bool Touch::isThumbRoll(Vec2 pixels) const { return lengthOf(pixels) < kRolls && isClick(); }

template <class Call>
void Touch::tell(const char* hook, Call&& call) {
  if (!press_.on || !press_.on->activeInTree()) {
    press_.on = nullptr;
    return;
  }
  std::vector<Ref<Component>> listeners;
  for (auto& component : press_.on->components())
    if (component->enabled()) listeners.emplace_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->active())
      guarded(listener->node().path() + " " + hook, [&] { call(*listener); });
}

// ---- several fingers

std::vector<int> Touch::fingers() const {
  std::vector<int> down;
  for (const Press& other : others_) down.push_back(other.finger);
  if (press_.isDown) down.push_back(press_.finger);
  return down;
}

bool Touch::turnTo(int finger) {
  if (press_.isDown && press_.finger == finger) return true;
  const auto other = std::ranges::find(others_, finger, &Press::finger);
  if (other == others_.end()) return false;
  const Press found = *other;
  others_.erase(other);
  if (press_.isDown) others_.push_back(press_);
  press_ = found;
  return true;
}

// ---- the taps before

bool Touch::isIgnored(Vec2 tap, const Widget* on) const {
  const double now = clockNow().real;
  const bool isTwice = now - last_.clicked < kTwice;
  const bool goesOut = on && leaves(&on->node()) && leaves(last_.on.get());  // one close button after another
  const bool tapsOn = now - last_.lifted < kTapsOn && hasClosed(last_.on.get()) && !goesOut;
  if ((!isTwice && !tapsOn) || lengthOf(tap - last_.at) >= kNear) return false;

  const auto isFirst = [this](const Widget* widget) {
    return widget && &widget->node() == last_.on && !last_.changed;
  };
  const bool isThere = isFirst(on) || isFirst(pressTargetAt(last_.at));
  return !isThere && !(on && hasComeSince(*on, last_.clicked));
}

void Touch::changed(const Node& around) {
  const auto isBelow = [&](const Node* node) {
    while (node && node != &around) node = node->parent();
    return node != nullptr;
  };
  if (isBelow(last_.on.get())) last_.changed = true;
  if (isBelow(press_.on.get())) press_.moved = true;
  for (Press& other : others_)
    if (isBelow(other.on.get())) other.moved = true;
}

// ---- places

bool Touch::pressed(const Node& node) const {
  const auto holds = [&](const Press& press) { return press.isDown && press.on == &node; };
  return holds(press_) || std::ranges::any_of(others_, holds);
}

Widget* Touch::topmost(Vec2 pixel) const {
  Widget* widget = pressTargetAt(pixel);
  return isIgnored(pixel, widget) ? nullptr : widget;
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
      const Ray ray = camera->rayThrough(press_.at);
      const Vec3 from = node.toLocal(ray.origin), to = node.toLocal(ray.origin + ray.direction);
      const float along = to.z - from.z;
      return Vec2(from + (to - from) * (along != 0 ? -from.z / along : 0));
    }
  return Vec2(0);
}

Vec2 Touch::inUnitsOf(const Node& node, Vec2 pixels) {
  const Vec3 scale = node.worldScale();
  const float world = 2 / surfaceSize().y;  // the interface's camera shows a height of 2 units
  return {scale.x != 0 ? pixels.x * world / scale.x : 0, scale.y != 0 ? pixels.y * world / scale.y : 0};
}

bool openWebPage(std::string_view url) {
  if (!url.starts_with("https://")) return false;
  return SDL_OpenURL(std::string(url).c_str()) == 0;
}

void keepAwake(bool on) {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (on)
    SDL_DisableScreenSaver();
  else
    SDL_EnableScreenSaver();
}
