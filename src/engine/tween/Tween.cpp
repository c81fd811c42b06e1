#include "engine/tween/Tween.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/base/Log.h"
#include "engine/scene/Node.h"
#include "engine/tween/RealTime.h"
#include "engine/tween/TweenNode.h"

namespace {
constexpr std::string_view kEaseNames[] = {"Linear",  "SineIn", "SineOut", "QuadIn",  "QuadOut", "CubicOut",
                                           "CircOut", "ExpoIn", "BackIn",  "BackOut", "Flash"};

constexpr double kRounding = 1e-5;    // seconds; rounding errors of added steps are smaller
constexpr double kStillRunning = -1;  // result of TweenNode::advance

struct TweenPlayer {
  // In order of start. Null where a tween was started again or has become a member of a sequence.
  std::vector<std::shared_ptr<TweenNode>> running;
  uint64_t startCount = 0;
  Alive self;
  Handle hook;
};
TweenPlayer& player() {
  static TweenPlayer& instance = *new TweenPlayer;
  return instance;
}

/// Adds a tween to the running tweens. It advances for the first time in the next step.
void startTween(const std::shared_ptr<TweenNode>& node) {
  TweenPlayer& p = player();
  if (!p.hook.running()) p.hook = loop().on(Loop::Phase::Tweens, p.self, [] { stepTweens(); });
  node->startOrder = ++p.startCount;
  node->startStep = clockNow().step;
  node->running = true;
  if (const auto at = std::find(p.running.begin(), p.running.end(), node); at != p.running.end()) at->reset();
  p.running.push_back(node);
}

TweenValue blend(const TweenValue& from, const TweenValue& to, float t) {
  return std::visit(
      [&](const auto& a) -> TweenValue {
        using T = std::decay_t<decltype(a)>;
        const T& b = std::get<T>(to);
        if constexpr (std::is_integral_v<T>)
          return T(std::llround(double(a) + (double(b) - double(a)) * double(t)));
        else
          return T(a + (b - a) * t);
      },
      from);
}

/// Converts a value to the type of `like`, so that a float can be given for an integer, or as the same value
/// for all axes.
TweenValue convert(const TweenValue& value, const TweenValue& like) {
  if (value.index() == like.index()) return value;
  const auto number = [&]() -> double {
    return std::visit(
        [](const auto& v) -> double {
          if constexpr (std::is_arithmetic_v<std::decay_t<decltype(v)>>)
            return double(v);
          else
            return double(v.x);
        },
        value);
  }();
  return std::visit(
      [&](const auto& l) -> TweenValue {
        using T = std::decay_t<decltype(l)>;
        if constexpr (std::is_arithmetic_v<T>)
          return T(number);
        else
          return T(float(number));
      },
      like);
}

/// Returns `value` with the property's current value on all axes that aren't in `axes`.
TweenValue keepOtherAxes(const Property& property, TweenValue value, uint32_t axes) {
  if (axes == property.axes || std::holds_alternative<float>(value)) return value;
  const TweenValue now = property.get();
  std::visit(
      [&](auto& v) {
        using T = std::decay_t<decltype(v)>;
        if constexpr (!std::is_arithmetic_v<T>)
          for (int i = 0; i < T::length(); ++i)
            if (!(axes & (1u << i))) v[i] = std::get<T>(now)[i];
      },
      value);
  return value;
}
}  // namespace

std::span<const std::string_view> EnumNames(Ease) { return kEaseNames; }

float applyEase(Ease ease, float t) {
  using std::numbers::pi_v;
  constexpr float kBack = 1.70158f;  // overshoots by 10 %
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::SineIn:
      return 1 - std::cos(t * pi_v<float> / 2);
    case Ease::SineOut:
      return std::sin(t * pi_v<float> / 2);
    case Ease::QuadIn:
      return t * t;
    case Ease::QuadOut:
      return t * (2 - t);
    case Ease::CubicOut:
      return 1 - (1 - t) * (1 - t) * (1 - t);
    case Ease::CircOut:
      return std::sqrt(1 - (1 - t) * (1 - t));
    case Ease::ExpoIn:
      return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
    case Ease::BackIn:
      return t * t * ((kBack + 1) * t - kBack);
    case Ease::BackOut:
      return 1 + (t - 1) * (t - 1) * ((kBack + 1) * (t - 1) + kBack);
    case Ease::Flash: {  // to the end value and back to the start value, twice
      const float phase = t * 4;
      const int flash = std::min(int(phase), 3);
      const float progress = phase - float(flash);
      return t >= 1 ? 0 : flash % 2 ? 1 - progress : progress;
    }
  }
  return t;
}

