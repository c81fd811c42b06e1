#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Loop.h"

/// Plays like a person, one command a line; see the README. Features add commands of their own.
class Script {
 public:
  /// A command runs until it is done: it is called each step and answers Running, Done, or Failed with
  /// `error` set.
  enum class Result { Running, Done, Failed };
  struct Call {
    std::vector<std::string> words;  ///< without the command's name
    std::string rest;                ///< the line after the command's name
    double since = 0;   ///< seconds of steps since the command began; goes on while the game is paused
    bool first = true;  ///< first step of this command
    std::string error;
  };
  using Command = std::function<Result(Call&)>;
  /// `name` is one word, or two ("app logout") that are looked for first.
  static void add(std::string_view name, Command command);

  /// A script plays this game, not a person.
  static inline bool drives = false;

  /// False when the file cannot be read.
  bool load(const std::string& file);
  void loadText(std::string_view text, std::string file);
  /// One step. Done: all lines ran. Failed: `error()` names the line.
  Result step();
  const std::string& error() const { return error_; }
  const std::string& startLayout() const { return startLayout_; }  ///< of a first line "start LAYOUT"

 private:
  struct Line {
    int number;
    std::string text;
  };
  Result fail(const Line& line, std::string_view why);

  std::vector<Line> lines_;
  size_t at_ = 0;
  Call call_;
  int64_t began_ = 0;
  std::string file_, error_, startLayout_;
};
