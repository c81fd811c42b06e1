#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/scene/Node.h"

namespace {
constexpr float kStill = 0.02f;      // design units; anything smaller counts as no movement
constexpr float kDamping = 9;        // loss of speed after a drag, in thousandths per millisecond
constexpr float kBackStrength = 13;  // of the spring at both ends of the content
constexpr float kWheelWay = 60;      // design units per notch

/// Returns the distance for this time, and reduces the speed.
Vec2 runOn(Vec2& speed, float seconds) {
  const float keep = 1 - kDamping * 0.001f, ms = std::round(std::min(seconds, 1.0f) * 1000);
  const float left = std::pow(keep, ms);
  const Vec2 way = speed * ((left - 1) / std::log(keep)) * 0.06f;
  speed *= left;
  return way;
}

/// Returns the part of the remaining distance that a spring covers in this time.
float springPart(float strength, float seconds) {
  const float ms = std::round(std::min(seconds, 1.0f) * 1000);
  return 1 - std::pow(1 - std::clamp(strength * 0.001f, 0.0f, 1.0f), ms);
}

void span(const Node& node, const Node& to, bool inactive, Vec2& low, Vec2& high) {
  for (auto& child : node.children()) {
    if (!inactive && !child->activeSelf()) continue;
    if (const Widget* widget = child->get<Widget>(); widget && child->name() != "dragArea")
      for (const Vec3& corner : widget->worldCorners()) {
        const Vec2 at = Vec2(to.toLocal(corner));
        low = glm::min(low, at);
        high = glm::max(high, at);
      }
    const Panel* panel = child->get<Panel>();
    if (!panel || !panel->clip) span(*child, to, inactive, low, high);
  }
}
}  // namespace

Panel* ScrollView::panel() const { return node().get<Panel>(); }

void ScrollView::Create() {
  Panel* clip = panel();
  if (!clip) throw std::logic_error("a scroll view needs a panel on its node");
  homeClip_ = clip->clipOffset;
  // Makes the gaps between the rows scroll, too.
  dragArea_ = &Node::create("dragArea", &node());
  Widget& area = dragArea_->add<Widget>();
  area.depth = -1000;
  area.touch = true;
  dragArea_->add<DragScroll>();
  dragArea_->setPosition(Vec3(clip->clipOffset, 0));
  if (bar)
    bar->onChange.connect(*this, [this](float value) {
      const Vec2 end = nearestAllowed(vertical ? Vec2(moved().x, 1e9f) : Vec2(-1e9f, moved().y));
      stopSpring();
      speed_ = Vec2(0);
      barMoves_ = true;
      moveTo(vertical ? Vec2(moved().x, end.y * value) : Vec2(end.x * value, moved().y));
      barMoves_ = false;
    });
}

void ScrollView::Start() {
  for (Grid* grid : node().allBelow<Grid>())
    grid->layOut();  // before their own `Start`: the bar needs the length now
  contentChanged();
}

Vec2 ScrollView::moved() const { return homeClip_ - panel()->clipOffset; }
void ScrollView::moveTo(Vec2 wanted) { moveBy(wanted - moved()); }

void ScrollView::moveBy(Vec2 delta) {
  if (delta == Vec2(0)) return;
  Panel* clip = panel();
  node().setPosition(node().position() + Vec3(delta, 0));
  if (dragArea_) dragArea_->setPosition(Vec3(clip->clipOffset - delta, 0));
  clip->setClipOffset(clip->clipOffset - delta);
  updateBar();
}

void ScrollView::reset() {
  stopSpring();
  speed_ = Vec2(0);
  moveTo(Vec2(0));
  updateBar();
}

void ScrollView::contentChanged() {
  stale_ = true;
  updateBar();
}

Rect ScrollView::contentBounds() const {
  if (boundsOverride) return boundsOverride();
  if (stale_) {
    Vec2 low(1e9f), high(-1e9f);
    span(node(), node(), countInactive, low, high);
    bounds_ = low.x > high.x ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    stale_ = false;
  }
  return bounds_;
}

Rect ScrollView::viewAtStart() const {
  const Rect now = panel()->clipRect();
  return {homeClip_.x - now.w / 2, homeClip_.y - now.h / 2, now.w, now.h};
}

