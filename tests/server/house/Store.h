#pragma once
#include <map>
#include <memory>
#include <string>

#include "server/house/Account.h"
#include "server/house/Season.h"

using People = std::map<std::string, std::shared_ptr<Account>>;  ///< by id

/// Stores the accounts, each in a readable file of its own. Without a folder, nothing is stored.
class Store {
 public:
  /// What the server stores besides the accounts.
  struct Notes {
    int64_t nextId = 10001;         ///< id of the next new account
    int64_t ahead = 0;              ///< ms that the clock has jumped ahead
    int64_t day = 0;                ///< the last day that has begun
    std::map<int, Season> seasons;  ///< festival times that commands have changed, by activity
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
