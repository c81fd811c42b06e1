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
constexpr double kSecondTap = 0.3;  // seconds: of a double tap
constexpr double kNextTap = 0.5;    // and the beat in which one taps a row of dialogs away

bool areNear(Vec2 a, Vec2 b) {
  constexpr float kNear = 24;  // design units
  return glm::length(a - b) < kNear * surfaceSize().y / 480;
}

bool isDrag(Vec2 pixels) { return glm::length(pixels) >= Touch::kDragStart * surfaceSize().y / 480; }

/// Active cameras, the one drawn last first.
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

/// Inside a turned or mirrored rectangle: on the same side of all edges.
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

/// By the panels around, the least willing one first.
Panel::Press pressOn(const Widget& widget) {
  auto press = Panel::Press::Heard;
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>()) press = std::max(press, panel->press(widget));
  return press;
}

bool hasComeSince(const Widget& widget, double time) {
  for (const Node* node = &widget.node(); node; node = node->parent())
    if (const Panel* panel = node->get<Panel>(); panel && panel->hasOpenedSince(time)) return true;
  return false;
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

void Touch::fingerDown(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Down, pixel, finger}); }
void Touch::fingerMove(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Move, pixel, finger}); }
void Touch::fingerUp(Vec2 pixel, int finger) { events_.push_back({Event::Kind::Up, pixel, finger}); }
void Touch::wheel(Vec2 pixel, float notches) { events_.push_back({Event::Kind::Wheel, pixel, 0, notches}); }
void Touch::key(std::string_view name) { events_.push_back({Event::Kind::Key, {}, 0, 0, std::string(name)}); }
void Touch::typed(std::string_view utf8) {
  events_.push_back({Event::Kind::Text, {}, 0, 0, std::string(utf8)});
}

bool Touch::pressed(const Node& node) const { return down_ && target_ == &node; }

void Touch::step() {
  keepPlace();
  handled_.clear();
  std::swap(handled_, events_);  // what a handler adds waits for the next step
  for (size_t i = 0; i < handled_.size(); ++i) handle(handled_[i]);
  drag();
}

void Touch::reset() {
  events_.clear();
  handled_.clear();
  down_ = dragged_ = moved_ = isLetGo_ = givesWay_ = false;
  next_.reset();
  target_ = released_ = clickedOn_ = nullptr;
  clicked_ = kept_ = -1;
  for (auto* signal : {&onBack, &onResize, &onPause, &onResume, &onQuit}) signal->clear();
}

void Touch::handle(const Event& event) {
  switch (event.kind) {
    case Event::Kind::Down:
      if (down_ && event.finger != finger_) {
        next_ = event;
        nextAt_ = event.at;
        const Widget* under = topmost(event.at);
        nextOn_ = under ? &under->node() : nullptr;
        return;
      }
      letGo();  // it has lifted where nobody saw it
      finger_ = event.finger;
      return press(event.at);
    case Event::Kind::Move:
      if (!down_ || event.finger == finger_) {
        point_ = event.at;
        rests_ = clockNow().real;
      }
      if (!next_ || event.finger != next_->finger) return;
      nextAt_ = event.at;
      if (isNextAhead()) {
        const auto next = next_;
        letGo();
        next_ = next;
        takeNext();
      }
      return;
    case Event::Kind::Up:
      if (next_ && event.finger == next_->finger) next_.reset();
      if (!down_ || event.finger != finger_) return;
      point_ = event.at;
      drag();
      release();
      return takeNext();
    case Event::Kind::Wheel:
      if (const Widget* under = topmost(event.at))
        if (auto* list = under->node().above<ScrollView>()) list->wheel(event.notches);
      return;
    case Event::Kind::Key:
      return pressKey(event.text);
    case Event::Kind::Text:
      if (Input* input = Input::current()) input->typed(event.text);
      return;
  }
}

template <class Call>
void Touch::tell(const char* hook, Call&& call) {
  if (!target_ || !target_->activeInTree()) {
    target_ = nullptr;
    return;
  }
  std::vector<Ref<Component>> listeners;
  for (auto& component : target_->components())
    if (component->enabled()) listeners.emplace_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->active())
      guarded(listener->node().path() + " " + hook, [&] { call(*listener); });
}

/// Whoever taps a row of dialogs away still means the last one with the tap after it. So what they have
/// clicked there keeps its place until it has gone, and for one beat more.
void Touch::keepPlace() {
  if (!clickedOn_ || !clickedOn_->activeInTree() || !clickedOn_->get<Button>()) return;
  if (pressOn(*clickedOn_->get<Widget>()) != Panel::Press::Heard) kept_ = clockNow().real + kNextTap;
}

/// Not from what has come up there since.
bool Touch::isKept(Vec2 pixel, const Widget& from) const {
  return clockNow().real < kept_ && areNear(pixel, clickedAt_) && !hasComeSince(from, clicked_);
}

