#pragma once
#include <map>
#include <memory>
#include <string>

#include "server/house/Account.h"
#include "server/house/Season.h"

using People = std::map<std::string, std::shared_ptr<Account>>;  ///< by id

/// Where the house keeps its accounts: a file for each, readable, and written whole. Without a folder nothing
/// is kept.
class Store {
 public:
  /// What the house itself has to remember.
  struct Notes {
    int64_t nextId = 10001;         ///< no id is given twice
    int64_t ahead = 0;              ///< how far the clock has jumped
    int64_t day = 0;                ///< the last one that came
    std::map<int, Season> seasons;  ///< those that were ordered, by activity
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Notes, nextId, ahead, day, seasons)
    bool operator==(const Notes&) const = default;
  };

  explicit Store(std::string folder);

  People Load();
  /// Writes what has changed.
  void Save(const People& accounts);

  Notes notes;

 private:
  struct Written {
    std::string player, states;
    bool operator==(const Written&) const = default;
  };

  std::string folder_;
  std::map<std::string, Written> written_;
  Notes writtenNotes_;
};
