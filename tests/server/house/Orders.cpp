/*
 * Turns a typed line into a call of the handler whose pattern fits. Words splits line and pattern
 * alike, Match compares them word by word and collects what stands in the places, and Execute
 * picks the best pattern and hands these words over in an Order. Handlers then read them with
 * Number and Time, which throw an Order::Error where the text doesn't fit.
 */
#include "server/house/Orders.h"

#include <algorithm>
#include <charconv>
#include <iomanip>
#include <sstream>

#include "server/house/Account.h"

namespace {

std::vector<std::string> Words(const std::string& line) {
  std::istringstream in(line);
  std::vector<std::string> words;
  // Quoted text becomes one word without its quotes, so `gift "New lamps"` gives two words. A pair
  // of empty quotes gives an empty word.
  for (std::string word; in >> std::quoted(word);) words.push_back(word);
  return words;
}

bool IsPlace(const std::string& word) { return !word.empty() && word[0] >= 'A' && word[0] <= 'Z'; }

/// Returns the words in the places of the pattern's capitals, or nothing if the line doesn't match.
std::optional<std::vector<std::string>> Match(const std::vector<std::string>& pattern,
                                              const std::vector<std::string>& words) {
  // A last word with "..." has to begin with a capital too, because the rest of the line is
  // appended to the last place found.
  const bool takesRest = !pattern.empty() && pattern.back().ends_with("...");
  if (words.size() < pattern.size() || (words.size() > pattern.size() && !takesRest)) return {};
  std::vector<std::string> places;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (!IsPlace(pattern[i]) && pattern[i] != words[i]) return {};
    if (IsPlace(pattern[i])) places.push_back(words[i]);
  }
  // With the pattern "say NAME TEXT...", the line "say Bo a b c" gives "Bo" and "a b c". At least
  // one word must stand for the rest.
  for (size_t i = pattern.size(); i < words.size(); ++i) places.back() += " " + words[i];
  return places;
}

}  // namespace

Account& Order::Player() const {
  if (!player) throw Error("nobody is here");
  return *player;
}

// `word` counts the places, not the words of the line. The whole text must be a number, so "12x"
// throws, as does one too large for 64 bits.
int64_t Order::Number(size_t word) const {
  const auto& text = words.at(word);
  int64_t number = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
  if (read.ec != std::errc() || read.ptr != text.data() + text.size()) throw Error("no number: " + text);
  return number;
}

int64_t Order::Time(size_t word) const {
  const auto& text = words.at(word);
  double number = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
  // What follows the number is the unit: "1.5h" leaves "h" and gives 1.5 * 3600 * 1000 = 5400000
  // ms. Negative times and unknown units end in the error.
  const std::string unit(read.ptr, text.data() + text.size());
  for (const auto& [name, seconds] :
       {std::pair("", 1), std::pair("s", 1), std::pair("m", 60), std::pair("h", 3600), std::pair("d", 86400)})
    if (read.ec == std::errc() && unit == name && number >= 0) return int64_t(number * seconds * 1000);
  throw Error("no time: " + text);
}

void Orders::Add(const std::string& pattern, std::string what, CommandHandler obey) {
  // Compares the text only: two patterns that differ just in the names of their places are both
  // accepted.
  if (std::any_of(known_.begin(), known_.end(), [&](const auto& order) { return order.text == pattern; }))
    throw std::logic_error("two features obey \"" + pattern + "\"");
  known_.push_back({Words(pattern), pattern, std::move(what), std::move(obey)});
  // The order serves the help list, and also decides ties in Execute.
  std::sort(known_.begin(), known_.end(), [](const auto& a, const auto& b) { return a.text < b.text; });
}

std::string Orders::Execute(const std::string& line, std::shared_ptr<Account> player) const {
  const auto words = Words(line);
  if (words.empty()) return "";
  // Comes before the search, so a pattern that begins with "help" would never be reached.
  if (words[0] == "help") {
    std::ostringstream all;
    for (const auto& order : known_)
      all << std::left << std::setw(28) << order.text << " " << order.what << "\n";
    return all.str();
  }
  // The pattern with the fewest capitals wins: "opponent ai" before "opponent NAME"
  const Known* best = nullptr;
  // Only strictly fewer places replace the best so far; in a tie the first by text stays.
  for (const auto& order : known_)
    if (Match(order.pattern, words) &&
        (!best || std::count_if(order.pattern.begin(), order.pattern.end(), IsPlace) <
                      std::count_if(best->pattern.begin(), best->pattern.end(), IsPlace)))
      best = &order;
  if (!best) throw Order::Error("nobody understands \"" + line + "\"; try help");
  return best->obey({*Match(best->pattern, words), std::move(player)});
}