/// Whoever taps twice means what was there at first. When that has gone by then, what has come to light in
/// its place may cost something. When it is still there the finger has moved on to its neighbour.
bool Touch::isSecondTap(Vec2 at, const Widget* under) const {
  if (clockNow().real - clicked_ >= kSecondTap || !areNear(at, pressedAt_)) return false;
  const auto isFirst = [this](const Widget* widget) { return widget && &widget->node() == released_; };
  return !isFirst(under) && !isFirst(topmost(pressedAt_));
}

void Touch::changed(const Node& around) {
  const auto isBelow = [&](const Node* node) {
    while (node && node != &around) node = node->parent();
    return node != nullptr;
  };
  if (isBelow(released_.get())) released_ = nullptr;
  if (down_ && isBelow(target_.get())) moved_ = true;
}

void Touch::press(Vec2 at) {
  const Widget* widget = topmost(at);
  const bool isSecond = isSecondTap(at, widget);
  down_ = true;
  dragged_ = moved_ = isLetGo_ = givesWay_ = false;
  rests_ = clockNow().real;
  point_ = pressedAt_ = reported_ = carried_ = at;
  target_ = widget && !isSecond ? &widget->node() : nullptr;
  if (isSecond) return;
  if (Input* input = Input::current(); input && target_ != &input->node()) input->blur();
  tell("OnPress", [](Component& c) { c.OnPress(true); });
}

bool Touch::isFar() const { return isDrag(point_ - pressedAt_); }

bool Touch::isClick() const {
  const Widget* pressed = target_ ? target_->get<Widget>() : nullptr;
  // Near where it pressed, also when something has come up over it since: it was meant before
  return pressed && pressed->touch && !moved_ && (!isFar() || topmost(point_) == pressed);
}

bool Touch::wanders(Vec2 pixels) const {
  constexpr float kRolls = 12;  // design units: some 1.6 mm on a phone
  return glm::length(pixels) < kRolls * surfaceSize().y / 480 && isClick();
}

void Touch::drag() {
  if (!down_ || point_ == reported_) return;
  dragged_ |= isFar();
  if (!dragged_) return;
  reported_ = point_;
  bool moves = false;
  tell("OnDrag", [&](Component& c) { moves |= c.OnDrag(point_ - carried_); });
  if (!moves) return;
  carried_ = point_;
  moved_ = true;
}

void Touch::release() {
  const bool clicks = isClick();
  // Lists take a press as running until its node has heard of the end.
  tell("OnPress", [](Component& c) { c.OnPress(false); });
  down_ = false;
  released_ = target_;
  if (clicks) {
    clicked_ = clockNow().real;
    clickedOn_ = target_;
    clickedAt_ = pressedAt_;
    kept_ = -1;
    tell("OnClick", [](Component& c) { c.OnClick(); });
  }
  target_ = nullptr;
}

void Touch::letGo() {
  next_.reset();
  if (!down_) return;
  isLetGo_ = moved_ = true;
  release();
}

void Touch::takeNext() {
  if (!next_) return;
  const Event next = *std::exchange(next_, std::nullopt);
  const Widget* under = topmost(next.at);
  if (under && &under->node() == released_) return;           // two fingers on one thing are one
  if ((under ? &under->node() : nullptr) != nextOn_) return;  // what it was put on has gone
  finger_ = next.finger;
  press(next.at);
  point_ = reported_ = carried_ = nextAt_;
  dragged_ |= isFar();
}

/// Not ahead of a thumb that still aims: the other one trembles on the power bar.
bool Touch::isNextAhead() const {
  constexpr double kRests = 0.3;  // seconds
  return givesWay_ && nextOn_ != target_ && isDrag(nextAt_ - next_->at) && clockNow().real - rests_ > kRests;
}

void Touch::pressKey(const std::string& name) {
  Input* input = Input::current();
  if (name == "back") {
    letGo();                          // whoever holds a button down has thought better of it
    if (input) return input->blur();  // closes the keyboard first, as phones do
    onBack();
  } else if (input && name == "enter") {
    input->submit();
  } else if (input && name == "erase") {
    input->erase();
  }
}

Widget* Touch::topmost(Vec2 pixel) const {
  for (const Camera* camera : camerasFromTheTop()) {
    const auto& items = painter().gather(*camera);
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
      if (!item->widget->touch || !item->clip.contains(pixel) ||
          !inside(touchCorners(*item->widget, *camera), pixel))
        continue;
      const auto press = pressOn(*item->widget);
      if (press == Panel::Press::Passes) continue;
      return press == Panel::Press::Heard && !isKept(pixel, *item->widget) ? item->widget : nullptr;
    }
  }
  return nullptr;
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
      const Ray ray = camera->rayThrough(point_);
      const Vec3 from = node.toLocal(ray.origin), to = node.toLocal(ray.origin + ray.direction);
      const float along = to.z - from.z;
      return Vec2(from + (to - from) * (along != 0 ? -from.z / along : 0));
    }
  return Vec2(0);
}

Vec2 Touch::inUnitsOf(const Node& node, Vec2 pixels) {
  const Vec3 scale = node.worldScale();
  const float world = 2 / surfaceSize().y;  // the screen is two units of the interface's camera high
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
