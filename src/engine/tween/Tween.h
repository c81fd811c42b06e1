#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <variant>

#include "engine/base/Loop.h"
#include "engine/base/Math.h"
#include "engine/scene/Fields.h"

enum class Ease {
  Linear,
  SineIn,
  SineOut,
  QuadIn,
  QuadOut,
  CubicOut,
  CircOut,
  ExpoIn,
  BackIn,
  BackOut,
  Flash
};
float applyEase(Ease ease, float t);
std::span<const std::string_view> EnumNames(Ease);

using TweenValue = std::variant<float, Vec3, Vec4, int, int64_t>;

/// One property of one object: what a tween moves. Two tweens meet when object and key are the same; each
/// axis is a key of its own. Modules name their own: localPosition(node), alpha(widget).
struct Property {
  Ref<Alive> target;
  const void* key = nullptr;  ///< null: meets no other tween (getter and setter tweens)
  uint32_t parts = 1;         ///< bit for each axis touched
  std::function<TweenValue()> get;
  std::function<void(const TweenValue&)> set;
};

class TweenNode;  // the running thing behind the handles below

/// A handle; copies mean the same tween. Everything is built first and starts in the step after it was made.
class Tween {
 public:
  Tween() = default;
  explicit Tween(std::shared_ptr<TweenNode> node) : node_(std::move(node)) {}

  Tween& from(TweenValue start);
  Tween& ease(Ease ease);
  Tween& curve(Curve curve);
  Tween& delay(float seconds);
  Tween& loops(int times);  ///< -1: endless; each loop begins again at the start value
  Tween& realTime(bool on = true);
  Tween& then(std::function<void()> completed);  ///< once, after the last loop

  /// Starts again from the values recorded on the first run; they are applied inside this call.
  void restart();
  void kill();  ///< without completion
  bool playing() const;
  explicit operator bool() const { return node_ != nullptr; }

  // ---- sequences only
  Tween& append(Tween next);
  Tween& join(Tween beside);  ///< together with the last appended one
  Tween& wait(float seconds);
  Tween& call(std::function<void()> callback);

  const std::shared_ptr<TweenNode>& node() const { return node_; }

 private:
  std::shared_ptr<TweenNode> node_;
};
using Sequence = Tween;

/// Moves a property to `to`; quadratic-out unless told. Ends with its owner.
Tween tween(const Alive& owner, Property property, TweenValue to, float seconds);
/// A value of one's own, with a call each step.
Tween tween(const Alive& owner, float from, float to, float seconds, std::function<void(float)> set);
/// The same for whole numbers of any size: coins that count up.
Tween tweenCount(const Alive& owner, int64_t from, int64_t to, float seconds,
                 std::function<void(int64_t)> set);
/// Members follow each other. Lasts as long as its members; a joined group as long as its longest.
Sequence sequence(const Alive& owner);
/// A delayed call.
Tween after(const Alive& owner, float seconds, std::function<void()> call, bool realTime = false);

class Node;
Property localPosition(Node& node);
Property localX(Node& node);
Property localY(Node& node);
Property scale(Node& node);         ///< Vec3
Property uniformScale(Node& node);  ///< float
Property euler(Node& node);

/// The hook that the loop's Tweens phase runs.
void stepTweens();
void clearTweens();
