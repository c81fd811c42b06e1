#pragma once
#include <string_view>

#include "core/log/Debuger.h"

/// Writes plain lines with a level to the console: without tag and time, and not to the log file.
class DebuggerUtil {
 public:
  enum DebugLevel { ALL = 0, DEBUG = 1, INFO = 2, WARN = 3, EXCEPTION = 4, ERROR = 5, FATAL = 6, OFF = 100 };
  static inline DebugLevel DEBUG_LEVEL = ERROR;  ///< lines with a lower level are dropped

  static void Log(std::string_view message) { Write(DEBUG, LogLevel::Info, message); }
  static void LogInfo(std::string_view message) { Write(INFO, LogLevel::Info, message); }
  static void LogWarning(std::string_view message) { Write(WARN, LogLevel::Warning, message); }
  static void LogException(std::string_view message) { Write(EXCEPTION, LogLevel::Error, message); }
  static void LogError(std::string_view message) { Write(ERROR, LogLevel::Error, message); }
  static void LogFatal(std::string_view message) { Write(FATAL, LogLevel::Error, message); }

 private:
  static void Write(DebugLevel level, LogLevel shownAs, std::string_view message) {
    if (DEBUG_LEVEL <= level) writeToConsole(shownAs, Debuger::WithoutSecrets(std::string(message)));
  }
};
