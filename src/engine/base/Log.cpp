#include "engine/base/Log.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <string>

namespace {
std::atomic<int> errors = 0;

LogSink& sink() {
  static LogSink& sink = *new LogSink;
  return sink;
}
}  // namespace

void setLogSink(LogSink newSink) { sink() = std::move(newSink); }

int errorsLogged() { return errors; }
void countLoggedError() { ++errors; }

void logLine(LogLevel level, std::string_view tag, std::string_view text) {
  if (level == LogLevel::Error) countLoggedError();
  if (sink()) return sink()(level, tag, text);
  const char* mark = level == LogLevel::Error ? "[E]" : level == LogLevel::Warning ? "[W]" : "[I]";
  std::fprintf(stderr, "%s %.*s::%.*s\n", mark, int(tag.size()), tag.data(), int(text.size()), text.data());
}

void logException(std::string_view source) {
  try {
    throw;
  } catch (const std::exception& e) {
    logLine(LogLevel::Error, source, e.what());
  } catch (...) {
    logLine(LogLevel::Error, source, "unknown exception");
  }
}
