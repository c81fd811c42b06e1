#pragma once
#include <functional>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

/// The engine's lines go through this one function; the game's logger takes its place at start-up.
using LogSink = std::function<void(LogLevel, std::string_view tag, std::string_view text)>;
void setLogSink(LogSink sink);

/// `tag` names the source: a class, or file and node. Error means that something failed.
void logLine(LogLevel level, std::string_view tag, std::string_view text);

/// The console itself: one finished line on stderr, from any thread.
void consoleLine(LogLevel level, std::string_view line);
/// How many lines at error level the console had; a script that plays at random watches it.
int errorsLogged();

/// Runs one callback. An exception that leaves it is logged with its source and ends only this callback.
/// False when it threw.
template <class F>
bool guarded(std::string_view source, F&& callback);

void logException(std::string_view source);  // the exception being handled

template <class F>
bool guarded(std::string_view source, F&& callback) {
  try {
    callback();
    return true;
  } catch (...) {
    logException(source);
    return false;
  }
}
