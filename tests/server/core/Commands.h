#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Account;

/// A command from the server's standard input, typed by a person or sent by a script.
struct Command {
  std::vector<std::string> words;  ///< the values for the words in capitals
  /// The player whom the command concerns: of the game that has sent it, otherwise the one who logged in
  /// last. May be null.
  std::shared_ptr<Account> player;

  /// A fault in the command. Its text is shown to the person or the script that has sent the command.
  class Error : public std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  Account& Player() const;            ///< throws without a player
  int64_t Number(size_t word) const;  ///< throws if the word isn't a number
  /// Returns a time in ms. The word is "8s", "5m", "2h" or "1d"; a plain number means seconds.
  int64_t Time(size_t word) const;
};

/// The commands that the server understands. In a pattern like "late CODE TIME", words in capitals stand for
/// any word. If the last word ends in "...", it stands for the rest of the line. Quotes hold several words
/// together.
class Commands {
 public:
  using CommandHandler = std::function<std::string(const Command&)>;  ///< returns the text to print

  /// Throws if the pattern exists already.
  void Add(const std::string& pattern, std::string description, CommandHandler handler);
  /// Throws `Command::Error` for an unknown command.
  std::string Execute(const std::string& line, std::shared_ptr<Account> player) const;

 private:
  struct Entry {
    std::vector<std::string> pattern;
    std::string text, description;
    CommandHandler handler;
  };
  std::vector<Entry> entries_;
};
