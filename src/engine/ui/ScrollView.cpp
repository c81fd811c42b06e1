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
constexpr float kNoMovement = 0.02f;  // design units; anything smaller counts as no movement
constexpr float kDamping = 9;         // loss of speed after a drag, in thousandths per millisecond
// Fraction of each movement of the content that is added to the speed, if `momentum` is 100.
constexpr float kDragSpeed = 0.67f;
// Strengths of springs, see ScrollView::springTo
constexpr float kEndSpring = 13;  // moves the content back from beyond its ends
constexpr float kWheelSpring = 20;
constexpr float kCenterSpring = 8;
constexpr float kWheelDistance = 60;  // design units per notch

/// Returns how far the content moves without a finger in this time, and reduces the speed.
Vec2 coast(Vec2& speed, float seconds) {
  const float keptPerMs = 1 - kDamping * 0.001f, ms = std::round(std::min(seconds, 1.0f) * 1000);
  const float kept = std::pow(keptPerMs, ms);
  // The integral of the falling speed. A speed of 1 unit per 1/60 s is 0.06 units per ms.
  const Vec2 distance = speed * ((kept - 1) / std::log(keptPerMs)) * 0.06f;
  speed *= kept;
  return distance;
}

/// Returns the fraction of the remaining distance that a spring covers in this time.
float springFraction(float strength, float seconds) {
  const float ms = std::round(std::min(seconds, 1.0f) * 1000);
  return 1 - std::pow(1 - std::clamp(strength * 0.001f, 0.0f, 1.0f), ms);
}

/// Extends the rectangle from `low` to `high` by the widgets below a node, in the space of `space`.
void addBounds(const Node& node, const Node& space, bool withInactive, Vec2& low, Vec2& high) {
  for (auto& child : node.children()) {
    if (!withInactive && !child->activeSelf()) continue;
    if (const Widget* widget = child->get<Widget>(); widget && child->name() != "dragArea")
      for (const Vec3& corner : widget->worldCorners()) {
        const Vec2 point = Vec2(space.toLocal(corner));
        low = glm::min(low, point);
        high = glm::max(high, point);
      }
    const Panel* panel = child->get<Panel>();
    if (!panel || !panel->clip) addBounds(*child, space, withInactive, low, high);
  }
}
}  // namespace

Panel* ScrollView::panel() const { return node().get<Panel>(); }

void ScrollView::Create() {
  Panel* clip = panel();
  if (!clip) throw std::logic_error("a scroll view needs a panel on its node");
  startClipOffset_ = clip->clipOffset;
  // Takes the presses between the rows, so that drags that begin there scroll, too.
  dragArea_ = &Node::create("dragArea", &node());
  Widget& area = dragArea_->add<Widget>();
  area.depth = -1000;  // behind the rows
  area.touch = true;
  dragArea_->add<DragScroll>();
  dragArea_->setPosition(Vec3(clip->clipOffset, 0));
  if (bar)
    bar->onChange.connect(*this, [this](float value) {
      stopSpring();
      speed_ = Vec2(0);
      isBarMoving_ = true;
      const float distance = endDistance() * value;
      moveTo(vertical ? Vec2(scrolledDistance().x, distance) : Vec2(distance, scrolledDistance().y));
      isBarMoving_ = false;
    });
}

void ScrollView::Start() {
  for (Grid* grid : node().allBelow<Grid>())
    grid->layOut();  // before their own `Start`: the bar needs the length now
  contentChanged();
}

Vec2 ScrollView::scrolledDistance() const { return startClipOffset_ - panel()->clipOffset; }
void ScrollView::moveTo(Vec2 wanted) { moveBy(wanted - scrolledDistance()); }

void ScrollView::moveBy(Vec2 delta) {
  if (delta == Vec2(0)) return;
  Panel* clip = panel();
  node().setPosition(node().position() + Vec3(delta, 0));
  if (dragArea_) dragArea_->setPosition(Vec3(clip->clipOffset - delta, 0));
  clip->clipOffset -= delta;
  updateBar();
}

void ScrollView::reset() {
  stopSpring();
  speed_ = Vec2(0);
  moveTo(Vec2(0));
  updateBar();
}

void ScrollView::contentChanged() {
  areBoundsOutdated_ = true;
  updateBar();
}

Rect ScrollView::contentBounds() const {
  if (boundsOverride) return boundsOverride();
  if (areBoundsOutdated_) {
    Vec2 low(1e9f), high(-1e9f);
    addBounds(node(), node(), boundsIncludeInactive, low, high);
    contentBounds_ = low.x > high.x ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    areBoundsOutdated_ = false;
  }
  return contentBounds_;
}

Rect ScrollView::viewAtStart() const {
  const Rect view = panel()->clipRect();
  return {startClipOffset_.x - view.w / 2, startClipOffset_.y - view.h / 2, view.w, view.h};
}

