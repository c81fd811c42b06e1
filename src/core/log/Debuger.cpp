#include "core/log/Debuger.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/io/Files.h"

namespace {
struct LogFile {
  std::mutex lock;
  std::ofstream writer;
};
LogFile& logFile() {
  static LogFile& file = *new LogFile;  // lines come until the very end of the process
  return file;
}

struct Secrets {
  std::mutex lock;
  std::vector<std::string> texts;
};
Secrets& secrets() {
  static Secrets& known = *new Secrets;
  return known;
}

tm LocalTime(time_t seconds) {
  tm local{};
  localtime_r(&seconds, &local);
  return local;
}

void ToConsole(LogLevel level, const std::string& line) {
  if (Debuger::UseEngineConsole) return consoleLine(level, Debuger::Prefix + line);
  std::printf("%s%s\n", Debuger::Prefix.c_str(), line.c_str());
  std::fflush(stdout);
}

void OpenFile(std::ofstream& writer) {
  const tm now = LocalTime(time(nullptr));
  Debuger::LogFileName = fmt::format("{:04}_{:02}_{:02}T{:02}_{:02}_{:02}.log", now.tm_year + 1900,
                                     now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec);
  if (Debuger::LogFileDir.empty())
    Debuger::LogFileDir =
        (Debuger::UseEngineConsole ? dataFolder()
                                   : std::filesystem::read_symlink("/proc/self/exe").parent_path().string()) +
        "/DebugerLog/";
  makeFolders(Debuger::LogFileDir);
  const std::string path = Debuger::LogFileDir + Debuger::LogFileName;
  close(open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));  // the owner's only, like all others
  writer.exceptions(std::ios::failbit | std::ios::badbit);
  writer.open(path, std::ios::app);
  writer.exceptions(std::ios::goodbit);  // a line that cannot be written later is lost in silence
}

void WriteStack(std::ofstream& writer) {
  void* frames[32];
  const int count = backtrace(frames, 32);
  const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(frames, count), &std::free);
  for (int i = 2; names && i < count; ++i) writer << "  at " << names.get()[i] << '\n';
}

void LogToFile(const std::string& line, bool withStack) {
  if (!Debuger::EnableSave) return;
  LogFile& file = logFile();
  std::lock_guard lock(file.lock);
  if (!file.writer.is_open()) {
    try {
      OpenFile(file.writer);
    } catch (const std::exception& e) {
      file.writer = {};
      return consoleLine(LogLevel::Error, Debuger::Prefix + "LogToCache() " + e.what());
    }
  }
  file.writer.clear();  // a full disk may have room again
  file.writer << line << '\n';
  if ((withStack || Debuger::EnableStack) && Debuger::UseEngineConsole) WriteStack(file.writer);
  file.writer.flush();
}

void Write(LogLevel level, const char* mark, std::string line) {
  line = Debuger::WithoutSecrets(std::move(line));
  ToConsole(level, line);
  LogToFile(mark + line, level == LogLevel::Error);
}
}  // namespace

void Debuger::Log(std::string_view tag, std::string_view message) {
  if (EnableLog) Write(LogLevel::Info, "[I]", GetLogText(tag, message));
}
void Debuger::LogWarning(std::string_view tag, std::string_view message) {
  Write(LogLevel::Warning, "[W]", GetLogText(tag, message));
}
void Debuger::LogError(std::string_view tag, std::string_view message) {
  Write(LogLevel::Error, "[E]", GetLogText(tag, message));
}
void Debuger::LogError(std::string_view message) {
  Write(LogLevel::Error, "[E]", GetLogTime() + std::string(message));
}

std::string Debuger::GetLogTime() {
  if (!EnableTime) return "";
  using namespace std::chrono;
  const auto now = system_clock::now();
  const tm local = LocalTime(system_clock::to_time_t(now));
  const auto ms = duration_cast<milliseconds>(now.time_since_epoch()).count() % 1000;
  return fmt::format("{:02}:{:02}:{:02}.{:03} ", local.tm_hour, local.tm_min, local.tm_sec, ms);
}

std::string Debuger::GetLogText(std::string_view tag, std::string_view message) {
  return fmt::format("{}{}::{}", GetLogTime(), tag, message);
}

void Debuger::Hide(std::string secret) {
  constexpr size_t kShort = 6;
  if (secret.size() < kShort) return;
  Secrets& known = secrets();
  std::lock_guard lock(known.lock);
  if (std::find(known.texts.begin(), known.texts.end(), secret) == known.texts.end())
    known.texts.push_back(std::move(secret));
}

std::string Debuger::WithoutSecrets(std::string line) {
  Secrets& known = secrets();
  std::lock_guard lock(known.lock);
  for (const std::string& secret : known.texts)
    for (size_t at = 0; (at = line.find(secret, at)) != std::string::npos; at += 3)
      line.replace(at, secret.size(), "***");
  return line;
}

void Debuger::TakeEngineLog() {
  setLogSink([](LogLevel level, std::string_view tag, std::string_view text) {
    switch (level) {
      case LogLevel::Info:
        return Log(tag, text);
      case LogLevel::Warning:
        return LogWarning(tag, text);
      case LogLevel::Error:
        return LogError(tag, text);
    }
  });
}
