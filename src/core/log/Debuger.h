#pragma once
#include <fmt/format.h>

#include <atomic>
#include <string>
#include <string_view>

#include "engine/base/Log.h"

/// The game's logger, usable from any thread. A line is "HH:mm:ss.fff Tag::message" on the console and, while
/// `EnableSave` is on, in a file of the data folder that is named after its first line's time. Tokens and
/// passwords are not passed to it; the ones made known to `Hide` are struck out should they slip in.
///   Debuger::LogWarning("NetMgr", "no answer for {} s", seconds);
class Debuger {
 public:
  static inline std::atomic<bool> EnableLog = false;   ///< info lines; warnings and errors always pass
  static inline std::atomic<bool> EnableTime = true;   ///< the time before the tag
  static inline std::atomic<bool> EnableSave = false;  ///< also to the file
  /// The call stack in the file after each line, not only errors.
  static inline std::atomic<bool> EnableStack = false;
  /// Off: plain standard output, file beside the program.
  static inline std::atomic<bool> UseEngineConsole = true;
  static inline std::string Prefix = "> ";  ///< before console lines
  static inline std::string LogFileDir;     ///< with a "/" at its end; empty: DebugerLog/ in the data folder
  static inline std::string LogFileName;    ///< of the open file

  static void Log(std::string_view tag, std::string_view message);
  static void LogWarning(std::string_view tag, std::string_view message);
  static void LogError(std::string_view tag, std::string_view message);
  static void LogError(std::string_view message);  ///< without a tag

  template <class First, class... Rest>
  static void Log(std::string_view tag, fmt::format_string<First, Rest...> format, First&& first,
                  Rest&&... rest) {
    if (EnableLog) Log(tag, fmt::format(format, std::forward<First>(first), std::forward<Rest>(rest)...));
  }
  template <class First, class... Rest>
  static void LogWarning(std::string_view tag, fmt::format_string<First, Rest...> format, First&& first,
                         Rest&&... rest) {
    LogWarning(tag, fmt::format(format, std::forward<First>(first), std::forward<Rest>(rest)...));
  }
  template <class First, class... Rest>
  static void LogError(std::string_view tag, fmt::format_string<First, Rest...> format, First&& first,
                       Rest&&... rest) {
    LogError(tag, fmt::format(format, std::forward<First>(first), std::forward<Rest>(rest)...));
  }

  /// The local time as "HH:mm:ss.fff " or, without `EnableTime`, nothing.
  static std::string GetLogTime();
  static std::string GetLogText(std::string_view tag, std::string_view message);

  /// Strikes this text out of every later line: a login token, a password. Short ones are ignored, they would
  /// blot out ordinary words.
  static void Hide(std::string secret);
  static std::string WithoutSecrets(std::string line);
  /// From now on the engine's lines come out here too.
  static void CaptureEngineLog();
};