/// Returns the allowed scrolled distance that is nearest to `wanted`.
Vec2 ScrollView::nearestAllowed(Vec2 wanted) const {
  const Rect content = contentBounds(), view = viewAtStart();
  // Margins between the content and the edges of the view; negative where the content is beyond the view
  const float left = content.x - view.x, right = view.x + view.w - content.x - content.w;
  const float top = view.y + view.h - content.y - content.h, bottom = content.y - view.y;
  // Toward its end, the content moves left (x below 0) or up (y above 0). At the end, the margin after the
  // last row is as large as the margin before the first row was at the beginning. If the layout has put the
  // first row outside the view, the list can also scroll back to it.
  const float lowestX = std::min(0.0f, right - std::max(0.0f, left)), highestX = std::max(0.0f, -left);
  const float lowestY = std::min(0.0f, top), highestY = std::max(0.0f, std::max(0.0f, top) - bottom);
  return {horizontal ? std::clamp(wanted.x, lowestX, highestX) : 0,
          vertical ? std::clamp(wanted.y, lowestY, highestY) : 0};
}

float ScrollView::endDistance() const {
  constexpr float kBeyondEveryEnd = 1e9f;
  return vertical ? nearestAllowed({0, kBeyondEveryEnd}).y : nearestAllowed({-kBeyondEveryEnd, 0}).x;
}

bool ScrollView::moveIntoBounds(bool instant) {
  const Vec2 current = scrolledDistance(), wanted = nearestAllowed(current);
  if (glm::length(current - wanted) < kNoMovement) return false;
  if (instant) {
    stopSpring();
    speed_ = Vec2(0);
    moveTo(wanted);
  } else if (!hasSpring_) {
    springTo(node().position() + Vec3(wanted - current, 0), kEndSpring);
  }
  return true;
}

void ScrollView::centerOn(const Node& child, bool instant, std::function<void()> done) {
  centerOn(Vec2(node().toLocal(child.worldPosition())), instant, std::move(done));
}
void ScrollView::centerOn(Vec2 point, bool instant, std::function<void()> done) {
  const Vec2 distance = panel()->clipOffset - point;
  Vec2 wanted = scrolledDistance() + Vec2(horizontal ? distance.x : 0, vertical ? distance.y : 0);
  if (restrict) wanted = nearestAllowed(wanted);
  if (!instant)
    return springTo(node().position() + Vec3(wanted - scrolledDistance(), 0), kCenterSpring, std::move(done));
  stopSpring();
  speed_ = Vec2(0);
  moveTo(wanted);
  if (done) done();
}

void ScrollView::springTo(Vec3 localPosition, float strength, std::function<void()> done) {
  speed_ = Vec2(0);
  hasSpring_ = true;
  springTarget_ = localPosition;
  springStrength_ = strength;
  springDone_ = std::move(done);
}
void ScrollView::stopSpring() {
  hasSpring_ = false;
  springDone_ = {};
}

void ScrollView::press(bool down) {
  if (!down && touch().currentFinger() != finger_) return;
  pressed_ = down;
  if (down) {
    finger_ = touch().currentFinger();
    isCoasting_ |= std::exchange(dragging_, false);  // another finger may have dragged the list until now
    // If the list was still moving, the press only stops it.
    const Vec2 remaining =
        hasSpring_ ? Vec2(springTarget_ - node().position()) : coast(speed_, /*seconds=*/1);
    if (glm::length(remaining) > Touch::kDragThreshold) touch().turnIntoDrag();
    stopSpring();
    speed_ = Vec2(0);
    contentChanged();  // rows may have been added or removed
    return;
  }
  if (!dragging_) {
    if (restrict) moveIntoBounds(/*instant=*/false);
    return;
  }
  dragging_ = false;
  isCoasting_ = true;
  if (restrict && moveIntoBounds(/*instant=*/false)) speed_ = Vec2(0);
}

bool ScrollView::drag(Vec2 pixels) {
  if (touch().currentFinger() != finger_) {
    if (dragging_) return true;  // only one finger at a time scrolls, and the other must not click either
    press(true);                 // the other finger has lifted, or only rests on the list
  }
  if (!pressed_) return false;
  if (!horizontal) pixels.x = 0;
  if (!vertical) pixels.y = 0;
  // A short movement may be the player's thumb that only rolls on the screen: then it is still a click.
  if (!dragging_ && (pixels == Vec2(0) || touch().isThumbRoll(pixels))) return false;
  dragging_ = true;
  Vec2 distance = node().parent() ? Touch::inUnitsOf(*node().parent(), pixels) : pixels;
  // Beyond the end, the content moves only half as far as the finger.
  if (restrict && glm::length(nearestAllowed(scrolledDistance()) - scrolledDistance()) > kNoMovement)
    distance *= 0.5f;
  speed_ += kDragSpeed * distance * (0.01f * momentum);
  moveBy(distance);
  return true;
}

