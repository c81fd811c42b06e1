#include "core/log/Debuger.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "core/time/TimeUtil.h"
#include "engine/io/Files.h"

namespace {
constexpr std::streamoff kMaxFileBytes = 2 << 20;  // then the next line starts a new file
constexpr size_t kMaxFiles = 30;
constexpr int kMaxStackFrames = 32;

struct LogFile {
  std::mutex lock;
  std::ofstream writer;
  std::string path;
  bool hasSpace = true;
};
LogFile& logFile() {
  static LogFile& file = *new LogFile;  // never destroyed: lines may arrive until the very end of the process
  return file;
}

struct Secrets {
  std::mutex lock;
  std::vector<std::string> texts;
};
Secrets& secrets() {
  static Secrets& secrets = *new Secrets;
  return secrets;
}

/// Uses the system's clock, because the game's clock stays the same within a step.
DateTime Now() {
  using namespace std::chrono;
  return TimeUtil::Timestamp2LocalDateTime(
      duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

void ToConsole(LogLevel level, const std::string& line) {
  if (Debuger::UseEngineConsole) return writeToConsole(level, Debuger::Prefix + line);
  std::printf("%s%s\n", Debuger::Prefix.c_str(), line.c_str());
  std::fflush(stdout);
}

// A second descriptor of the log file, for `OnCrash`, which can't wait for the lock. -1: none.
std::atomic<int> crashFile = -1;
struct sigaction previousHandlers[NSIG];  // by signal

/// Logs the crash and its call stack. The signal then goes to the handler that was set before.
void OnCrash(int signal, siginfo_t* info, void*) {
  sigaction(signal, &previousHandlers[signal], nullptr);
  const int file = crashFile;
  constexpr std::string_view kMessage = "[E]Debuger::the game has crashed\n";
  void* frames[kMaxStackFrames];
  if (file >= 0 && write(file, kMessage.data(), kMessage.size()) > 0)
    backtrace_symbols_fd(frames, backtrace(frames, kMaxStackFrames), file);
  // The signal must now reach the previous handler. A fault occurs again when this handler returns. But a
  // signal that a process has sent (code 0 or less) must be raised again.
  if (info->si_code <= 0) raise(signal);
}

void InstallCrashHandlers() {
  void* frame;
  backtrace(&frame, 1);  // the first call loads a library, which a signal handler must not do
  struct sigaction action {};
  action.sa_sigaction = OnCrash;
  action.sa_flags = SA_SIGINFO;
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT})
    sigaction(signal, &action, &previousHandlers[signal]);
}

/// Deletes the oldest files to make room for a new one.
void DeleteOldestFiles(const std::string& folder) {
  const auto files = listFiles(folder, ".log");  // sorted by name, which is the time
  for (size_t i = 0; i + kMaxFiles <= files.size(); ++i) removeFile(folder + files[i]);
}

void OpenFile(LogFile& file) {
  const DateTime now = Now();
  Debuger::LogFileName = fmt::format("{:04}_{:02}_{:02}T{:02}_{:02}_{:02}.log", now.Year, now.Month, now.Day,
                                     now.Hour, now.Minute, now.Second);
  if (Debuger::LogFileDir.empty())
    Debuger::LogFileDir =
        (Debuger::UseEngineConsole ? dataFolder()
                                   : std::filesystem::read_symlink("/proc/self/exe").parent_path().string()) +
        "/DebugerLog/";
  makeFolders(Debuger::LogFileDir);
  DeleteOldestFiles(Debuger::LogFileDir);
  file.path = Debuger::LogFileDir + Debuger::LogFileName;
  // Like all files of the game, only its owner may read it.
  const int newCrashFile = open(file.path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
  if (const int oldCrashFile = crashFile.exchange(newCrashFile); oldCrashFile >= 0) close(oldCrashFile);
  // Only once: a second call would store `OnCrash` as the previous handler of itself, and a crash would never
  // end.
  static std::once_flag areHandlersInstalled;
  std::call_once(areHandlersInstalled, InstallCrashHandlers);
  file.writer.exceptions(std::ios::failbit | std::ios::badbit);
  file.writer.open(file.path, std::ios::app);
  file.writer.exceptions(std::ios::goodbit);  // later, a full disk must not throw
}

void WriteStack(std::ofstream& writer) {
  void* frames[kMaxStackFrames];
  const int count = backtrace(frames, kMaxStackFrames);
  const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(frames, count), &std::free);
  constexpr int kOwnFrames = 2;  // this function and `LogToFile`
  for (int i = kOwnFrames; names && i < count; ++i) writer << "  at " << names.get()[i] << '\n';
}

void LogToFile(const std::string& line, bool withStack) {
  if (!Debuger::EnableSave) return;
  LogFile& file = logFile();
  std::lock_guard lock(file.lock);
  if (!file.writer.is_open()) {
    try {
      OpenFile(file);
    } catch (const std::exception& e) {
      file.writer = {};
      return writeToConsole(LogLevel::Error, Debuger::Prefix + "LogToCache() " + e.what());
    }
  }
  // The last free space on the disk is for the player's record. So when it is nearly full, the log writes one
  // more line and then waits for space.
  const bool hadSpace = std::exchange(file.hasSpace, hasFreeDiskSpace(file.path));
  if (!file.hasSpace && !hadSpace) return;
  file.writer.clear();  // after an error: the disk may have space again
  file.writer << line << (file.hasSpace ? "\n" : " (the disk is nearly full: what follows is missing)\n");
  if ((withStack || Debuger::EnableStack) && Debuger::UseEngineConsole) WriteStack(file.writer);
  file.writer.flush();
  if (file.writer.tellp() > kMaxFileBytes) file.writer.close();
}

void LogLine(LogLevel level, const char* levelMark, std::string line) {
  line = Debuger::WithoutSecrets(std::move(line));
  ToConsole(level, line);
  LogToFile(levelMark + line, level == LogLevel::Error);
}
}  // namespace

