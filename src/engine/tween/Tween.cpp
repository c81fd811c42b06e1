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

constexpr double kRounding = 1e-5;  // seconds; rounding errors of added steps are smaller
constexpr double kRuns = -1;

struct Player {
  // In order of start. Null where a tween was started again or has become a member of a sequence
  std::vector<std::shared_ptr<TweenNode>> running;
  uint64_t startCount = 0;
  Alive self;
  Handle hook;
};
Player& player() {
  static Player& instance = *new Player;
  return instance;
}

/// Starts a tween. It advances for the first time in the next step.
void launch(const std::shared_ptr<TweenNode>& node) {
  Player& p = player();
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

/// Returns `value` on the axes in `mine`, and the current value on the other axes.
TweenValue onlyParts(const Property& property, TweenValue value, uint32_t mine) {
  if (mine == property.parts || std::holds_alternative<float>(value)) return value;
  const TweenValue now = property.get();
  std::visit(
      [&](auto& v) {
        using T = std::decay_t<decltype(v)>;
        if constexpr (!std::is_arithmetic_v<T>)
          for (int i = 0; i < T::length(); ++i)
            if (!(mine & (1u << i))) v[i] = std::get<T>(now)[i];
      },
      value);
  return value;
}
}  // namespace

std::span<const std::string_view> EnumNames(Ease) { return kEaseNames; }

float applyEase(Ease ease, float t) {
  using std::numbers::pi_v;
  constexpr float kBack = 1.70158f;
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
      const float part = phase - float(flash);
      return t >= 1 ? 0 : flash % 2 ? 1 - part : part;
    }
  }
  return t;
}

// ---- running

bool TweenNode::alive() const {
  if (!running || !*owner) return false;
  if (!member) return true;
  const auto above = whole.lock();
  return above && above->alive();
}

void TweenNode::yieldTo(TweenNode& newer) {
  if (this == &newer || !running || !*owner) return;
  for (auto& group : groups)
    for (auto& m : group) m->yieldTo(newer);
  if (!property.key || property.key != newer.property.key || !(property.target == newer.property.target))
    return;
  const uint32_t shared = property.parts & newer.property.parts;
  if (!shared || startOrder == newer.startOrder) return;
  if (startOrder > newer.startOrder) {  // this tween was started after `newer`
    if (began) newer.lostParts |= shared;
    return;
  }
  // A member of a sequence loses the axes for the whole run, even when it hasn't begun yet. A single tween
  // loses nothing during its delay.
  if (!member && !began) return;
  lostParts |= shared;
  if (!member && !(property.parts & ~lostParts)) kill();  // `completed` isn't called
}

void TweenNode::begin() {
  began = true;
  if (!property.set || !property.target) return;
  if (!startKnown) {
    start = property.get();
    startKnown = true;
  }
  to = convert(to, start);
  if (!property.key) return;
  for (size_t i = 0; i < player().running.size(); ++i)
    if (const auto& other = player().running[i]) other->yieldTo(*this);
  if (!member && !(property.parts & ~lostParts)) kill();
}

void TweenNode::apply(double part) {
  const uint32_t mine = property.parts & ~lostParts;
  if (!property.set || !property.target || !mine) return;
  const float t = float(part);
  const float eased = curve.points.empty() ? applyEase(ease, t) : curve.at(t);
  const bool atEnd = part >= 1 && curve.points.empty() && ease != Ease::Flash;
  // When the setter has thrown, the tween continues without it. Otherwise it would throw in every step.
  if (!tryCall("tween",
               [&] { property.set(onlyParts(property, atEnd ? to : blend(start, to, eased), mine)); }))
    lostParts = property.parts;
}

void TweenNode::complete() {
  running = false;
  if (!completed) return;
  const auto call = completed;  // the call may replace `completed`
  tryCall("tween", call);
}

