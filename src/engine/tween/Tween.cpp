#include "engine/tween/Tween.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Log.h"
#include "engine/scene/Node.h"
#include "engine/tween/TweenNode.h"

namespace {
constexpr std::string_view kEaseNames[] = {"Linear",  "SineIn",  "SineOut", "QuadIn", "QuadOut", "CubicOut",
                                           "CircOut", "ExpoIn",  "BackIn",  "BackOut", "Flash"};

struct Player {
  std::vector<std::shared_ptr<TweenNode>> running;
  std::vector<std::shared_ptr<TweenNode>> values;  // value tweens that have begun and hold a key, for meeting others
  uint64_t births = 0;
  Alive self;
  bool attached = false;
};
Player& player() {
  static Player& instance = *new Player;
  return instance;
}

/// From the next step on: a tween made during the tween phase waits too.
void launch(const std::shared_ptr<TweenNode>& node) {
  Player& p = player();
  if (!p.attached) {
    p.attached = true;
    loop().on(Loop::Phase::Tweens, p.self, [] { stepTweens(); });
  }
  node->born = ++p.births;
  node->running = true;
  if (std::find(p.running.begin(), p.running.end(), node) == p.running.end()) p.running.push_back(node);
}

TweenValue blend(const TweenValue& from, const TweenValue& to, float t) {
  return std::visit(
      [&](const auto& a) -> TweenValue {
        using T = std::decay_t<decltype(a)>;
        const T& b = std::get<T>(to);
        if constexpr (std::is_integral_v<T>)
          return t >= 1 ? b : T(std::llround(double(a) + double(b - a) * double(t)));
        else
          return t >= 1 ? b : T(a + (b - a) * t);
      },
      from);
}

/// `to` may be written as a float for a property of another kind: number for int, one scale for all axes.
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

/// Writes only the axes that this tween still holds.
TweenValue keepParts(const TweenValue& now, const TweenValue& value, uint32_t mine) {
  if (const Vec3* v = std::get_if<Vec3>(&value)) {
    Vec3 out = std::get<Vec3>(now);
    for (int i = 0; i < 3; ++i)
      if (mine & (1u << i)) out[i] = (*v)[i];
    return out;
  }
  return value;
}
}  // namespace

std::span<const std::string_view> EnumNames(Ease) { return kEaseNames; }

float applyEase(Ease ease, float t) {
  using std::numbers::pi_v;
  constexpr float kBack = 1.70158f;
  switch (ease) {
    case Ease::Linear: return t;
    case Ease::SineIn: return 1 - std::cos(t * pi_v<float> / 2);
    case Ease::SineOut: return std::sin(t * pi_v<float> / 2);
    case Ease::QuadIn: return t * t;
    case Ease::QuadOut: return t * (2 - t);
    case Ease::CubicOut: return 1 - (1 - t) * (1 - t) * (1 - t);
    case Ease::CircOut: return std::sqrt(1 - (1 - t) * (1 - t));
    case Ease::ExpoIn: return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1));
    case Ease::BackIn: return t * t * ((kBack + 1) * t - kBack);
    case Ease::BackOut: return 1 + (t - 1) * (t - 1) * ((kBack + 1) * (t - 1) + kBack);
    case Ease::Flash: {  // four flashes: there and back twice, ending at the start value
      const float phase = t * 4;
      const int flash = std::min(int(phase), 3);
      const float part = phase - float(flash);
      return t >= 1 ? 0 : flash % 2 ? 1 - part : part;
    }
  }
  return t;
}

// ---- running

void TweenNode::begin() {
  began = true;
  lostParts = 0;
  if (kind != Kind::Value || !property.set) return;
  if (!startKnown) {
    start = startGiven ? convert(start, to) : property.get();
    to = convert(to, start);
    startKnown = true;
  }
  if (!property.key || !property.target) return;
  // The newer of two tweens on one property wins; "newer" counts from the start of the whole.
  auto& held = player().values;
  for (auto& other : held) {
    if (other.get() == this || !other->began || !other->alive() || other->property.key != property.key ||
        !(other->property.target == property.target) || !(other->property.parts & property.parts))
      continue;
    TweenNode& older = other->born <= born ? *other : *this;
    const uint32_t shared = other->property.parts & property.parts;
    older.lostParts |= shared;
    // An older single tween ends without completion; a member only loses the property for this run.
    if (!older.member && (older.lostParts & older.property.parts) == older.property.parts) {
      older.running = false;
      older.finished = true;
    }
  }
  for (auto& other : held)
    if (other.get() == this) return;
  held.push_back(shared_from_this());
}

bool TweenNode::alive() const {
  if (!running || finished || !*owner) return false;
  if (!member) return true;
  const auto above = whole.lock();
  return above && above->alive();
}

void TweenNode::setBirth(uint64_t birth) {
  born = birth;
  for (auto& group : groups)
    for (auto& m : group) m->setBirth(birth);
}