/// Returns the allowed position that is nearest to `wanted`. At the end of the content there is as much
/// margin as at its beginning.
Vec2 ScrollView::nearestAllowed(Vec2 wanted) const {
  const Rect content = contentBounds(), view = viewAtStart();
  const float left = content.x - view.x, right = view.x + view.w - content.x - content.w;
  const float top = view.y + view.h - content.y - content.h, bottom = content.y - view.y;
  return {
      horizontal ? std::clamp(wanted.x, std::min(0.0f, right - std::max(0.0f, left)), std::max(0.0f, -left))
                 : 0,
      vertical ? std::clamp(wanted.y, std::min(0.0f, top), std::max(0.0f, std::max(0.0f, top) - bottom)) : 0};
}

bool ScrollView::restrictWithin(bool instant) {
  const Vec2 now = moved(), wanted = nearestAllowed(now);
  if (glm::length(now - wanted) < kStill) return false;
  if (instant) {
    stopSpring();
    speed_ = Vec2(0);
    moveTo(wanted);
  } else if (!springing_) {
    springTo(node().position() + Vec3(wanted - now, 0), kBackStrength);
  }
  return true;
}

void ScrollView::centerOn(const Node& child, bool instant, std::function<void()> done) {
  centerOn(Vec2(node().toLocal(child.worldPosition())), instant, std::move(done));
}
void ScrollView::centerOn(Vec2 point, bool instant, std::function<void()> done) {
  const Vec2 way = panel()->clipOffset - point;
  Vec2 wanted = moved() + Vec2(horizontal ? way.x : 0, vertical ? way.y : 0);
  if (restrict) wanted = nearestAllowed(wanted);
  if (!instant) return springTo(node().position() + Vec3(wanted - moved(), 0), 8, std::move(done));
  stopSpring();
  speed_ = Vec2(0);
  moveTo(wanted);
  if (done) done();
}

void ScrollView::springTo(Vec3 localPosition, float strength, std::function<void()> done) {
  speed_ = Vec2(0);
  springing_ = true;
  springTarget_ = localPosition;
  springStrength_ = strength;
  springDone_ = std::move(done);
}
void ScrollView::stopSpring() {
  springing_ = false;
  springDone_ = {};
}

void ScrollView::press(bool down) {
  if (!down && touch().finger() != finger_) return;
  pressed_ = down;
  if (down) {
    finger_ = touch().finger();
    const Vec2 ahead = springing_ ? Vec2(springTarget_ - node().position()) : runOn(speed_, 1);
    if (glm::length(ahead) > Touch::kDragStart) touch().turnIntoDrag();
    stopSpring();
    speed_ = Vec2(0);
    contentChanged();  // rows may have been added or removed
    return;
  }
  if (!dragging_) {
    if (restrict) restrictWithin(false);
    return;
  }
  dragging_ = false;
  running_ = true;
  if (restrict && restrictWithin(false)) speed_ = Vec2(0);
}

bool ScrollView::drag(Vec2 pixels) {
  if (!pressed_ || touch().finger() != finger_) return false;
  if (!horizontal) pixels.x = 0;
  if (!vertical) pixels.y = 0;
  if (!dragging_ && (pixels == Vec2(0) || touch().isThumbRoll(pixels))) return false;
  dragging_ = true;
  Vec2 way = node().parent() ? Touch::inUnitsOf(*node().parent(), pixels) : pixels;
  // Beyond the end, the content moves only half as far as the finger.
  if (restrict && glm::length(nearestAllowed(moved()) - moved()) > kStill) way *= 0.5f;
  speed_ += 0.67f * way * (0.01f * momentum);
  moveBy(way);
  return true;
}

void ScrollView::wheel(float notches) {
  // Add the distance that is left from earlier notches.
  const Vec2 ahead = springing_ ? Vec2(springTarget_ - node().position()) : Vec2(0);
  stopSpring();
  contentChanged();
  const Vec2 way = vertical ? Vec2(0, -notches * kWheelWay) : Vec2(notches * kWheelWay, 0);
  const Vec2 wanted = nearestAllowed(moved() + ahead + way);
  springTo(node().position() + Vec3(wanted - moved(), 0), 20);
}