double TweenNode::advanceValue(double dt) {
  time += dt;
  if (time + kRounding < delay) return kRuns;
  const uint32_t mine = run;
  if (!began) begin();
  double at = std::max(0.0, time - delay);
  while (run == mine) {
    if (at + kRounding < seconds) {
      apply(at / seconds);
      return running ? kRuns : 0;
    }
    apply(1);
    if (run != mine) break;
    at = std::max(0.0, at - seconds);
    time = delay + at;
    if (!endless() && ++loop >= loops) {
      complete();
      return at;
    }
    if (seconds <= 0 && endless()) return kRuns;  // without a duration, it loops once per step
  }
  return running ? kRuns : 0;
}

double TweenNode::advanceSequence(double dt) {
  double left = dt;
  if (time < delay) {
    time += dt;
    if (time + kRounding < delay) return kRuns;
    left = std::max(0.0, time - delay);
    time = delay;
  }
  began = true;
  const uint32_t mine = run;
  const double atFirst = left;
  while (true) {
    for (; group < groups.size(); ++group) {
      double rest = left;
      bool over = true;
      for (size_t i = 0; i < groups[group].size(); ++i) {
        const auto m = groups[group][i];
        if (!m->running) continue;
        const double unused = m->advance(left);
        if (run != mine) return running ? kRuns : 0;
        if (m->running)
          over = false;
        else
          rest = std::min(rest, std::max(0.0, unused));
      }
      if (!over) return kRuns;
      left = rest;
    }
    if (!endless() && ++loop >= loops) {
      complete();
      return left;
    }
    for (auto it = groups.rbegin(); it != groups.rend(); ++it)
      for (auto m = it->rbegin(); m != it->rend(); ++m) (*m)->rewind(startOrder);
    group = 0;
    if (endless() && left >= atFirst) return kRuns;  // without a duration, it loops once per step
  }
}

double TweenNode::advance(double dt) {
  if (!*owner) {  // a member without its owner becomes a delay, so that the sequence keeps its timing
    completed = {};
    property = {};
  }
  return isSequence ? advanceSequence(dt) : advanceValue(dt);
}

void TweenNode::showStart() {
  for (auto it = groups.rbegin(); it != groups.rend(); ++it)
    for (auto m = it->rbegin(); m != it->rend(); ++m) (*m)->showStart();
  if (startKnown && property.key && property.target && *owner) tryCall("tween", [&] { property.set(start); });
}

void TweenNode::rewind(uint64_t birth) {
  for (auto it = groups.rbegin(); it != groups.rend(); ++it)
    for (auto m = it->rbegin(); m != it->rend(); ++m) (*m)->rewind(birth);
  const bool again = startOrder == birth;  // the sequence's next loop: axes that were lost stay lost
  startOrder = birth;
  if (!again) lostParts = 0;
  ++run;
  time = 0;
  loop = 0;
  group = 0;
  began = false;
  running = true;
  const uint32_t mine = property.parts & ~lostParts;
  if (startKnown && property.set && property.target && mine && *owner)
    tryCall("tween", [&] { property.set(onlyParts(property, start, mine)); });
}

void TweenNode::kill() {
  running = false;
  ++run;
}

void stepTweens() {
  Player& p = player();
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
std::shared_ptr<TweenNode> make(const Alive& owner) {
  auto node = std::make_shared<TweenNode>();
  node->owner = owner.life();
  node->realTime = RealTime::Rules(owner);
  return node;
}

/// Moves a tween from the list of running tweens into a sequence, which advances it from now on.
void becomeMember(const std::shared_ptr<TweenNode>& whole, const std::shared_ptr<TweenNode>& node) {
  auto& running = player().running;
  if (const auto at = std::find(running.begin(), running.end(), node); at != running.end()) at->reset();
  node->member = true;
  node->whole = whole;
}

template <class F>
void eachPart(const std::shared_ptr<TweenNode>& node, F&& call) {
  if (!node) return;
  for (auto& group : node->groups)
    for (auto& m : group) eachPart(m, call);
  call(*node);
}
}  // namespace

