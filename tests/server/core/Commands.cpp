/*
 * Finds the handler for a typed line and runs it. Features register patterns with `Add`; `Execute`
 * splits the line into words, compares them with every pattern and hands the best handler a
 * `Command` with the words that stood for placeholders. The handler can read these by index
 * through `Number` and `Time`. Input that doesn't fit ends in `Command::Error`.
 */
#include "server/core/Commands.h"

#include <algorithm>
#include <charconv>
#include <iomanip>
#include <sstream>

#include "server/core/Account.h"

namespace {

std::vector<std::string> Words(const std::string& line) {
  std::istringstream in(line);
  std::vector<std::string> words;
  for (std::string word; in >> std::quoted(word);) words.push_back(word);
  return words;
}

// Only the first letter counts, so a fixed word of a pattern must not begin with a capital.
bool IsPlaceholder(const std::string& word) { return !word.empty() && word[0] >= 'A' && word[0] <= 'Z'; }

/// Returns the values for the pattern's words in capitals, or nothing if the line doesn't match.
std::optional<std::vector<std::string>> Match(const std::vector<std::string>& pattern,
                                              const std::vector<std::string>& words) {
  const bool lastTakesRest = !pattern.empty() && pattern.back().ends_with("...");
  if (words.size() < pattern.size() || (words.size() > pattern.size() && !lastTakesRest)) return {};
  std::vector<std::string> values;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (!IsPlaceholder(pattern[i]) && pattern[i] != words[i]) return {};
    if (IsPlaceholder(pattern[i])) values.push_back(words[i]);
  }
  // For the pattern "say TEXT..." and the line "say a b c", `values` holds "a" and grows to "a b
  // c". This needs a value to append to, so the word with the dots must be a placeholder.
  for (size_t i = pattern.size(); i < words.size(); ++i) values.back() += " " + words[i];
  return values;
}

}  // namespace

Account& Command::Player() const {
  if (!player) throw Error("no player has logged in yet");
  return *player;
}

int64_t Command::Number(size_t index) const {
  const auto& text = words.at(index);
  int64_t number = 0;
  const auto parsed = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole word must be read: "12a" stops at "a" and is refused, as is a number too large for
  // 64 bits.
  if (parsed.ec != std::errc() || parsed.ptr != text.data() + text.size())
    throw Error("this is not a number: " + text);
  return number;
}

int64_t Command::Time(size_t index) const {
  const auto& text = words.at(index);
  double number = 0;
  const auto parsed = std::from_chars(text.data(), text.data() + text.size(), number);
  const std::string unit(parsed.ptr, text.data() + text.size());
  // "1.5h" gives the number 1.5 and the unit "h", so 1.5 * 3600 * 1000 = 5400000 ms. A bare number
  // means seconds.
  for (const auto& [name, seconds] :
       {std::pair("", 1), std::pair("s", 1), std::pair("m", 60), std::pair("h", 3600), std::pair("d", 86400)})
    if (parsed.ec == std::errc() && unit == name && number >= 0) return int64_t(number * seconds * 1000);
  throw Error("this is not a time like 8s, 5m, 2h or 1d: " + text);
}

void Commands::Add(const std::string& pattern, std::string description, CommandHandler handler) {
  if (std::any_of(entries_.begin(), entries_.end(), [&](const auto& entry) { return entry.text == pattern; }))
    throw std::logic_error("two features add the command \"" + pattern + "\"");
  entries_.push_back({Words(pattern), pattern, std::move(description), std::move(handler)});
  std::sort(entries_.begin(), entries_.end(), [](const auto& a, const auto& b) { return a.text < b.text; });
}

std::string Commands::Execute(const std::string& line, std::shared_ptr<Account> player) const {
  const auto words = Words(line);
  if (words.empty()) return "";
  if (words[0] == "help") {
    constexpr int kColumnWidth = 28;  // most patterns are shorter
    std::ostringstream all;
    for (const auto& entry : entries_)
      all << std::left << std::setw(kColumnWidth) << entry.text << " " << entry.description << "\n";
    return all.str();
  }
  // If several patterns match, the pattern with the fewest placeholders is meant. So "opponent ai" doesn't
  // mean "opponent NAME".
  const auto countPlaceholders = [](const Entry& entry) {
    return std::count_if(entry.pattern.begin(), entry.pattern.end(), IsPlaceholder);
  };
  // With equal counts, the first pattern in sorted order wins, as `Add` keeps the entries sorted.
  const Entry* best = nullptr;
  for (const auto& entry : entries_)
    if (Match(entry.pattern, words) && (!best || countPlaceholders(entry) < countPlaceholders(*best)))
      best = &entry;
  if (!best) throw Command::Error("unknown command \"" + line + "\"; \"help\" lists all commands");
  // `best` has matched above, so the second `Match` has a value. `player` may be null; `Player`
  // then throws if a handler asks for it.
  return best->handler({*Match(best->pattern, words), std::move(player)});
}
