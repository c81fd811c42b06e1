#pragma once
#include <functional>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

/// Receives every line that the engine logs. Without a sink, the lines go to the console. The game's logger
/// sets a sink at start-up.
using LogSink = std::function<void(LogLevel, std::string_view tag, std::string_view text)>;
void setLogSink(LogSink sink);

/// Logs a line. `tag` names the source: a class, or a file and a node. Level Error means that something
/// failed.
void logLine(LogLevel level, std::string_view tag, std::string_view text);

/// Writes a line to stderr, after a mark for its level. May be called from any thread.
void writeToConsole(LogLevel level, std::string_view line);
/// Returns how many lines of level Error the console has received since the start. Tests and scripts compare
/// the numbers before and after an action.
int loggedErrorCount();

/// Calls `callback`. When it throws, logs the exception with its source and returns false.
template <class F>
bool tryCall(std::string_view source, F&& callback);

void logException(std::string_view source);  // logs the current exception; for catch blocks

template <class F>
bool tryCall(std::string_view source, F&& callback) {
  try {
    callback();
    return true;
  } catch (...) {
    logException(source);
    return false;
  }
}
