/*
 * Checks how folders are copied and searched, and when and in which order file reads report their
 * results.
 */
#include <gtest/gtest.h>

#include "core/util/FileUtil.h"
#include "engine/base/Loop.h"
#include "support/Folder.h"

namespace {
TEST(Files, AFolderIsCopiedWithItsSubfoldersButNotIntoItself) {
  const Folder folder;
  folder.write("from/a.txt", "a");
  folder.write("from/deep/b.txt", "b");
  folder.write("from/deep/b.txt.old", "c");
  const std::string from = folder.path / "from";
  // The target lies inside the source, so the copy could meet its own output and must be refused.
  EXPECT_FALSE(FileUtil::CopyDirectory(from, from + "/deep/copy"));
  EXPECT_TRUE(FileUtil::CopyDirectory(from, folder.path / "from2"));
  EXPECT_EQ(FileUtil::GetFilePaths(folder.path / "from2", "txt").size(), 2u)
      << "a.txt and b.txt, but not b.txt.old";
  EXPECT_TRUE(FileUtil::GetFilePaths(from + "/none", "txt").empty());
}

TEST(Files, AReadCallsBackInALaterStepEvenAfterAnError) {
  const Folder folder;
  folder.write("a.txt", "hello");
  struct : Alive {
  } owner;
  std::string results;
  const auto record = [&](const WWWFileInfo& file) {
    results += file.errorOccurred ? "error;" : file.content + ";";
  };
  FileUtil::WWWReadFile(owner, folder.path / "a.txt", record);
  // The same file as a URL must give the same content as the plain path.
  FileUtil::WWWReadFile(owner, "file://" + (folder.path / "a.txt").string(), record);
  FileUtil::WWWReadFile(owner, folder.path / "none.txt", record);
  // Still empty, so no callback ran inside the call itself, not even for the missing file.
  EXPECT_EQ(results, "");
  for (int i = 0; i < 2; ++i) loop().step();
  EXPECT_EQ(results, "hello;hello;error;");
}
}  // namespace