void TweenNode::apply(float t) {
  if (!property.set || !property.target) return;
  const uint32_t mine = property.parts & ~lostParts;
  if (!mine) return;
  const float eased = curve.points.empty() ? applyEase(ease, t) : curve.at(t);
  TweenValue value = t >= 1 && curve.points.empty() && ease != Ease::Flash ? to : blend(start, to, eased);
  if (std::holds_alternative<Vec3>(value) && mine != 7) value = keepParts(property.get(), value, mine);
  property.set(value);
  if (updated) updated();
}

void TweenNode::complete() {
  finished = true;
  running = false;
  if (completed) {
    const auto call = completed;  // it may restart this tween
    guarded("tween", call);
  }
}

float TweenNode::advanceValue(float dt) {
  time += dt;
  while (true) {
    if (time < delay) return -1;
    if (!began) begin();
    if (finished) return std::max(0.0f, time - delay - seconds);
    const float at = time - delay;
    if (at < seconds - 1e-6f) {
      apply(at / seconds);
      return -1;
    }
    apply(1);
    const float left = std::max(0.0f, at - seconds);
    if (finished) return left;
    ++loop;
    if (loops >= 0 && loop >= loops) {
      complete();
      return left;
    }
    if (seconds <= 0) return -1;  // an endless tween without length: once a step
    time = delay + left;
  }
}

float TweenNode::advanceSequence(float dt) {
  float left = dt;
  if (time < delay) {
    time += dt;
    if (time < delay) return -1;
    left = time - delay;
  }
  while (true) {
    while (group < groups.size()) {
      float rest = left;
      bool done = true;
      const auto members = groups[group];  // callbacks may change the sequence
      for (auto& m : members) {
        if (m->finished) continue;
        const float over = m->advance(left);
        if (!running) return 0;  // killed or paused by a callback
        if (over < 0 && !m->finished)
          done = false;
        else
          rest = std::min(rest, std::max(0.0f, over));
      }
      if (!done) return -1;
      left = rest;
      ++group;
    }
    ++loop;
    if (loops >= 0 && loop >= loops) {
      complete();
      return left;
    }
    if (length() <= 0) return -1;
    for (auto it = groups.rbegin(); it != groups.rend(); ++it)
      for (auto m = it->rbegin(); m != it->rend(); ++m) (*m)->rewind(born);
    group = 0;
  }
}

float TweenNode::length() const {
  if (kind != Kind::Sequence) return delay + seconds;
  float sum = delay;
  for (auto& group : groups) {
    float longest = 0;
    for (auto& m : group) longest = std::max(longest, m->length() * float(std::max(1, m->loops)));
    sum += longest;
  }
  return sum;
}

float TweenNode::advance(float dt) {
  switch (kind) {
    case Kind::Value:
      if (property.set && property.key && !property.target) {  // its target has gone: time passes all the same
        time += dt;
        if (time < delay + seconds) return -1;
        const float left = time - delay - seconds;
        complete();
        return left;
      }
      return advanceValue(dt);
    case Kind::Wait:
    case Kind::Call: {
      time += dt;
      if (time < delay + seconds - 1e-6f) return -1;
      const float left = std::max(0.0f, time - delay - seconds);
      complete();
      return left;
    }
    case Kind::Sequence: return advanceSequence(dt);
  }
  return -1;
}

void TweenNode::rewind(uint64_t birth) {
  for (auto it = groups.rbegin(); it != groups.rend(); ++it)
    for (auto m = it->rbegin(); m != it->rend(); ++m) (*m)->rewind(birth);
  born = birth;
  lostParts = 0;
  if (kind == Kind::Value && startKnown && property.set && property.target) {
    TweenValue value = start;
    if (std::holds_alternative<Vec3>(value) && property.parts != 7) value = keepParts(property.get(), value, property.parts);
    property.set(value);
  }
  time = 0;
  loop = 0;
  group = 0;
  began = finished = false;
  running = true;
}

void stepTweens() {
  Player& p = player();
  const auto& clock = clockNow();
  const size_t count = p.running.size();
  const uint64_t lastBirth = p.births;
  for (size_t i = 0; i < count && i < p.running.size(); ++i) {
    const auto node = p.running[i];
    if (!*node->owner) node->running = false;
    if (!node->running || node->paused || node->born > lastBirth) continue;
    guarded("tween", [&] { node->advance(node->realTime ? clock.realDt : clock.dt); });
  }
  std::erase_if(p.running, [](auto& node) { return !node->running || !*node->owner; });
  std::erase_if(p.values, [](auto& node) { return !node->alive(); });
}

void clearTweens() {
  Player& p = player();
  p.running.clear();
  p.values.clear();
  p.attached = false;
}

// ---- handles

