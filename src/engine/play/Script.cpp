/*
 * Runs a script one command at a time from a registry that all scripts share. Loading keeps the
 * lines with their numbers, and each call of `step` parses the current line again, finds its
 * command and calls it with `call_`. That state lives on between steps while a command returns
 * Running, and is reset when the command ends. Commands that end at once run one after the other
 * in the same step.
 */
#include "engine/play/Script.h"

#include <fmt/format.h>

#include <fstream>
#include <map>
#include <sstream>

#include "engine/base/Log.h"

namespace {
std::map<std::string, Script::Command, std::less<>>& commands() {
  // Created on first use, so that static initializers elsewhere can add commands in any order, and
  // never deleted, so that it stays usable during exit.
  static auto& map = *new std::map<std::string, Script::Command, std::less<>>;
  return map;
}

std::vector<std::string> splitWords(const std::string& text) {
  std::istringstream in(text);
  std::vector<std::string> words;
  for (std::string word; in >> word;) words.push_back(word);
  return words;
}

/// Returns the text without its first `count` words.
std::string textAfterWords(std::string_view text, int count) {
  for (; count > 0; --count) {
    // A search that finds nothing returns npos, and the minimum turns that into "remove the rest".
    // With a count of 2, "try say  a b" becomes "a b", with its inner spaces kept.
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    text.remove_prefix(std::min(text.find_first_of(" \t"), text.size()));
  }
  text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
  return std::string(text);
}
}  // namespace

void Script::add(std::string_view name, Command command) {
  commands()[std::string(name)] = std::move(command);
}

bool Script::load(const std::string& file) {
  std::ifstream in(file);
  if (!in) return false;
  std::stringstream text;
  text << in.rdbuf();
  loadText(text.str(), file);
  return true;
}

void Script::loadText(std::string_view text, std::string file) {
  isPlaying = true;
  file_ = std::move(file);
  std::istringstream in{std::string(text)};
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    ++number;
    if (!line.empty() && line.back() == '\r') line.pop_back();
    const auto words = splitWords(line);
    if (words.empty() || words[0][0] == '#') continue;
    // Blank lines and comments may come before the start line, as they aren't stored. After any
    // stored line, "start X" is a command like others.
    if (lines_.empty() && startLayout_.empty() && words[0] == "start" && words.size() == 2)
      startLayout_ = words[1];
    else
      lines_.push_back({number, line});
  }
}

Script::Result Script::fail(const Line& line, std::string_view why) {
  error_ = fmt::format("{}:{}: {}\n  {}", file_, line.number, line.text, why);
  return Result::Failed;
}

Script::Result Script::step() {
  while (lineIndex_ < lines_.size()) {
    const Line& line = lines_[lineIndex_];
    // The first word exists, because `loadText` stores no blank lines.
    auto words = splitWords(line.text);
    const bool mayFail = words[0] == "try" && words.size() > 1;  // after a failure, the script continues
    if (mayFail) words.erase(words.begin());
    int nameLength = 2;  // words
    auto command = words.size() > 1 ? commands().find(words[0] + " " + words[1]) : commands().end();
    if (command == commands().end()) {
      nameLength = 1;
      command = commands().find(words[0]);
    }
    if (command == commands().end()) {
      std::string known;
      for (auto& [name, call] : commands()) known += (known.empty() ? "" : ", ") + name;
      return fail(line, "unknown command; there are: " + known);
    }
    // Set only once per command, so that `call_` carries over what the command changes in it
    // between steps.
    if (call_.isFirstStep) {
      startStep_ = clockNow().step;
      call_.arguments.assign(words.begin() + nameLength, words.end());
      call_.argumentText = textAfterWords(line.text, (mayFail ? 1 : 0) + nameLength);
    }
    call_.elapsed = double(clockNow().step - startStep_) * double(Clock::kStep);
    // Stays Failed when the command throws before it returns a result.
    Result result = Result::Failed;
    call_.error.clear();
    tryCall(file_ + ":" + std::to_string(line.number), [&] { result = command->second(call_); });
    if (result == Result::Failed && !mayFail)
      return fail(line,
                  call_.error.empty() ? "the command has thrown an exception: see the log" : call_.error);
    call_.isFirstStep = false;
    if (result == Result::Running) return Result::Running;
    // Also sets `isFirstStep` again, which makes the next line read its own arguments and start
    // time.
    call_ = {};
    ++lineIndex_;
  }
  return Result::Done;
}
