#pragma once
#include <map>
#include <string>
#include <string_view>

/// Texts by key, kept in one file of the data folder, for the owner's eyes only. Two games may share it: each
/// writes only what it has changed itself, and where a text is a JSON object only the members.
class StoredValues {
 public:
  explicit StoredValues(std::string file = "preferences.json") : file_(std::move(file)) {}
  /// "" when missing.
  std::string get(std::string_view key);
  void set(std::string_view key, std::string_view text);
  void remove(std::string_view key) { set(key, ""); }
  /// Only what differs from `text` has changed here. Else that is what was read, or last written; with "" the
  /// whole value is new.
  void compareWith(std::string_view key, std::string_view text);
  /// Writes what changed; without a change nothing is written. False when it cannot be written.
  bool flush();
  /// Reads anew at the next use; for tests.
  void forget();

 private:
  using Texts = std::map<std::string, std::string, std::less<>>;
  struct Value {
    std::string text, before;  // what differs has changed here
  };

  void load();
  /// What the file says now. False when it must not be replaced: it cannot be read, or not be put aside.
  bool read(Texts& texts) const;
  /// The file is damaged: no flush may bury what a person could still mend. False when it stays in its place.
  bool putAside() const;
  std::string path() const;
  std::string file_;
  std::map<std::string, Value, std::less<>> values_;
  bool loaded_ = false;
  bool untouchable_ = false;  // what the file held at the start is not known
};
StoredValues& storedValues();