namespace {
std::shared_ptr<TweenNode> make(const Alive& owner, TweenNode::Kind kind) {
  auto node = std::make_shared<TweenNode>();
  node->kind = kind;
  node->owner = owner.life();
  return node;
}
/// Out of the list: a sequence drives it from now on.
void becomeMember(const std::shared_ptr<TweenNode>& whole, const std::shared_ptr<TweenNode>& node) {
  node->member = true;
  node->whole = whole;
  node->setBirth(whole->born);
  auto& running = player().running;
  running.erase(std::remove(running.begin(), running.end(), node), running.end());
}
}  // namespace

Tween tween(const Alive& owner, Property property, TweenValue to, float seconds) {
  auto node = make(owner, TweenNode::Kind::Value);
  node->property = std::move(property);
  node->to = to;
  node->seconds = seconds;
  launch(node);
  return Tween(node);
}

Tween tween(const Alive& owner, float from, float to, float seconds, std::function<void(float)> set) {
  Property property;
  property.target = const_cast<Alive*>(&owner);
  property.get = [from] { return TweenValue(from); };
  property.set = [set = std::move(set)](const TweenValue& value) { set(std::get<float>(value)); };
  return tween(owner, std::move(property), to, seconds).from(from);
}

Sequence sequence(const Alive& owner) {
  auto node = make(owner, TweenNode::Kind::Sequence);
  launch(node);
  return Tween(node);
}

Tween after(const Alive& owner, float seconds, std::function<void()> call, bool realTime) {
  auto node = make(owner, TweenNode::Kind::Wait);
  node->seconds = seconds;
  node->realTime = realTime;
  node->completed = std::move(call);
  launch(node);
  return Tween(node);
}

void killTweens(const Alive& owner) {
  for (auto& node : player().running)
    if (node->owner == owner.life()) node->running = false;
}
void killTweensOn(const Alive& target) {
  for (auto& node : player().running)
    if (node->property.target && node->property.target.get() == &target) node->running = false;
}

Tween& Tween::from(TweenValue start) { return node_->start = start, node_->startGiven = true, *this; }
Tween& Tween::ease(Ease ease) { return node_->ease = ease, *this; }
Tween& Tween::curve(Curve curve) { return node_->curve = std::move(curve), *this; }
Tween& Tween::delay(float seconds) { return node_->delay = seconds, *this; }
Tween& Tween::loops(int times) { return node_->loops = times, *this; }
Tween& Tween::realTime(bool on) { return node_->realTime = on, *this; }
Tween& Tween::then(std::function<void()> call) { return node_->completed = std::move(call), *this; }
Tween& Tween::onUpdate(std::function<void()> call) { return node_->updated = std::move(call), *this; }

void Tween::restart() {
  if (!node_ || !*node_->owner) return;
  node_->paused = false;
  launch(node_);
  node_->rewind(node_->born);
}
void Tween::pause() {
  if (node_) node_->paused = true;
}
void Tween::play() {
  if (!node_ || !node_->paused) return;
  node_->paused = false;
}
void Tween::kill() {
  if (node_) node_->running = false;
}
bool Tween::playing() const { return node_ && node_->running && !node_->paused && *node_->owner; }

Tween& Tween::append(Tween next) {
  if (!next) return *this;
  becomeMember(node_, next.node());
  node_->groups.push_back({next.node()});
  return *this;
}
Tween& Tween::join(Tween beside) {
  if (!beside) return *this;
  if (node_->groups.empty()) return append(beside);
  becomeMember(node_, beside.node());
  node_->groups.back().push_back(beside.node());
  return *this;
}
Tween& Tween::wait(float seconds) {
  auto node = std::make_shared<TweenNode>();
  node->kind = TweenNode::Kind::Wait;
  node->owner = node_->owner;
  node->seconds = seconds;
  node->member = node->running = true;
  node->whole = node_;
  node_->groups.push_back({node});
  return *this;
}
Tween& Tween::call(std::function<void()> callback) {
  wait(0);
  node_->groups.back().back()->kind = TweenNode::Kind::Call;
  node_->groups.back().back()->completed = std::move(callback);
  return *this;
}

// ---- places of nodes

namespace {
const char positionKey = 0, scaleKey = 0, eulerKey = 0;
}  // namespace

Property localPosition(Node& node) {
  return {&node, &positionKey, 7, [n = &node] { return TweenValue(n->position()); },
          [n = &node](const TweenValue& v) { n->setPosition(std::get<Vec3>(v)); }};
}
Property localX(Node& node) {
  return {&node, &positionKey, 1, [n = &node] { return TweenValue(n->position().x); },
          [n = &node](const TweenValue& v) { n->setX(std::get<float>(v)); }};
}
Property localY(Node& node) {
  return {&node, &positionKey, 2, [n = &node] { return TweenValue(n->position().y); },
          [n = &node](const TweenValue& v) { n->setY(std::get<float>(v)); }};
}
Property worldPosition(Node& node) {
  return {&node, &positionKey, 7, [n = &node] { return TweenValue(n->worldPosition()); },
          [n = &node](const TweenValue& v) { n->setWorldPosition(std::get<Vec3>(v)); }};
}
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
