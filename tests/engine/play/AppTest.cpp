/*
 * Checks that command-line options are refused with an exception if their value is missing or
 * malformed, and that valid values are stored.
 */
#include "engine/play/App.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {
Options Read(std::vector<std::string> words) {
  // The parser takes `char*` like `main`, so the pointers refer to the copies in `words`, which
  // outlive the call.
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  return readOptions(int(arguments.size()), arguments.data());
}

TEST(Options, AnOptionWithoutAValidValueIsRefused) {
  EXPECT_THROW(Read({"game", "--shot", "--data", "here"}), std::invalid_argument);
  EXPECT_THROW(Read({"game", "--data"}), std::invalid_argument);
  EXPECT_THROW(Read({"game", "--pace", "--silent"}), std::invalid_argument);
  EXPECT_THROW(Read({"game", "--seed", "1x"}), std::invalid_argument);
  const Options options = Read({"game", "--pace", "0.5", "--seed", "7", "--data", "here"});
  EXPECT_EQ(options.pace, 0.5);
  EXPECT_EQ(options.seed, 7);
  EXPECT_EQ(options.data, "here");
}
}  // namespace
