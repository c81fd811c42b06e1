#include <gtest/gtest.h>

#include "core/util/FileUtil.h"
#include "engine/base/Loop.h"
#include "support/Folder.h"

namespace {
TEST(Files, AFolderIsNotCopiedIntoItself) {
  const Folder folder;
  folder.write("from/a.txt", "a");
  folder.write("from/deep/b.txt", "b");
  folder.write("from/deep/b.txt.old", "c");
  const std::string from = folder.path / "from";
  EXPECT_FALSE(FileUtil::CopyDirectory(from, from + "/deep/copy"));
  EXPECT_TRUE(FileUtil::CopyDirectory(from, folder.path / "from2"));
  EXPECT_EQ(FileUtil::GetFilePaths(folder.path / "from2", "txt").size(), 2u);
  EXPECT_TRUE(FileUtil::GetFilePaths(from + "/none", "txt").empty());
}

TEST(Files, AReadCallsBackInALaterStepEvenAfterAnError) {
  const Folder folder;
  folder.write("a.txt", "hello");
  struct : Alive {
  } owner;
  std::string heard;
  const auto hear = [&](const WWWFileInfo& file) {
    heard += file.errorOccurred ? "error;" : file.content + ";";
  };
  FileUtil::WWWReadFile(owner, folder.path / "a.txt", hear);
  FileUtil::WWWReadFile(owner, "file://" + (folder.path / "a.txt").string(), hear);
  FileUtil::WWWReadFile(owner, folder.path / "none.txt", hear);
  EXPECT_EQ(heard, "");
  for (int i = 0; i < 2; ++i) loop().step();
  EXPECT_EQ(heard, "hello;hello;error;");
}
}  // namespace
