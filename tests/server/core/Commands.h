#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Account;

/// A command from the server's standard input, typed by a person or sent by a script.
struct Command {
  std::vector<std::string> words;  ///< the values for the pattern's words in capitals; see `Commands`
  /// The player whom the command concerns: the player of the game that has sent it. For a command that a
  /// person types, the player who logged in last. May be null.
  std::shared_ptr<Account> player;

  /// A fault in the command. Its text is shown to the person or the script that has sent the command.
  class Error : public std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  Account& Player() const;  ///< throws `Error` without a player
  /// Return the value of `words[index]`. Throw `Error` if it isn't a number or a time.
  int64_t Number(size_t index) const;
  int64_t Time(size_t index) const;  ///< ms, from a word like "8s", "5m", "2h" or "1d"; "8" means 8 s
};

/// The commands that the server understands. In a pattern like "late CODE TIME", words in capitals stand for
/// any word. If the last word ends in "...", it stands for the rest of the line. Quotes hold several words
/// together.
class Commands {
 public:
  using CommandHandler = std::function<std::string(const Command&)>;  ///< returns the text to print

  /// Throws if the pattern exists already.
  void Add(const std::string& pattern, std::string description, CommandHandler handler);
  /// Returns the text to print. Throws `Command::Error` for an unknown command.
  std::string Execute(const std::string& line, std::shared_ptr<Account> player) const;

 private:
  struct Entry {
    std::vector<std::string> pattern;
    std::string text, description;  ///< `text`: the whole pattern, for the list of commands
    CommandHandler handler;
  };
  std::vector<Entry> entries_;
};
