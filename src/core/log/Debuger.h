#pragma once
#include <fmt/format.h>

#include <atomic>
#include <string>
#include <string_view>

#include "engine/base/Log.h"

/// The game's logger, for any thread. It writes lines like "HH:mm:ss.fff Tag::message" to the console and,
/// while `EnableSave` is on, to a file in the data folder, which is named after the time of its first line.
/// Don't log tokens or passwords: `Hide` is only a second protection.
///   Debuger::LogWarning("NetMgr", "no answer for {} s", seconds);
class Debuger {
 public:
  static inline std::atomic<bool> EnableLog = false;   ///< logs info lines; others are always logged
  static inline std::atomic<bool> EnableTime = true;   ///< writes the time before the tag
  static inline std::atomic<bool> EnableSave = false;  ///< also writes to the file
  /// Writes the call stack to the file after every line, not only after errors. No effect without
  /// `UseEngineConsole`.
  static inline std::atomic<bool> EnableStack = false;
  /// False: uses plain standard output, and puts the log file beside the program, without call stacks,
  /// except after a crash.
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

  /// Returns the local time as "HH:mm:ss.fff ", or an empty text without `EnableTime`.
  static std::string GetLogTime();
  static std::string GetLogText(std::string_view tag, std::string_view message);

  /// Replaces this text with "***" in all later lines, for example a login token or a password. Very short
  /// texts are ignored, because they may be part of ordinary words.
  static void Hide(std::string secret);
  static std::string WithoutSecrets(std::string line);
  /// Also logs the engine's lines here from now on.
  static void CaptureEngineLog();
};
