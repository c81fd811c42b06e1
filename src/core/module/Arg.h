#pragma once
#include <any>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Ref.h"

/// One argument of a module's message or event. Numbers arrive as whatever number the receiver takes, texts
/// as std::string, objects of the game as references that read empty once the object is gone; anything else
/// is copied and arrives as its own type.
class Arg {
 public:
  Arg() = default;
  template <class T>
  requires(!std::same_as<std::remove_cvref_t<T>, Arg> &&
           !std::same_as<std::remove_cvref_t<T>, std::vector<Arg>>) Arg(T&& value) {
    using V = std::decay_t<T>;
    if constexpr (std::same_as<V, std::nullptr_t>)
      return;
    else if constexpr (std::same_as<V, bool>)
      value_ = value;
    else if constexpr (std::integral<V> || std::is_enum_v<V>)
      value_ = int64_t(value);
    else if constexpr (std::floating_point<V>)
      value_ = double(value);
    else if constexpr (std::is_convertible_v<V, std::string_view>)
      value_ = std::string(std::string_view(value));
    else if constexpr (std::is_pointer_v<V> && std::derived_from<std::remove_pointer_t<V>, Alive>)
      value_ = Ref<std::remove_pointer_t<V>>(value);
    else if constexpr (std::is_invocable_v<V> && !std::is_pointer_v<V>)
      value_ = std::function<void()>(std::forward<T>(value));
    else {
      static_assert(!std::is_pointer_v<V>,
                    "a message may wait for its module: pass a value or an object of the game");
      value_ = std::forward<T>(value);
    }
  }

  bool Empty() const { return !value_.has_value(); }
  /// False when it is of another kind. An empty argument is an empty reference, function or text, false or 0.
  template <class V>
  bool Read(V& into) const {
    if constexpr (std::same_as<V, Arg>) {
      into = *this;
      return true;
    } else if (Empty()) {
      into = V{};
      return true;
    } else if constexpr (std::same_as<V, bool>) {
      return Take(into);
    } else if constexpr (std::same_as<V, std::string_view>) {
      const auto* text = std::any_cast<std::string>(&value_);
      if (text) into = *text;
      return text;
    } else if constexpr (std::is_arithmetic_v<V> || std::is_enum_v<V>) {
      int64_t whole;
      double real;
      if (Take(whole)) return into = V(whole), true;
      if constexpr (std::floating_point<V>)
        if (Take(real)) return into = V(real), true;
      return false;
    } else if constexpr (std::is_pointer_v<V>) {
      Ref<std::remove_pointer_t<V>> reference;
      if (!Take(reference)) return false;
      into = reference.get();
      return true;
    } else {
      return Take(into);
    }
  }
  /// The value as `V`, or V's neutral value when it is of another kind.
  template <class V>
  V As() const {
    V value{};
    Read(value);
    return value;
  }

 private:
  template <class V>
  bool Take(V& into) const {
    const V* held = std::any_cast<V>(&value_);
    if (held) into = *held;
    return held;
  }
  std::any value_;
};
using Args = std::vector<Arg>;
