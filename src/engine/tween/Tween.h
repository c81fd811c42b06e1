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
  Flash  ///< to the end value and back to the start value, twice
};
/// Returns the progress of the value at the time `t`. Both are relative: 0 at the start, 1 at the end.
float applyEase(Ease ease, float t);
std::span<const std::string_view> EnumNames(Ease);

using TweenValue = std::variant<float, Vec3, Vec4, int, int64_t>;

/// A property of an object that a tween can change, such as localPosition(node) or alpha(widget). When two
/// running tweens change the same axis of the same property, the newer tween takes over the axis.
struct Property {
  Ref<Alive> target;
  const void* key = nullptr;  ///< identifies the property; null: no other tween can take it over
  uint32_t axes = 1;          ///< bit n: the tween changes axis n
  std::function<TweenValue()> get;
  std::function<void(const TweenValue&)> set;
};

class TweenNode;  // the tween behind a handle

/// A handle for a tween; copies control the same tween. A tween starts in the next step, so the caller can
/// set it up first.
class Tween {
 public:
  Tween() = default;
  explicit Tween(std::shared_ptr<TweenNode> node) : node_(std::move(node)) {}

  Tween& from(TweenValue start);  ///< sets the start value before it returns, if the property has a `key`
  Tween& ease(Ease ease);
  Tween& curve(Curve curve);
  Tween& delay(float seconds);
  static constexpr int kEndless = -1;            ///< for `loops`
  Tween& loops(int times);                       ///< each loop starts again from the start value
  Tween& realTime(bool on = true);               ///< also runs while the game is paused
  Tween& then(std::function<void()> completed);  ///< called once, after the last loop

  /// Starts again from the start values of the first run, and sets them before it returns.
  void restart();
  void kill();  ///< ends the tween without calling `completed`
  bool playing() const;
  explicit operator bool() const { return node_ != nullptr; }

  // ---- sequences only
  Tween& append(Tween next);  ///< runs after all tweens that are in the sequence already
  Tween& join(Tween beside);  ///< runs together with the last appended tween
  Tween& wait(float seconds);
  Tween& call(std::function<void()> callback);

  const std::shared_ptr<TweenNode>& node() const { return node_; }

 private:
  std::shared_ptr<TweenNode> node_;
};
using Sequence = Tween;

/// Changes a property from its current value to `to`, by default with Ease::QuadOut. The tween ends when its
/// owner is destroyed.
Tween tween(const Alive& owner, Property property, TweenValue to, float seconds);
/// Calls `set` in each step with a value that goes from `from` to `to`.
Tween tween(const Alive& owner, float from, float to, float seconds, std::function<void(float)> set);
/// Does the same with whole numbers, for example for coins that count up.
Tween tweenCount(const Alive& owner, int64_t from, int64_t to, float seconds,
                 std::function<void(int64_t)> set);
/// Creates an empty sequence. Tweens from `append` run one after the other. Tweens from `join` run together
/// with the tween before them, and the next `append` waits for the longest of them.
Sequence sequence(const Alive& owner);
/// Calls a function after a delay.
Tween after(const Alive& owner, float seconds, std::function<void()> call, bool realTime = false);

class Node;
Property localPosition(Node& node);
Property localX(Node& node);
Property localY(Node& node);
Property scale(Node& node);         ///< Vec3
Property uniformScale(Node& node);  ///< float
Property euler(Node& node);

/// Advances all tweens. The loop calls this in its Tweens phase.
void stepTweens();
void clearTweens();
