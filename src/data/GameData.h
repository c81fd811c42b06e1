#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/base/Notice.h"

class AchData;
class AssetData;
class ConfigData;
class FacebookPlayerInfo;
class GuestPlayerInfo;
class NetData;
class PlayerData;
class PoolData;
class SettingData;
struct RunningData;

/// All data of the game: the configuration tables, the player's records, the running match and the state of
/// the connection. Include the headers of the records that you use. Main thread only.
class GameData {
  struct Records;
  std::unique_ptr<Records> records_;  // what the references below refer to

 public:
  /// Loads everything at the first call.
  static GameData& Instance();
  static void Load() { Instance(); }

  // Stored with Save.
  GuestPlayerInfo& GuestPlayer;
  FacebookPlayerInfo& FacebookPlayer;
  AssetData& assetData;
  SettingData& settingData;
  PlayerData& playerData;
  AchData& achData;
  // Not stored: new at each start.
  bool IsUsingFacebookPlayer = false;
  RunningData& runningData;
  PoolData& poolData;
  NetData& netData;

  ~GameData();

  /// Writes the changes in the six records above to the disk. Returns false if that fails; the next call
  /// tries again.
  bool Save();
  bool SaveFlush();
  bool IsSaved() const { return saved_; }     ///< the last write succeeded
  static inline Notice<> onSaveStateChanged;  ///< IsSaved() has changed

  /// Null for an unknown table.
  ConfigData* GetConfigData(const std::string& name) const;
  /// Loads a table again after a download of "<table>.txt".
  void ReloadData(std::string fileName);
  static inline Notice<> onReloaded;  ///< a table was loaded again, at any time: open lists must refresh

  // The account that this device logs in with.
  std::string GetUUID() const;
  std::string GetToken() const;
  /// Whether the server must make a new guest account.
  bool IsCreateUUID() const;
  void UpdateCurrPlayer(const std::string& id, const std::string& token, const std::string& fbId);
  /// Takes over the guest account that another running copy of the game has stored, so that two copies
  /// started for the first time together share one account. Returns false if there is none, or if this copy
  /// has an account already.
  bool TakeStoredGuest();
  void SwitchToFacebookPlayer(const std::string& id, const std::string& token, const std::string& fbId,
                              bool isNew);
  void SwitchToGuestPlayer();
  /// Clears the player's records after the server has deleted the account.
  void DeleteCurruntAccountData();

  bool IsAdFree() const;
  /// Stores who has won the match that has just ended.
  void SetWinner(bool isSelf);

  /// Loads everything from the disk again, like a new process; for tests.
  static void Restart();

 private:
  GameData();
  void LoadRecords();
  void LoadTables();
  void InitData();
  /// Saves the accounts, after another account or a new token has been taken.
  void SaveIdentities() const;

  bool saved_ = true;
  std::vector<std::unique_ptr<ConfigData>> tables_;  ///< in the order in which they load
};
