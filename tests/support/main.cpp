#include <gtest/gtest.h>

#include <optional>

#include "engine/io/Files.h"
#include "support/Folder.h"

namespace {

/// Gives each test a new data folder, so that no test can read or change the records of a real player.
class TestData : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    folder_.emplace();
    setDataFolder(folder_->path);
  }
  void OnTestEnd(const testing::TestInfo&) override { folder_.reset(); }
  std::optional<Folder> folder_;
};

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new TestData);  // now belongs to the test framework
  return RUN_ALL_TESTS();
}
