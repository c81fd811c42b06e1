#include "engine/ui/UiTweens.h"

#include <cmath>
#include <utility>

#include "engine/scene/Node.h"

namespace {
constexpr std::string_view kWhat[] = {"Position", "WorldPosition", "Scale",   "Alpha",
                                      "Color",    "Value",         "Rotation"};
const char colorKey = 0, fillKey = 0, alphaKey = 0;
}  // namespace

std::span<const std::string_view> EnumNames(PlacedTween::What) { return kWhat; }

// A widget's alpha is the fourth part of its colour: a tween of the alpha replaces that part of a colour
// tween.
Property alpha(Widget& widget) {
  return {&widget, &colorKey, 8, [w = &widget] { return TweenValue(w->alpha()); },
          [w = &widget](const TweenValue& v) { w->setAlpha(std::get<float>(v)); }};
}
Property alpha(Panel& panel) {
  return {&panel, &alphaKey, 1, [p = &panel] { return TweenValue(p->alpha); },
          [p = &panel](const TweenValue& v) { p->alpha = std::get<float>(v); }};
}
Property color(Widget& widget) {
  return {&widget, &colorKey, 15,
          [w = &widget] { return TweenValue(Vec4(w->color.r, w->color.g, w->color.b, w->color.a)); },
          [w = &widget](const TweenValue& v) {
            const Vec4 c = std::get<Vec4>(v);
            w->color = {c.x, c.y, c.z, c.w};
          }};
}
Property fill(Sprite& sprite) {
  return {&sprite, &fillKey, 1, [s = &sprite] { return TweenValue(s->fillAmount); },
          [s = &sprite](const TweenValue& v) { s->fillAmount = std::get<float>(v); }};
}

// ---- placed in a layout

void PlacedTween::play(bool forward) {
  running_.kill();
  const float end = forward ? 1 : 0;
  if (loops != 1) part_ = 1 - end;
  running_ = tween(*this, part_, end, seconds * std::abs(end - part_), [this](float part) { apply(part); });
  running_.ease(Ease::Linear).delay(delay).loops(loops).then([this] {
    if (const auto told = finished) told();  // a copy, because the call may replace `finished`
    if (const auto ended = std::exchange(ended_, {})) ended();
  });
  if (realTime) running_.realTime();
}

void PlacedTween::apply(float part) {
  part_ = part;
  const float t = curve.points.empty() ? applyEase(ease, part) : curve.at(part);
  const auto value = [&](size_t i, float now) {
    return i < from.size() && i < to.size() ? from[i] + (to[i] - from[i]) * t : now;
  };
  const auto three = [&](Vec3 now) { return Vec3(value(0, now.x), value(1, now.y), value(2, now.z)); };
  Node& at = node();
  Widget* widget = at.get<Widget>();
  switch (what) {
    case What::Position:
      return at.setPosition(three(at.position()));
    case What::WorldPosition:
      return at.setWorldPosition(three(at.worldPosition()));
    case What::Scale:
      return at.setScale(from.size() == 1 ? Vec3(value(0, 1)) : three(at.scale()));
    case What::Rotation:
      return at.setEuler(three(at.euler()));
    case What::Alpha:
      if (Panel* panel = at.get<Panel>())
        panel->alpha = value(0, panel->alpha);
      else if (widget)
        widget->setAlpha(value(0, widget->alpha()));
      return;
    case What::Color:
      if (!widget) return;
      widget->color = {value(0, widget->color.r), value(1, widget->color.g), value(2, widget->color.b),
                       value(3, widget->color.a)};
      return;
    case What::Value:
      if (setValue) setValue(value(0, 0));
      return;
  }
}

void PlacedTween::rewind() {
  running_.kill();
  apply(0);
}
void PlacedTween::stop() { running_.kill(); }
void PlacedTween::Enable() {
  if (!playOnEnable) return;
  rewind();
  play(true);
}

/// Stops when the component is disabled. On a hidden node the tween goes on, as all tweens do.
void PlacedTween::Disable() {
  if (!enabled()) stop();
}

// ---- groups

void TweenGroup::play(int group, bool forward, std::function<void()> finished) {
  stop();
  finished_ = std::move(finished);
  for (PlacedTween* member : node().allBelow<PlacedTween>())
    if (member->group == group) playing_.push_back(member);
  left_ = int(playing_.size());
  const auto last = [this] {
    if (const auto done = std::exchange(finished_, {})) done();
  };
  if (playing_.empty()) return last();
  // Apply the start values in reverse order: if two members move the same thing one after the other, the
  // start of the first must win.
  for (size_t i = playing_.size(); i-- > 0;) playing_[i]->apply(forward ? 0 : 1);
  for (const auto& member : playing_) {
    member->ended_ = [this, last, alive = Ref<TweenGroup>(this)] {
      if (alive && --left_ == 0) last();
    };
    member->play(forward);
  }
}

void TweenGroup::rewind(int group) {
  const auto members = node().allBelow<PlacedTween>();
  for (size_t i = members.size(); i-- > 0;)
    if (members[i]->group == group) members[i]->rewind();
}

void TweenGroup::stop() {
  finished_ = {};
  for (const auto& member : std::exchange(playing_, {})) {
    if (!member) continue;
    member->stop();
    member->ended_ = {};
  }
}
