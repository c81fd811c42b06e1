#pragma once
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Built-in tables are copied into the data folder, where downloads replace them and from where the server
/// learns what the player has. This remembers the digests of all that was ever copied, so that a new version
/// of the game can tell its forerunner's copies, which it replaces, from downloads, which stay.
class BuiltInCopies {
 public:
  /// Whether the text was copied from an earlier version of the game.
  bool IsOutdated(std::string_view copy, std::string_view builtIn);
  /// Copied with the next Write: all at once, for the disk may take its time over each change of the list.
  void Add(std::string file, std::string builtIn);
  void Write();
  /// The server may go back to a text that the game once had built in: as a download it stays.
  void Downloaded(std::string digest);
  void Forget() { loaded_ = false; }

 private:
  void Load();
  bool StoreList() const;

  std::set<std::string, std::less<>> digests_;
  std::vector<std::pair<std::string, std::string>> fresh_;  // files and their texts
  bool loaded_ = false;
};
BuiltInCopies& builtInCopies();
