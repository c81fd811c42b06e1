#pragma once
#include <map>
#include <string>
#include <string_view>

/// Texts by key, kept in one file of the data folder, for the owner's eyes only.
class StoredValues {
 public:
  explicit StoredValues(std::string file = "preferences.json") : file_(std::move(file)) {}
  /// "" when missing.
  std::string get(std::string_view key);
  void set(std::string_view key, std::string_view text);
  void remove(std::string_view key);
  /// Writes what changed; without a change nothing is written. False when it cannot be written.
  bool flush();
  /// Reads anew at the next use; for tests.
  void forget();

 private:
  void load();
  /// The file is damaged: no flush may bury what a person could still mend. False when it stays in its place.
  bool putAside() const;
  std::string path() const;
  std::string file_;
  std::map<std::string, std::string, std::less<>> values_;
  bool loaded_ = false, changed_ = false;
  bool untouchable_ = false;  // the file cannot be read, or not be put aside
};
StoredValues& storedValues();