// ---- running

bool TweenNode::alive() const {
  if (!running || !*owner) return false;
  if (!isMember) return true;
  const auto parent = sequence.lock();
  return parent && parent->alive();
}

void TweenNode::resolveConflictWith(TweenNode& other) {
  if (this == &other || !running || !*owner) return;
  for (auto& group : groups)
    for (auto& member : group) member->resolveConflictWith(other);
  if (!property.key || property.key != other.property.key || !(property.target == other.property.target))
    return;
  const uint32_t sharedAxes = property.axes & other.property.axes;
  // Members of the same sequence have the same `startOrder`. They don't take axes from each other.
  if (!sharedAxes || startOrder == other.startOrder) return;
  if (startOrder > other.startOrder) {  // `other` was started first, but begins later because of a delay
    if (hasBegun) other.lostAxes |= sharedAxes;
    return;
  }
  // A member of a sequence loses the axes for the whole run, even when it hasn't begun yet. A single tween
  // loses nothing during its delay.
  if (!isMember && !hasBegun) return;
  lostAxes |= sharedAxes;
  if (!isMember && !(property.axes & ~lostAxes)) kill();  // `completed` isn't called
}

void TweenNode::begin() {
  hasBegun = true;
  if (!property.set || !property.target) return;
  if (!hasStart) {
    start = property.get();
    hasStart = true;
  }
  to = convert(to, start);
  if (!property.key) return;
  for (size_t i = 0; i < player().running.size(); ++i)
    if (const auto& other = player().running[i]) other->resolveConflictWith(*this);
  // Tweens that were started later may have taken over all axes.
  if (!isMember && !(property.axes & ~lostAxes)) kill();
}

void TweenNode::apply(double progress) {
  const uint32_t axes = property.axes & ~lostAxes;
  if (!property.set || !property.target || !axes) return;
  const float t = float(progress);
  const float eased = curve.points.empty() ? applyEase(ease, t) : curve.at(t);
  // The end value is set exactly, without the rounding errors of `blend`.
  const bool atEnd = progress >= 1 && curve.points.empty() && ease != Ease::Flash;
  // When the setter has thrown, the tween continues without calling it. The setter would throw in every step.
  const auto setValue = [&] {
    property.set(keepOtherAxes(property, atEnd ? to : blend(start, to, eased), axes));
  };
  if (!tryCall("tween", setValue)) lostAxes = property.axes;
}

void TweenNode::complete() {
  running = false;
  if (!completed || !*owner) return;
  const auto call = completed;  // the call may replace `completed`
  tryCall("tween", call);
}

double TweenNode::advanceValue(double dt) {
  time += dt;
  if (time + kRounding < delay) return kStillRunning;
  const uint32_t thisRun = runId;
  if (!hasBegun) begin();
  double loopTime = std::max(0.0, time - delay);  // seconds since this loop started
  while (runId == thisRun) {
    if (loopTime + kRounding < seconds) {
      apply(loopTime / seconds);
      return running ? kStillRunning : 0;
    }
    apply(1);
    if (runId != thisRun) break;
    loopTime = std::max(0.0, loopTime - seconds);
    time = delay + loopTime;
    if (!isEndless() && ++loop >= loops) {
      complete();
      return loopTime;
    }
    if (seconds <= 0 && isEndless()) return kStillRunning;  // a loop without a duration runs once per step
  }
  return running ? kStillRunning : 0;
}

double TweenNode::advanceSequence(double dt) {
  double timeLeft = dt;
  if (time < delay) {
    time += dt;
    if (time + kRounding < delay) return kStillRunning;
    timeLeft = std::max(0.0, time - delay);
    time = delay;
  }
  hasBegun = true;
  const uint32_t thisRun = runId;
  const double timeAtStart = timeLeft;
  while (true) {
    for (; group < groups.size(); ++group) {
      double timeAfterGroup = timeLeft;
      bool isGroupComplete = true;
      for (size_t i = 0; i < groups[group].size(); ++i) {
        const auto member = groups[group][i];
        if (!member->running) continue;
        const double unusedTime = member->advance(timeLeft);
        if (runId != thisRun) return running ? kStillRunning : 0;
        if (member->running)
          isGroupComplete = false;
        else
          timeAfterGroup = std::min(timeAfterGroup, std::max(0.0, unusedTime));
      }
      if (!isGroupComplete) return kStillRunning;
      timeLeft = timeAfterGroup;
    }
    if (!isEndless() && ++loop >= loops) {
      complete();
      return timeLeft;
    }
    for (auto it = groups.rbegin(); it != groups.rend(); ++it)
      for (auto member = it->rbegin(); member != it->rend(); ++member) (*member)->rewind(startOrder);
    group = 0;
    if (isEndless() && timeLeft >= timeAtStart)
      return kStillRunning;  // a loop without a duration runs once per step
  }
}

