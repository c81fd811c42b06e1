#pragma once
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Knows which tables in the data folder are copies of built-in tables. At each login, the server compares
/// the tables in this folder with its own tables. So the game copies its built-in tables to the folder, and
/// downloads replace the copies. This class stores the digests of all copies. So a new version of the game
/// can replace old copies, but keeps downloads.
class BuiltInCopies {
 public:
  /// Returns whether a table in the data folder must be replaced: an earlier version of the game has copied
  /// it, and the built-in table has changed since then. `copy`, `builtIn`: the texts of the two tables.
  bool IsOutdated(std::string_view copy, std::string_view builtIn);
  /// Adds a copy for the next Write, which writes all copies together, because storing the list can be slow.
  void Add(std::string file, std::string builtIn);
  void Write();
  /// Call after a download. The server may send the text of an old built-in table. From now on, this text
  /// counts as a download.
  void OnDownloaded(std::string digest);
  void DiscardList() { isListLoaded_ = false; }  ///< the next use loads the list again

 private:
  void LoadList();
  bool StoreList() const;

  std::set<std::string, std::less<>> digests_;
  std::vector<std::pair<std::string, std::string>> pendingCopies_;  // files and their texts
  bool isListLoaded_ = false;
};
BuiltInCopies& builtInCopies();
