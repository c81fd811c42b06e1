#pragma once
#include <set>
#include <string>
#include <string_view>

/// Built-in tables are copied into the data folder, where downloads replace them and from where the server
/// learns what the player has. This remembers the digests of all that was ever copied, so that a new version
/// of the game can tell its forerunner's copies, which it replaces, from downloads, which stay.
class BuiltInCopies {
 public:
  /// Whether the text was copied from an earlier version of the game.
  bool IsOutdated(std::string_view copy, std::string_view builtIn);
  bool Write(const std::string& file, std::string_view builtIn);
  /// The server may go back to a text that the game once had built in: as a download it stays.
  void Downloaded(std::string digest);
  void Forget() { loaded_ = false; }

 private:
  void Load();
  bool Store() const;

  std::set<std::string, std::less<>> digests_;
  bool loaded_ = false;
};
BuiltInCopies& builtInCopies();
