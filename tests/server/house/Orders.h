#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Account;

/// A line on the house's standard input, typed by a person or sent by a script.
struct Order {
  std::vector<std::string> words;   ///< what stands where the pattern has capitals
  std::shared_ptr<Account> player;  ///< whom it concerns: the sending game's, else who came last; may be null

  /// Whoever reads this order sees it: a fault in the order, in words.
  class Error : public std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  Account& Player() const;            ///< throws when nobody is here
  int64_t Number(size_t word) const;  ///< throws when it is none
  int64_t Time(size_t word) const;    ///< "8s", "5m", "2h", "1d"; plain numbers are seconds. In ms
};

/// What the house does on demand. Patterns read like "late CODE TIME": words in capitals stand for others, a
/// last one that ends in "..." for the rest of the line. Quotes hold several words together.
class Orders {
 public:
  using CommandHandler = std::function<std::string(const Order&)>;  ///< returns what to tell, often nothing

  /// Throws when the pattern is taken.
  void Add(const std::string& pattern, std::string what, CommandHandler obey);
  /// Throws `Order::Error` for a line that nobody understands.
  std::string Execute(const std::string& line, std::shared_ptr<Account> player) const;

 private:
  struct Known {
    std::vector<std::string> pattern;
    std::string text, what;
    CommandHandler obey;
  };
  std::vector<Known> known_;
};
