#pragma once
#include <map>
#include <memory>
#include <string>

#include "server/core/Account.h"
#include "server/core/Season.h"

using AccountsById = std::map<std::string, std::shared_ptr<Account>>;

/// Stores the accounts, each in a readable file of its own. Without a folder, nothing is stored.
class Store {
 public:
  /// What the server stores besides the accounts.
  struct GeneralData {
    int64_t nextId = 10001;         ///< id of the next new account
    int64_t ahead = 0;              ///< ms by which the clock is ahead of the machine's
    int64_t day = 0;                ///< number of the last day that has begun, see `ServerClock::Day`
    std::map<int, Season> seasons;  ///< festival times that commands have changed, by activity
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GeneralData, nextId, ahead, day, seasons)
    bool operator==(const GeneralData&) const = default;
  };

  explicit Store(std::string folder);

  AccountsById Load();
  /// Writes what has changed.
  void Save(const AccountsById& accounts);

  GeneralData general;

 private:
  /// The last saved data of an account: `player` as protobuf bytes, `states` as JSON.
  struct SavedAccount {
    std::string player, states;
    bool operator==(const SavedAccount&) const = default;
  };

  std::string folder_;
  std::map<std::string, SavedAccount> savedAccounts_;
  GeneralData savedGeneral_;
};