bool RealTime::Rules(const Alive& owner) {
  const auto* component = dynamic_cast<const Component*>(&owner);
  const Node* node = component ? &component->node() : dynamic_cast<const Node*>(&owner);
  while (node && !node->get<RealTime>()) node = node->parent();
  return node;
}

Tween tween(const Alive& owner, Property property, TweenValue to, float seconds) {
  auto node = make(owner);
  node->property = std::move(property);
  node->to = to;
  node->seconds = seconds;
  launch(node);
  return Tween(node);
}

namespace {
template <class T>
Tween tweenOwn(const Alive& owner, T from, T to, float seconds, std::function<void(T)> set) {
  Property property;
  property.target = const_cast<Alive*>(&owner);
  property.get = [from] { return TweenValue(from); };
  property.set = [set = std::move(set)](const TweenValue& value) { set(std::get<T>(value)); };
  return tween(owner, std::move(property), to, seconds);
}
}  // namespace

Tween tween(const Alive& owner, float from, float to, float seconds, std::function<void(float)> set) {
  return tweenOwn(owner, from, to, seconds, std::move(set));
}
Tween tweenCount(const Alive& owner, int64_t from, int64_t to, float seconds,
                 std::function<void(int64_t)> set) {
  return tweenOwn(owner, from, to, seconds, std::move(set));
}

Sequence sequence(const Alive& owner) {
  auto node = make(owner);
  node->isSequence = true;
  launch(node);
  return Tween(node);
}

Tween after(const Alive& owner, float seconds, std::function<void()> call, bool realTime) {
  auto node = make(owner);
  node->seconds = seconds;
  node->realTime |= realTime;
  node->completed = std::move(call);
  launch(node);
  return Tween(node);
}

// An empty handle stands for a tween that wasn't needed: calls on it do nothing.
Tween& Tween::from(TweenValue start) {
  if (!node_ || !node_->property.target) return *this;
  Property& property = node_->property;
  node_->start = convert(start, property.get());
  node_->startKnown = true;
  node_->showStart();  // the next frame must show the start value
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
  if (!node_ || node_->member || !*node_->owner) return;
  launch(node_);
  node_->rewind(std::exchange(node_->startOrder, 0));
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
  becomeMember(node_, beside.node());
  eachPart(beside.node(), [&](TweenNode& part) { part.startOrder = node_->startOrder; });
  node_->groups.back().push_back(beside.node());
  node_->showStart();  // when members change the same property, the first member's start value is set last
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
const char positionKey = 0, scaleKey = 0, eulerKey = 0;
}  // namespace

Property localPosition(Node& node) {
  return {&node, &positionKey, 7, [n = &node] { return TweenValue(n->position()); },
          [n = &node](const TweenValue& v) { n->setPosition(std::get<Vec3>(v)); }};
}
namespace {
Property localAxis(Node& node, int axis) {
  return {&node, &positionKey, 1u << axis, [n = &node, axis] { return TweenValue(n->position()[axis]); },
          [n = &node, axis](const TweenValue& v) {
            Vec3 place = n->position();
            place[axis] = std::get<float>(v);
            n->setPosition(place);
          }};
}
}  // namespace

Property localX(Node& node) { return localAxis(node, 0); }
Property localY(Node& node) { return localAxis(node, 1); }
Property scale(Node& node) {
  return {&node, &scaleKey, 7, [n = &node] { return TweenValue(n->scale()); },
          [n = &node](const TweenValue& v) { n->setScale(std::get<Vec3>(v)); }};
}
Property uniformScale(Node& node) {
  return {&node, &scaleKey, 7, [n = &node] { return TweenValue(n->scale().x); },
          [n = &node](const TweenValue& v) { n->setScale(std::get<float>(v)); }};
}
Property euler(Node& node) {
  return {&node, &eulerKey, 7, [n = &node] { return TweenValue(n->euler()); },
          [n = &node](const TweenValue& v) { n->setEuler(std::get<Vec3>(v)); }};
}
