/*
 * Sends each line to the sink, or to stderr if none is set. Errors are counted only where the
 * console line is written, so those that go just to a sink don't count.
 */
#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <string>

namespace {
LogSink& sink() {
  // Never destroyed, so that destructors of static objects can still log at exit.
  static LogSink& sink = *new LogSink;
  return sink;
}
std::atomic<int> errorCount = 0;
}  // namespace

void setLogSink(LogSink newSink) { sink() = std::move(newSink); }

void logLine(LogLevel level, std::string_view tag, std::string_view text) {
  if (sink()) return sink()(level, tag, text);
  writeToConsole(level, std::string(tag) + "::" + std::string(text));
}

void writeToConsole(LogLevel level, std::string_view line) {
  if (level == LogLevel::Error) ++errorCount;
  const char* mark = level == LogLevel::Error ? "[E]" : level == LogLevel::Warning ? "[W]" : "[I]";
  std::fprintf(stderr, "%s %.*s\n", mark, int(line.size()), line.data());
}
int loggedErrorCount() { return errorCount; }

void logException(std::string_view source) {
  try {
    // Rethrows the current exception to find its type; outside a catch block this would end the
    // program.
    throw;
  } catch (const std::exception& e) {
    logLine(LogLevel::Error, source, e.what());
  } catch (...) {
    logLine(LogLevel::Error, source, "unknown exception");
  }
}
