#include "engine/play/Script.h"

#include <fmt/format.h>

#include <fstream>
#include <map>
#include <sstream>

#include "engine/base/Log.h"

namespace {
std::map<std::string, Script::Command, std::less<>>& commands() {
  static auto& map = *new std::map<std::string, Script::Command, std::less<>>;
  return map;
}

std::vector<std::string> wordsOf(const std::string& text) {
  std::istringstream in(text);
  std::vector<std::string> words;
  for (std::string word; in >> word;) words.push_back(word);
  return words;
}

std::string afterWords(std::string_view text, int count) {
  for (; count > 0; --count) {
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
  drives = true;
  file_ = std::move(file);
  std::istringstream in{std::string(text)};
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    ++number;
    if (!line.empty() && line.back() == '\r') line.pop_back();
    const auto words = wordsOf(line);
    if (words.empty() || words[0][0] == '#') continue;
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
  while (at_ < lines_.size()) {
    const Line& line = lines_[at_];
    auto words = wordsOf(line.text);
    const bool tries = words[0] == "try" && words.size() > 1;  // continues when the command fails
    if (tries) words.erase(words.begin());
    int named = 2;
    auto command = words.size() > 1 ? commands().find(words[0] + " " + words[1]) : commands().end();
    if (command == commands().end()) {
      named = 1;
      command = commands().find(words[0]);
    }
    if (command == commands().end()) {
      std::string known;
      for (auto& [name, call] : commands()) known += (known.empty() ? "" : ", ") + name;
      return fail(line, "unknown command; there are: " + known);
    }
    if (call_.first) {
      began_ = clockNow().step;
      call_.words.assign(words.begin() + named, words.end());
      call_.rest = afterWords(line.text, named + tries);
    }
    call_.since = double(clockNow().step - began_) * double(Clock::kStep);
    Result result = Result::Failed;
    call_.error = "it threw: see the log";
    guarded(file_ + ":" + std::to_string(line.number), [&] {
      call_.error.clear();
      result = command->second(call_);
    });
    if (result == Result::Failed && !tries)
      return fail(line, call_.error.empty() ? "it threw: see the log" : call_.error);
    call_.first = false;
    if (result == Result::Running) return Result::Running;
    call_ = {};
    ++at_;
  }
  return Result::Done;
}
