#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Loop.h"

/// Plays the game as a person would, with one command per line; the README lists them. Features can add
/// commands.
class Script {
 public:
  /// A command is called in each step until it returns Done, or Failed with a text in `error`.
  enum class Result { Running, Done, Failed };
  struct Call {
    std::vector<std::string> arguments;
    std::string argumentText;  ///< the line after the command's name
    double elapsed = 0;  ///< seconds since the command began, counted in steps, also while the game is paused
    bool isFirstStep = true;
    std::string error;
  };
  using Command = std::function<Result(Call&)>;
  /// `name` is one word, or two as in "app freeze". A command of two words is looked up first.
  static void add(std::string_view name, Command command);

  /// True when a script plays this game instead of a person.
  static inline bool isPlaying = false;

  /// Returns false when the file can't be read.
  bool load(const std::string& file);
  void loadText(std::string_view text, std::string file);
  /// Runs one step. Returns Done after the last line, and Failed when a command fails: see `error()`.
  Result step();
  const std::string& error() const { return error_; }
  /// Returns the layout named in a first line "start LAYOUT", or "".
  const std::string& startLayout() const { return startLayout_; }

 private:
  struct Line {
    int number;
    std::string text;
  };
  Result fail(const Line& line, std::string_view why);

  std::vector<Line> lines_;
  size_t lineIndex_ = 0;
  Call call_;
  int64_t startStep_ = 0;
  std::string file_, error_, startLayout_;
};