void ScrollView::LateUpdate(float) {
  if (dragArea_) {
    const Rect view = panel()->clipRect();
    dragArea_->get<Widget>()->size = {view.w, view.h};
  }
  const float dt = clockNow().realDt;
  if (springing_) {
    const Vec3 now = node().position();
    Vec3 next = now + (springTarget_ - now) * springPart(springStrength_, dt);
    const Vec3 rest = springTarget_ - next;
    const bool there = glm::dot(rest, rest) < 0.01f;
    if (there) next = springTarget_;
    moveBy(Vec2(next - now));
    if (there) {
      springing_ = false;
      if (const auto done = std::exchange(springDone_, {})) done();
    }
  }
  if (pressed_) {
    runOn(speed_, dt);  // the speed decays while the finger rests
    return;
  }
  if (glm::length(speed_) > kStill) {
    moveBy(runOn(speed_, dt));
    if (restrict && restrictWithin(false)) speed_ = Vec2(0);
  } else if (running_ && !springing_) {
    speed_ = Vec2(0);
    running_ = false;
    onDragFinished();
  }
}

void ScrollView::Disable() { pressed_ = dragging_ = false; }

void ScrollView::updateBar() {
  if (!bar || barMoves_) return;
  const Panel& clip = *panel();
  const Rect content = contentBounds();
  const Vec2 end = nearestAllowed(vertical ? Vec2(0, 1e9f) : Vec2(-1e9f, 0));
  const float way = vertical ? end.y : end.x, whole = vertical ? content.h : content.w;
  const Rect shown = clip.clipRect();
  const float view = vertical ? shown.h : shown.w;
  bar->set(way != 0 ? (vertical ? moved().y : moved().x) / way : 0, whole - view > kStill ? view / whole : 1);
}

// ---- rows

void DragScroll::OnPress(bool down) {
  if (auto* list = passOn ? node().above<ScrollView>() : nullptr) list->press(down);
}
bool DragScroll::OnDrag(Vec2 pixels) {
  auto* list = passOn ? node().above<ScrollView>() : nullptr;
  return list && list->drag(pixels);
}

// ---- bar

void ScrollBar::Create() {
  if (Widget* track = node().get<Widget>()) {
    track->touch = true;
    if (track->touchSize == Vec2(0))
      track->touchSize = {std::max(track->size.x, 24.0f), std::max(track->size.y, 24.0f)};
  }
  show();
}

void ScrollBar::set(float newValue, float newPart) {
  newValue = std::clamp(newValue, 0.0f, 1.0f);
  newPart = std::clamp(newPart, 0.0f, 1.0f);
  if (newValue == value && newPart == part) return;
  value = newValue;
  part = newPart;
  show();
}

void ScrollBar::show() {
  Widget* track = node().get<Widget>();
  if (!track || !thumb) return;
  track->setAlpha(part < 1 ? 1 : 0);
  track->touch = part < 1;
  const Rect r = track->localRect();
  const float whole = vertical ? r.h : r.w, size = std::min(whole, std::max(part * whole, 30.0f)),
              way = (whole - size) * value;
  if (vertical) {
    thumb->size.y = size;
    thumb->node().setY(r.y + r.h - way - size / 2);
  } else {
    thumb->size.x = size;
    thumb->node().setX(r.x + way + size / 2);
  }
}

void ScrollBar::follow() {
  const Widget* track = node().get<Widget>();
  if (!track || !thumb) return;
  const Rect r = track->localRect();
  const Vec2 at = touch().pointOn(node());
  const float size = vertical ? thumb->size.y : thumb->size.x, way = (vertical ? r.h : r.w) - size;
  if (way <= 0) return;
  set((vertical ? r.y + r.h - at.y : at.x - r.x) / way - size / 2 / way, part);
  onChange(value);
}
void ScrollBar::OnPress(bool down) {
  onPress(down);
  if (!down) return;
  touch().dragFromFirstPixel();
  follow();
}
bool ScrollBar::OnDrag(Vec2) {
  follow();
  return true;
}
