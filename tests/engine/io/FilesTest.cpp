#include "engine/io/Files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/io/StoredValues.h"

namespace {

/// A new folder for each test, which is removed afterwards.
struct Files : testing::Test {
  std::string folder = (std::filesystem::temp_directory_path() / "feltmoorXXXXXX").string();
  Files() { EXPECT_TRUE(mkdtemp(folder.data())); }
  ~Files() override { std::filesystem::remove_all(folder); }
};

TEST_F(Files, WritesCompleteFilesThatOnlyTheirOwnerCanRead) {
  const std::string file = folder + "/a/b/record.json";
  EXPECT_FALSE(readFile(file));
  ASSERT_TRUE(writeFile(file, "first"));
  ASSERT_TRUE(writeFile(file, std::string("s\0cond", 6)));
  EXPECT_EQ(readFile(file), std::string("s\0cond", 6));
  struct stat info {};
  stat(file.c_str(), &info);
  EXPECT_EQ(info.st_mode & 0777, 0600u);
  stat((folder + "/a").c_str(), &info);
  EXPECT_EQ(info.st_mode & 0777, 0700u);
  EXPECT_EQ(listFiles(folder + "/a/b", ""), std::vector<std::string>{"record.json"})
      << "no temporary file may remain";
  // Only root can give the folder to another user: here user 1, who stands for the player.
  if (geteuid() == 0 && chown((folder + "/a").c_str(), 1, 1) == 0) {
    EXPECT_TRUE(writeFile(folder + "/a/player/record.json", "written by root"));
    for (const char* path : {"/a/player", "/a/player/record.json"}) {
      stat((folder + path).c_str(), &info);
      EXPECT_EQ(info.st_uid, 1u) << path << ": the owner of the folder must be able to read it";
    }
  }
  EXPECT_FALSE(writeFile(folder + "/a", "a folder is no file"));
  EXPECT_FALSE(readFile(folder + "/a"));
}

TEST_F(Files, AProcessKilledWhileWritingLeavesACompleteFile) {
  const std::string file = folder + "/record";
  constexpr size_t kBytes = 1 << 20;  // enough for the process to be killed in the middle
  const std::string oldContent(kBytes, 'o'), newContent(kBytes, 'n');
  ASSERT_TRUE(writeFile(file, oldContent));
  int pipeEnds[2];  // the writer sends a byte when it has written the file for the first time
  ASSERT_EQ(pipe(pipeEnds), 0);
  const pid_t writer = fork();
  if (writer == 0) {
    for (bool isSent = false;; isSent = true) {
      writeFile(file, newContent);
      writeFile(file, oldContent);
      if (!isSent && write(pipeEnds[1], "!", 1) != 1) _exit(1);
    }
  }
  char message;
  ASSERT_EQ(read(pipeEnds[0], &message, 1), 1);
  kill(writer, SIGKILL);
  waitpid(writer, nullptr, 0);
  close(pipeEnds[0]);
  close(pipeEnds[1]);
  const auto content = readFile(file);
  EXPECT_TRUE(content == oldContent || content == newContent);
}

TEST_F(Files, ReadsTextFilesAndListsFoldersAndComputesDigests) {
  writeFile(folder + "/b.txt", "\xEF\xBB\xBFtext");  // with a byte order mark
  writeFile(folder + "/a.txt", "text");
  writeFile(folder + "/c.bin", std::string(200000, 'x'));
  EXPECT_EQ(readTextFile(folder + "/b.txt"), "text");
  EXPECT_EQ(listFiles(folder, ".txt"), (std::vector<std::string>{"a.txt", "b.txt"}));
  EXPECT_TRUE(listFiles(folder + "/none", "").empty());
  EXPECT_EQ(md5OfFile(folder + "/a.txt"), "1cb251ec0d568de6a929b520c4aed8d1");
  EXPECT_EQ(md5OfFile(folder + "/c.bin"), md5Of(std::string(200000, 'x')));
  EXPECT_EQ(md5OfFile(folder + "/none"), "");
}

TEST(FileNames, OnlyPlainNamesAreAccepted) {
  for (const char* good : {"Cue12.bundle", "a-b_c.png", "..x"}) EXPECT_TRUE(isPlainFileName(good)) << good;
  for (const char* bad : {"", ".", "..", "../x", "a/b", "a\\b", "a b", "a\n", "\xC3\xA4"})
    EXPECT_FALSE(isPlainFileName(bad)) << bad;
}

TEST_F(Files, StoredValuesAreWrittenByFlush) {
  const std::string file = folder + "/values.json";
  StoredValues values(file);
  EXPECT_EQ(values.get("name"), "");
  values.set("name", "\"Jo\" \xF0\x9F\x8E\xB1");
  values.set("old", "1");
  EXPECT_FALSE(fileExists(file)) << "set() must not write the file";
  writeFile(file + ".backup", "a file of the player, which must stay");
  EXPECT_TRUE(values.flush());
  values.remove("old");
  EXPECT_TRUE(values.flush());

  StoredValues afterRestart(file);
  EXPECT_EQ(afterRestart.get("name"), "\"Jo\" \xF0\x9F\x8E\xB1");
  EXPECT_EQ(afterRestart.get("old"), "");
  EXPECT_EQ(listFiles(folder, ""), (std::vector<std::string>{"values.json", "values.json.backup"}));
}

/// Without the token in this file, a guest would lose the account.
TEST_F(Files, StoredValuesThatCannotBeReadAreNeverReplaced) {
  const std::string file = folder + "/values.json";
  const auto startAndSave = [&] {  // returns whether the new value is in the file
    StoredValues values(file);
    EXPECT_EQ(values.get("name"), "") << "the file can't be read";
    values.set("name", "new");
    return values.flush();
  };
  writeFile(file, R"({"guest": "a token", "name": "cut sh)");
  EXPECT_EQ(StoredValues(file).get("guest"), "a token") << "complete values must still be read";
  removeFile(file + ".broken");  // reading has renamed the damaged file
  writeFile(file, "{ half a fi");
  EXPECT_TRUE(startAndSave());
  EXPECT_EQ(StoredValues(file).get("name"), "new");
  writeFile(file, "another half");
  EXPECT_TRUE(startAndSave());
  EXPECT_EQ(readFile(file + ".broken"), "{ half a fi");
  EXPECT_EQ(readFile(file + ".broken2"), "another half");

  // After the game has run as root once, the player may not be allowed to read the file. Replacing it would
  // create a new player.
  writeFile(file, "root's");
  chmod(file.c_str(), 0);
  const bool isRoot = geteuid() == 0;  // root may read any file, so the test changes the user
  if (isRoot) {
    EXPECT_TRUE(chown(folder.c_str(), 1, 1) == 0 && seteuid(1) == 0);
  }
  EXPECT_FALSE(startAndSave());
  if (isRoot) {
    EXPECT_EQ(seteuid(0), 0);
  }
  chmod(file.c_str(), 0600);
  EXPECT_EQ(readFile(file), "root's");

  const uintmax_t impossibleSize = uintmax_t(1) << 37;  // as on a damaged disk
  std::filesystem::resize_file(file, impossibleSize);
  EXPECT_FALSE(startAndSave());
  EXPECT_EQ(std::filesystem::file_size(file), impossibleSize);

  removeFile(file);
  ASSERT_EQ(symlink("/proc/self/mem", file.c_str()), 0);  // like a failing disk: it opens, but can't be read
  EXPECT_FALSE(startAndSave());
  EXPECT_TRUE(std::filesystem::is_symlink(file));

  StoredValues unreachable(file + "/below/values.json");  // below a file, where no folder can be created
  unreachable.set("name", "new");
  EXPECT_FALSE(unreachable.flush());
}

TEST_F(Files, TwoProcessesMayWriteAFileAtTheSameTime) {
  const std::string file = folder + "/record";
  const std::string contentOfParent(20000, 'a'), contentOfChild(20000, 'b');
  const pid_t child = fork();  // 0 in the child process
  bool succeeded = true;
  for (int i = 0; i < 200; ++i) {
    succeeded = writeFile(file, child ? contentOfParent : contentOfChild) && succeeded;
    const auto content = readFile(file);
    succeeded = succeeded && (content == contentOfParent || content == contentOfChild);
  }
  if (child == 0) _exit(succeeded ? 0 : 1);
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_TRUE(succeeded);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(listFiles(folder, ""), std::vector<std::string>{"record"});
}

TEST_F(Files, ValuesStoredByTwoProcessesAreBothKept) {
  const std::string file = folder + "/values.json";
  for (const std::string round : {"first", "second", "third"}) {
    StoredValues values(file);
    values.get("any");           // reads the file, so both processes start with the same values
    const pid_t child = fork();  // 0 in the child process
    values.set(child ? "parent" : "child", round);
    const bool succeeded = values.flush();
    if (child == 0) _exit(succeeded ? 0 : 1);
    int status = 1;
    waitpid(child, &status, 0);
    EXPECT_TRUE(succeeded && status == 0);
    ASSERT_EQ(StoredValues(file).get("parent"), round);
    ASSERT_EQ(StoredValues(file).get("child"), round);
  }
}

}  // namespace