void Debuger::Log(std::string_view tag, std::string_view message) {
  if (EnableLog) LogLine(LogLevel::Info, "[I]", GetLogText(tag, message));
}
void Debuger::LogWarning(std::string_view tag, std::string_view message) {
  LogLine(LogLevel::Warning, "[W]", GetLogText(tag, message));
}
void Debuger::LogError(std::string_view tag, std::string_view message) {
  LogLine(LogLevel::Error, "[E]", GetLogText(tag, message));
}
void Debuger::LogError(std::string_view message) {
  LogLine(LogLevel::Error, "[E]", GetLogTime() + std::string(message));
}

std::string Debuger::GetLogTime() {
  if (!EnableTime) return "";
  const DateTime now = Now();
  return fmt::format("{:02}:{:02}:{:02}.{:03} ", now.Hour, now.Minute, now.Second, now.Millisecond);
}

std::string Debuger::GetLogText(std::string_view tag, std::string_view message) {
  return fmt::format("{}{}::{}", GetLogTime(), tag, message);
}

void Debuger::Hide(std::string secret) {
  constexpr size_t kMinLength = 6;
  if (secret.size() < kMinLength) return;
  auto& [lock, texts] = secrets();
  std::lock_guard guard(lock);
  if (std::find(texts.begin(), texts.end(), secret) == texts.end()) texts.push_back(std::move(secret));
}

std::string Debuger::WithoutSecrets(std::string line) {
  constexpr std::string_view kMask = "***";
  auto& [lock, texts] = secrets();
  std::lock_guard guard(lock);
  for (const std::string& secret : texts)
    for (size_t at = line.find(secret); at != line.npos; at = line.find(secret, at + kMask.size()))
      line.replace(at, secret.size(), kMask);
  return line;
}

void Debuger::CaptureEngineLog() {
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
