#pragma once
#include <map>
#include <string>
#include <string_view>

/// Stores texts by key in a file of the data folder, which only the file's owner can read. Several running
/// copies of the game may share the file: each writes only the texts that it has changed, and those that are
/// missing in the file. If a changed text is a JSON object, only its changed members are written.
class StoredValues {
 public:
  /// `file`: a name in the data folder, or an absolute path.
  explicit StoredValues(std::string file = "preferences.json") : file_(std::move(file)) {}
  /// Returns "" when the key is missing.
  std::string get(std::string_view key);
  void set(std::string_view key, std::string_view text);
  void remove(std::string_view key) { set(key, ""); }
  /// Sets the text that `flush` compares the value with, to find out what has changed. Without this call,
  /// `flush` compares with the text that was last read or written. With "", the whole value counts as
  /// changed.
  void setComparisonText(std::string_view key, std::string_view text);
  /// Writes the changes, if there are any. Returns false when the file can't be written.
  bool flush();
  /// Drops all values, so that the next call reads the file again. For tests.
  void clearCache();

 private:
  using Texts = std::map<std::string, std::string, std::less<>>;
  struct Value {
    std::string text;
    std::string oldText;  // `flush` writes the differences between this text and `text`
  };

  void load();
  /// Reads the file. Returns false when the file must not be replaced: it can't be read, or it is damaged and
  /// can't be renamed.
  bool read(Texts& texts) const;
  /// Renames a damaged file, so that `flush` doesn't overwrite what a person could still repair. Returns
  /// false when that fails.
  bool renameDamagedFile() const;
  std::string path() const;
  std::string file_;
  std::map<std::string, Value, std::less<>> values_;
  bool loaded_ = false;
  bool mustNotReplaceFile_ = false;  // the file couldn't be read at the start, so `flush` must not replace it
};
/// Returns the values that the game itself stores.
StoredValues& storedValues();
