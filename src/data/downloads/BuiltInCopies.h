#pragma once
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Knows which tables in the data folder are copies of built-in tables. The game copies its built-in tables
/// there, downloads replace them, and a login sends the server the folder's list. This class stores the
/// digests of all copies. So a new version of the game replaces the copies of the version before, and keeps
/// downloads.
class BuiltInCopies {
 public:
  /// Whether the text is a copy from an earlier version of the game.
  bool IsOutdated(std::string_view copy, std::string_view builtIn);
  /// Adds a copy for the next Write. All are written together, because storing the list can be slow.
  void Add(std::string file, std::string builtIn);
  void Write();
  /// Call after a download. The server may send a text that was built in once: as a download it is kept.
  void Downloaded(std::string digest);
  void Forget() { loaded_ = false; }

 private:
  void Load();
  bool StoreList() const;

  std::set<std::string, std::less<>> digests_;
  std::vector<std::pair<std::string, std::string>> fresh_;  // to be copied: files and their texts
  bool loaded_ = false;
};
BuiltInCopies& builtInCopies();