double TweenNode::advance(double dt) {
  if (!*owner) {  // a member without its owner becomes a delay, so that the sequence keeps its timing
    completed = {};
    property = {};
  }
  return isSequence ? advanceSequence(dt) : advanceValue(dt);
}

void TweenNode::applyStart() {
  for (auto it = groups.rbegin(); it != groups.rend(); ++it)
    for (auto member = it->rbegin(); member != it->rend(); ++member) (*member)->applyStart();
  if (hasStart && property.key && property.target && *owner) tryCall("tween", [&] { property.set(start); });
}

void TweenNode::rewind(uint64_t order) {
  for (auto it = groups.rbegin(); it != groups.rend(); ++it)
    for (auto member = it->rbegin(); member != it->rend(); ++member) (*member)->rewind(order);
  // In the next loop of its sequence, a member doesn't get back the axes that it has lost. In a new run, it
  // gets all axes back.
  const bool isNextLoop = startOrder == order;
  startOrder = order;
  if (!isNextLoop) lostAxes = 0;
  ++runId;
  time = 0;
  loop = 0;
  group = 0;
  hasBegun = false;
  running = true;
  const uint32_t axes = property.axes & ~lostAxes;
  if (hasStart && property.set && property.target && axes && *owner)
    tryCall("tween", [&] { property.set(keepOtherAxes(property, start, axes)); });
}

void TweenNode::kill() {
  running = false;
  ++runId;
}

void stepTweens() {
  TweenPlayer& p = player();
  const auto& clock = clockNow();
  const size_t count = p.running.size();
  for (size_t i = 0; i < count && i < p.running.size(); ++i) {
    const auto node = p.running[i];
    if (!node || !node->running || !*node->owner || node->startStep == clock.step) continue;
    const float dt = node->realTime ? clock.realDt : clock.dt;
    if (dt > 0) tryCall("tween", [&] { node->advance(dt); });
  }
  std::erase_if(p.running, [](auto& node) { return !node || !node->running || !*node->owner; });
}

void clearTweens() { player().running.clear(); }

// ---- handles

namespace {
std::shared_ptr<TweenNode> makeNode(const Alive& owner) {
  auto node = std::make_shared<TweenNode>();
  node->owner = owner.aliveFlag();
  node->realTime = RealTime::AppliesTo(owner);
  return node;
}

/// Moves a tween from the list of running tweens into a sequence, which advances it from now on.
void moveIntoSequence(const std::shared_ptr<TweenNode>& sequence, const std::shared_ptr<TweenNode>& node) {
  auto& running = player().running;
  if (const auto at = std::find(running.begin(), running.end(), node); at != running.end()) at->reset();
  node->isMember = true;
  node->sequence = sequence;
}

template <class F>
void forEachTween(const std::shared_ptr<TweenNode>& node, F&& call) {
  if (!node) return;
  for (auto& group : node->groups)
    for (auto& member : group) forEachTween(member, call);
  call(*node);
}
}  // namespace

bool RealTime::AppliesTo(const Alive& owner) {
  const auto* component = dynamic_cast<const Component*>(&owner);
  const Node* node = component ? &component->node() : dynamic_cast<const Node*>(&owner);
  return node && node->above<RealTime>();
}

Tween tween(const Alive& owner, Property property, TweenValue to, float seconds) {
  auto node = makeNode(owner);
  node->property = std::move(property);
  node->to = to;
  node->seconds = seconds;
  startTween(node);
  return Tween(node);
}

namespace {
template <class T>
Tween tweenValue(const Alive& owner, T from, T to, float seconds, std::function<void(T)> set) {
  Property property;
  property.target = const_cast<Alive*>(&owner);
  property.get = [from] { return TweenValue(from); };
  property.set = [set = std::move(set)](const TweenValue& value) { set(std::get<T>(value)); };
  return tween(owner, std::move(property), to, seconds);
}
}  // namespace

Tween tween(const Alive& owner, float from, float to, float seconds, std::function<void(float)> set) {
  return tweenValue(owner, from, to, seconds, std::move(set));
}
Tween tweenCount(const Alive& owner, int64_t from, int64_t to, float seconds,
                 std::function<void(int64_t)> set) {
  return tweenValue(owner, from, to, seconds, std::move(set));
}

