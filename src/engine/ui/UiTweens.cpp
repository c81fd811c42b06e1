#include "engine/ui/UiTweens.h"

#include <cmath>
#include <utility>

#include "engine/scene/Node.h"

namespace {
constexpr std::string_view kWhatNames[] = {"Position", "WorldPosition", "Scale",   "Alpha",
                                           "Color",    "Value",         "Rotation"};
// The address of a key identifies its property.
const char colorKey = 0, fillKey = 0, alphaKey = 0;
// See Property::axes
constexpr uint32_t kSingleAxis = 1, kColorAxes = 0b1111, kAlphaOfColor = 0b1000;
}  // namespace

std::span<const std::string_view> EnumNames(PlacedTween::What) { return kWhatNames; }

// A widget's alpha is an axis of its colour: a tween of the alpha takes over this axis of a colour tween.
Property alpha(Widget& widget) {
  return {&widget, &colorKey, kAlphaOfColor, [w = &widget] { return TweenValue(w->alpha()); },
          [w = &widget](const TweenValue& v) { w->setAlpha(std::get<float>(v)); }};
}
Property alpha(Panel& panel) {
  return {&panel, &alphaKey, kSingleAxis, [p = &panel] { return TweenValue(p->alpha); },
          [p = &panel](const TweenValue& v) { p->alpha = std::get<float>(v); }};
}
Property color(Widget& widget) {
  return {&widget, &colorKey, kColorAxes,
          [w = &widget] { return TweenValue(Vec4(w->color.r, w->color.g, w->color.b, w->color.a)); },
          [w = &widget](const TweenValue& v) {
            const Vec4 c = std::get<Vec4>(v);
            w->color = {c.x, c.y, c.z, c.w};
          }};
}
Property fill(Sprite& sprite) {
  return {&sprite, &fillKey, kSingleAxis, [s = &sprite] { return TweenValue(s->fillAmount); },
          [s = &sprite](const TweenValue& v) { s->fillAmount = std::get<float>(v); }};
}

// ---- placed in a layout

void PlacedTween::play(bool forward) {
  running_.kill();
  const float end = forward ? 1 : 0;
  if (loops != 1) progress_ = 1 - end;  // each loop must play the whole tween
  const float remaining = seconds * std::abs(end - progress_);
  running_ = tween(*this, progress_, end, remaining, [this](float progress) { apply(progress); });
  running_.ease(Ease::Linear).delay(delay).loops(loops).then([this] {
    if (const auto callback = finished) callback();  // a copy, because the call may replace `finished`
    if (const auto callback = std::exchange(onEndInGroup_, {})) callback();
  });
  if (realTime) running_.realTime();
}

void PlacedTween::apply(float progress) {
  progress_ = progress;
  const float t = curve.points.empty() ? applyEase(ease, progress) : curve.at(progress);
  const auto value = [&](size_t i, float current) {
    return i < from.size() && i < to.size() ? from[i] + (to[i] - from[i]) * t : current;
  };
  const auto vector = [&](Vec3 current) {
    return Vec3(value(0, current.x), value(1, current.y), value(2, current.z));
  };
  Node& target = node();
  Widget* widget = target.get<Widget>();
  switch (what) {
    case What::Position:
      return target.setPosition(vector(target.position()));
    case What::WorldPosition:
      return target.setWorldPosition(vector(target.worldPosition()));
    case What::Scale:
      return target.setScale(from.size() == 1 ? Vec3(value(0, 1)) : vector(target.scale()));
    case What::Rotation:
      return target.setEuler(vector(target.euler()));
    case What::Alpha:
      if (Panel* panel = target.get<Panel>())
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
  play(/*forward=*/true);
}

/// Stops when the component is disabled. On a hidden node the tween continues, as all tweens do.
void PlacedTween::Disable() {
  if (!enabled()) stop();
}

// ---- groups

void TweenGroup::play(int group, bool forward, std::function<void()> finished) {
  stop();
  finished_ = std::move(finished);
  for (PlacedTween* member : node().allBelow<PlacedTween>())
    if (member->group == group) playing_.push_back(member);
  unfinishedCount_ = int(playing_.size());
  const auto finish = [this] {
    if (const auto callback = std::exchange(finished_, {})) callback();
  };
  if (playing_.empty()) return finish();
  // Apply the start values in reverse order: if two members change the same property one after the other, the
  // start value of the first must win.
  for (size_t i = playing_.size(); i-- > 0;) playing_[i]->apply(forward ? 0 : 1);
  for (const auto& member : playing_) {
    member->onEndInGroup_ = [this, finish, alive = Ref<TweenGroup>(this)] {
      if (alive && --unfinishedCount_ == 0) finish();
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
    member->onEndInGroup_ = {};
  }
}
