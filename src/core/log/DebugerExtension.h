#pragma once
#include <concepts>

#include "core/log/Debuger.h"
#include "engine/base/ClassName.h"

template <class S>
concept PlainText = std::same_as<S, std::string> || std::same_as<S, std::string_view>;

/// Logs for an object. The tag is the LOG_TAG of its class, or the name of the class if there is none.
///   DebugerExtension::LogError(*this, "no panel {}", name);
class DebugerExtension {
 public:
  template <class T>
  static std::string GetLogTag(const T& object) {
    if constexpr (requires { std::string(T::LOG_TAG); })
      return std::string(T::LOG_TAG);
    else
      return className(typeid(object));
  }

  template <class T, class... A>
  static void Log(const T& object, fmt::format_string<A...> message, A&&... args) {
    if (Debuger::EnableLog) Debuger::Log(GetLogTag(object), fmt::format(message, std::forward<A>(args)...));
  }
  template <class T, class... A>
  static void LogWarning(const T& object, fmt::format_string<A...> message, A&&... args) {
    Debuger::LogWarning(GetLogTag(object), fmt::format(message, std::forward<A>(args)...));
  }
  template <class T, class... A>
  static void LogError(const T& object, fmt::format_string<A...> message, A&&... args) {
    Debuger::LogError(GetLogTag(object), fmt::format(message, std::forward<A>(args)...));
  }
  // These overloads take finished texts, which may contain braces.
  template <class T, PlainText S>
  static void Log(const T& object, const S& message) {
    if (Debuger::EnableLog) Debuger::Log(GetLogTag(object), message);
  }
  template <class T, PlainText S>
  static void LogWarning(const T& object, const S& message) {
    Debuger::LogWarning(GetLogTag(object), message);
  }
  template <class T, PlainText S>
  static void LogError(const T& object, const S& message) {
    Debuger::LogError(GetLogTag(object), message);
  }
};
