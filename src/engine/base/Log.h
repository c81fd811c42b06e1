#pragma once
#include <functional>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

/// The engine's lines go through this one function; the game's logger takes its place at start-up.
using LogSink = std::function<void(LogLevel, std::string_view tag, std::string_view text)>;
void setLogSink(LogSink sink);

/// `tag` names the source: a class, or file and node. Error means that something failed.
void logLine(LogLevel level, std::string_view tag, std::string_view text);
/// How many lines at error level there were; a script that plays at random watches it. A logger that writes lines of
/// its own counts them too.
int errorsLogged();
void countLoggedError();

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