Sequence sequence(const Alive& owner) {
  auto node = makeNode(owner);
  node->isSequence = true;
  startTween(node);
  return Tween(node);
}

Tween after(const Alive& owner, float seconds, std::function<void()> call, bool realTime) {
  auto node = makeNode(owner);
  node->seconds = seconds;
  node->realTime |= realTime;
  node->completed = std::move(call);
  startTween(node);
  return Tween(node);
}

// An empty handle stands for a tween that wasn't needed: calls on it do nothing.
Tween& Tween::from(TweenValue start) {
  if (!node_ || !node_->property.target) return *this;
  Property& property = node_->property;
  node_->start = convert(start, property.get());
  node_->hasStart = true;
  node_->applyStart();  // the next frame must show the start value
  return *this;
}
Tween& Tween::ease(Ease ease) {
  if (node_) node_->ease = ease;
  return *this;
}
Tween& Tween::curve(Curve curve) {
  if (node_) node_->curve = std::move(curve);
  return *this;
}
Tween& Tween::delay(float seconds) {
  if (node_) node_->delay = seconds;
  return *this;
}
Tween& Tween::loops(int times) {
  if (node_) node_->loops = times;
  return *this;
}
Tween& Tween::realTime(bool on) {
  if (node_) node_->realTime = on;
  return *this;
}
Tween& Tween::then(std::function<void()> call) {
  if (node_) node_->completed = std::move(call);
  return *this;
}

void Tween::restart() {
  if (!node_ || node_->isMember || !*node_->owner) return;
  startTween(node_);  // gives the tween a new `startOrder`
  // `rewind` compares the number that it gets with `startOrder`. If they were equal, it would take this new
  // run for the next loop of the old run.
  const uint64_t newOrder = std::exchange(node_->startOrder, 0);
  node_->rewind(newOrder);
}
void Tween::kill() {
  if (node_) node_->kill();
}
bool Tween::playing() const { return node_ && node_->alive(); }

Tween& Tween::append(Tween next) {
  if (!node_) return *this;
  node_->groups.emplace_back();
  return join(std::move(next));
}
Tween& Tween::join(Tween beside) {
  if (!node_ || !beside) return *this;
  if (node_->groups.empty()) node_->groups.emplace_back();
  moveIntoSequence(node_, beside.node());
  forEachTween(beside.node(), [&](TweenNode& tween) { tween.startOrder = node_->startOrder; });
  node_->groups.back().push_back(beside.node());
  node_->applyStart();  // when members change the same property, the first member's start value is set last
  return *this;
}
Tween& Tween::wait(float seconds) {
  if (!node_) return *this;
  auto node = std::make_shared<TweenNode>();
  node->owner = node_->owner;
  node->seconds = seconds;
  node->running = true;
  return append(Tween(node));
}
Tween& Tween::call(std::function<void()> callback) {
  if (!node_) return *this;
  wait(0);
  node_->groups.back().back()->completed = std::move(callback);
  return *this;
}

// ---- properties of nodes

namespace {
const char positionKey = 0, scaleKey = 0, eulerKey = 0;  // only their addresses matter
constexpr uint32_t kAllAxes = 0b111;
}  // namespace

Property localPosition(Node& node) {
  return {&node, &positionKey, kAllAxes, [n = &node] { return TweenValue(n->position()); },
          [n = &node](const TweenValue& v) { n->setPosition(std::get<Vec3>(v)); }};
}
namespace {
Property localAxis(Node& node, int axis) {
  return {&node, &positionKey, 1u << axis, [n = &node, axis] { return TweenValue(n->position()[axis]); },
          [n = &node, axis](const TweenValue& v) {
            Vec3 position = n->position();
            position[axis] = std::get<float>(v);
            n->setPosition(position);
          }};
}
}  // namespace

Property localX(Node& node) { return localAxis(node, 0); }
Property localY(Node& node) { return localAxis(node, 1); }
Property scale(Node& node) {
  return {&node, &scaleKey, kAllAxes, [n = &node] { return TweenValue(n->scale()); },
          [n = &node](const TweenValue& v) { n->setScale(std::get<Vec3>(v)); }};
}
Property uniformScale(Node& node) {
  return {&node, &scaleKey, kAllAxes, [n = &node] { return TweenValue(n->scale().x); },
          [n = &node](const TweenValue& v) { n->setScale(std::get<float>(v)); }};
}
Property euler(Node& node) {
  return {&node, &eulerKey, kAllAxes, [n = &node] { return TweenValue(n->euler()); },
          [n = &node](const TweenValue& v) { n->setEuler(std::get<Vec3>(v)); }};
}