void ScrollView::wheel(float notches) {
  // Add the distance that remains from earlier notches.
  const Vec2 remaining = hasSpring_ ? Vec2(springTarget_ - node().position()) : Vec2(0);
  stopSpring();
  contentChanged();
  const Vec2 distance = vertical ? Vec2(0, -notches * kWheelDistance) : Vec2(notches * kWheelDistance, 0);
  const Vec2 wanted = nearestAllowed(scrolledDistance() + remaining + distance);
  springTo(node().position() + Vec3(wanted - scrolledDistance(), 0), kWheelSpring);
}

void ScrollView::LateUpdate(float) {
  if (dragArea_) {
    const Rect view = panel()->clipRect();
    dragArea_->get<Widget>()->size = {view.w, view.h};
  }
  const float dt = clockNow().realDt;
  if (hasSpring_) {
    const Vec3 current = node().position();
    Vec3 next = current + (springTarget_ - current) * springFraction(springStrength_, dt);
    const Vec3 remaining = springTarget_ - next;
    const bool hasArrived = glm::dot(remaining, remaining) < 0.01f;
    if (hasArrived) next = springTarget_;
    moveBy(Vec2(next - current));
    if (hasArrived) {
      hasSpring_ = false;
      if (const auto callback = std::exchange(springDone_, {})) callback();
    }
  }
  if (pressed_) {
    coast(speed_, dt);  // the speed decays while the finger rests
    return;
  }
  if (glm::length(speed_) > kNoMovement) {
    moveBy(coast(speed_, dt));
    if (restrict && moveIntoBounds(/*instant=*/false)) speed_ = Vec2(0);
  } else if (isCoasting_ && !hasSpring_) {
    speed_ = Vec2(0);
    isCoasting_ = false;
    onDragFinished();
  }
}

void ScrollView::Disable() { pressed_ = dragging_ = false; }

void ScrollView::updateBar() {
  if (!bar || isBarMoving_) return;
  const Panel& clip = *panel();
  const Rect content = contentBounds();
  const float end = endDistance(), distance = vertical ? scrolledDistance().y : scrolledDistance().x;
  const float contentLength = vertical ? content.h : content.w;
  const float viewLength = vertical ? clip.clipRect().h : clip.clipRect().w;
  bar->set(end != 0 ? distance / end : 0,
           contentLength - viewLength > kNoMovement ? viewLength / contentLength : 1);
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
    constexpr float kSmallestTouchSize = 24;  // design units
    if (track->touchSize == Vec2(0))
      track->touchSize = {std::max(track->size.x, kSmallestTouchSize),
                          std::max(track->size.y, kSmallestTouchSize)};
  }
  show();
}

void ScrollBar::set(float newValue, float newVisiblePart) {
  newValue = std::clamp(newValue, 0.0f, 1.0f);
  newVisiblePart = std::clamp(newVisiblePart, 0.0f, 1.0f);
  if (newValue == value && newVisiblePart == visiblePart) return;
  value = newValue;
  visiblePart = newVisiblePart;
  show();
}

void ScrollBar::show() {
  Widget* track = node().get<Widget>();
  if (!track || !thumb) return;
  track->setAlpha(visiblePart < 1 ? 1 : 0);
  track->touch = visiblePart < 1;
  const Rect r = track->localRect();
  constexpr float kShortestThumb = 30;  // design units
  const float trackLength = vertical ? r.h : r.w;
  const float thumbLength = std::min(trackLength, std::max(visiblePart * trackLength, kShortestThumb));
  const float distance = (trackLength - thumbLength) * value;  // from the start of the track to the thumb
  if (vertical) {
    thumb->size.y = thumbLength;
    thumb->node().setY(r.y + r.h - distance - thumbLength / 2);
  } else {
    thumb->size.x = thumbLength;
    thumb->node().setX(r.x + distance + thumbLength / 2);
  }
}

void ScrollBar::moveThumbToFinger() {
  const Widget* track = node().get<Widget>();
  if (!track || !thumb) return;
  const Rect r = track->localRect();
  const Vec2 finger = touch().pointOn(node());
  const float thumbLength = vertical ? thumb->size.y : thumb->size.x;
  const float range = (vertical ? r.h : r.w) - thumbLength;
  if (range <= 0) return;
  // The middle of the thumb moves to the finger.
  const float distance = vertical ? r.y + r.h - finger.y : finger.x - r.x;
  set(distance / range - thumbLength / 2 / range, visiblePart);
  onChange(value);
}
void ScrollBar::OnPress(bool down) {
  onPress(down);
  if (!down) return;
  touch().dragFromFirstPixel();
  moveThumbToFinger();
}
bool ScrollBar::OnDrag(Vec2) {
  moveThumbToFinger();
  return true;
}
