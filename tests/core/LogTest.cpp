#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "core/log/DebugerExtension.h"
#include "engine/io/Files.h"
#include "support/Folder.h"

namespace {
struct Tagged {
  static constexpr const char* LOG_TAG = "UiUtil";
};
struct Plain {
  virtual ~Plain() = default;
};
struct Derived : Plain {};

TEST(Log, ACrashEndsTheGameAlsoWithoutALogFile) {
  EXPECT_EXIT(
      {
        alarm(5);  // ends the process if the crash handler is called again and again
        Debuger::LogFileDir = "/proc/none/";
        Debuger::EnableSave = true;
        for (const char* line : {"first", "second"}) Debuger::LogError(line);  // each tries to open the file
        std::abort();
      },
      testing::KilledBySignal(SIGABRT), "");
}

TEST(Log, TheFileContainsTaggedLinesWithoutSecrets) {
  const Folder folder;
  Debuger::LogFileDir = folder.path.string() + "/";
  for (int day = 10; day < 50; ++day)  // files of forty earlier starts
    std::ofstream(folder.path / ("2001_01_" + std::to_string(day) + "T12_00_00.log")) << "old";
  Debuger::EnableSave = true;
  Debuger::EnableTime = false;
  Debuger::Hide("s3cret-token");
  Debuger::Hide("1234");  // too short to be masked

  Debuger::Log("Net", "dropped: info lines are off");
  Debuger::LogWarning("Net", "retry {}", 2);
  DebugerExtension::LogWarning(Tagged(), "login s3cret-token of {}", "1234");
  DebugerExtension::LogWarning(static_cast<const Plain&>(Derived()), std::string("{braces}"));
  Debuger::LogError("no tag");
  Debuger::EnableLog = true;
  Debuger::Log("Net", "now they are on");

  // This limit for the size of files acts like a full disk. The line is written when there is space again.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usualLimit{};
  getrlimit(RLIMIT_FSIZE, &usualLimit);
  const rlimit fullDisk{1, usualLimit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &fullDisk);
  Debuger::LogWarning("Net", "the disk is full");
  setrlimit(RLIMIT_FSIZE, &usualLimit);
  Debuger::LogWarning("Net", "there is room again");
  // This crash happens in a copy of the process, which writes to the same file.
  EXPECT_DEATH((Debuger::Log("Net", "just before"), std::abort()), "");
  Debuger::EnableLog = Debuger::EnableSave = false;
  Debuger::EnableTime = true;

  std::ifstream file(Debuger::LogFileDir + Debuger::LogFileName);
  std::string line, lines;
  while (std::getline(file, line))  // without the call stack of the crash
    if (line.starts_with("[")) lines += line + "\n";
  EXPECT_EQ(lines,
            "[W]Net::retry 2\n[W]UiUtil::login *** of 1234\n[W]Derived::{braces}\n[E]no tag\n[I]Net::now "
            "they are on\n[W]Net::the disk is full\n[W]Net::there is room again\n[I]Net::just before\n"
            "[E]Debuger::the game has crashed\n");
  EXPECT_EQ(std::filesystem::status(Debuger::LogFileDir + Debuger::LogFileName).permissions(),
            std::filesystem::perms(0600));
  const auto files = listFiles(Debuger::LogFileDir, ".log");
  ASSERT_EQ(files.size(), 30u) << "only the newest 30 files must be kept";
  EXPECT_EQ(files.front(), "2001_01_21T12_00_00.log");
}
}  // namespace
