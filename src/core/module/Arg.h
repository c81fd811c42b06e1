#pragma once
#include <any>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Ref.h"

/// An argument of a module's message or event. The left column is what the sender passes. The right column
/// lists the types that the receiver may read:
///   whole number, enum    any number type or enum
///   float, double         float or double
///   text                  std::string or std::string_view
///   object of the game    a pointer or Ref to its class or a base class; null if the object was destroyed
///   lambda                a std::function, whose arguments and result are converted in the same way
///   any other value       only exactly the same type
class Arg {
 public:
  using Args = std::vector<Arg>;
  using Call = std::function<Arg(const Args&)>;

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
    else if constexpr (std::is_convertible_v<V, Alive*>)
      value_ = Ref<Alive>(value);
    else if constexpr (IsRef<V>::value)
      value_ = Ref<Alive>(value.get());
    else if constexpr (requires { std::function(value); }) {
      if (std::function function(std::forward<T>(value)); function)
        value_ = WrapFunction(std::move(function));
    } else {
      static_assert(!std::is_pointer_v<V>,
                    "Pass a value or an object of the game. A plain pointer may be invalid when the message "
                    "arrives, because the message may wait until its module is created.");
      value_ = std::forward<T>(value);
    }
  }

  bool Empty() const { return !value_.has_value(); }
  /// Returns false if the argument has another type. An empty argument is read as null, an empty function or
  /// text, false or 0.
  template <class V>
  bool Read(V& into) const {
    if constexpr (std::same_as<V, Arg>) {
      into = *this;
      return true;
    } else if (Empty()) {
      into = V{};
      return true;
    } else if constexpr (std::same_as<V, bool>) {
      return CopyExact(into);
    } else if constexpr (std::same_as<V, std::string_view>) {
      const auto* text = std::any_cast<std::string>(&value_);
      if (text) into = *text;
      return text;
    } else if constexpr (std::is_arithmetic_v<V> || std::is_enum_v<V>) {
      if (int64_t integer; CopyExact(integer)) {
        into = V(integer);
        return true;
      }
      if constexpr (std::floating_point<V>) {
        if (double number; CopyExact(number)) {
          into = V(number);
          return true;
        }
      }
      return false;
    } else if constexpr (std::is_pointer_v<V> || IsRef<V>::value) {
      Ref<Alive> object;
      if (!CopyExact(object)) return false;
      into = dynamic_cast<typename IsRef<V>::Target*>(object.get());
      const bool isDestroyed = !object;
      return into || isDestroyed;
    } else if constexpr (IsFunction<V>::value) {
      Call call;
      if (!CopyExact(call)) return false;
      IsFunction<V>::UnwrapFunction(std::move(call), into);
      return true;
    } else {
      return CopyExact(into);
    }
  }
  /// Reads all arguments in order. Missing arguments at the end are read as empty. Returns false if there are
  /// too many, or if a type is wrong.
  template <class... V>
  static bool Read(const Args& args, std::tuple<V...>& values) {
    return args.size() <= sizeof...(V) && ReadEach(args, values, std::index_sequence_for<V...>());
  }
  /// Returns the value as `V`, or V's default value if the argument has another type.
  template <class V>
  V As() const {
    V value{};
    Read(value);
    return value;
  }

 private:
  /// Tells whether `V` is a Ref. `Target` is the class that the Ref or the plain pointer `V` points to.
  template <class V>
  struct IsRef : std::false_type {
    using Target = std::remove_pointer_t<V>;
  };
  template <class T>
  struct IsRef<Ref<T>> : std::true_type {
    using Target = T;
  };
  template <class V>
  struct IsFunction : std::false_type {};
  template <class R, class... P>
  struct IsFunction<std::function<R(P...)>> : std::true_type {
    static void UnwrapFunction(Call call, std::function<R(P...)>& into) {
      into = [call = std::move(call)](P... args) -> R {
        const Arg result = call(Args{Arg(std::forward<P>(args))...});
        if constexpr (!std::is_void_v<R>) return result.As<R>();
      };
    }
  };
  template <class R, class... P>
  static Call WrapFunction(std::function<R(P...)> function) {
    return [function = std::move(function)](const Args& args) -> Arg {
      std::tuple<std::remove_cvref_t<P>...> values;
      if (!Read(args, values)) {
        logLine(LogLevel::Error, "Arg",
                "the function was called with " + std::to_string(args.size()) + " arguments that don't fit");
        return {};
      }
      if constexpr (std::is_void_v<R>) {
        std::apply(function, values);
        return {};
      } else {
        return Arg(std::apply(function, values));
      }
    };
  }
  template <class... V, size_t... I>
  static bool ReadEach(const Args& args, std::tuple<V...>& values, std::index_sequence<I...>) {
    static const Arg kEmpty;
    return ((I < args.size() ? args[I] : kEmpty).Read(std::get<I>(values)) && ...);
  }
  /// Copies the value if its type is exactly `V`. Otherwise returns false.
  template <class V>
  bool CopyExact(V& into) const {
    const V* value = std::any_cast<V>(&value_);
    if (value) into = *value;
    return value;
  }
  std::any value_;
};
using Args = Arg::Args;
