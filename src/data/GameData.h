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
  std::unique_ptr<Records> records_;  // owns the objects that the references below refer to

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
  /// Writes the stored values to the disk, without the latest changes in the records. Returns the same as
  /// Save.
  bool SaveFlush();
  bool IsSaved() const { return isSaved_; }   ///< the last write succeeded
  static inline Notice<> onSaveStateChanged;  ///< IsSaved() has changed

  /// Returns null for an unknown table.
  ConfigData* GetConfigData(const std::string& name) const;
  /// Loads a table again after its download. `fileName`: the table's name, with or without ".txt".
  void ReloadData(std::string fileName);
  /// A table was loaded again. This can happen while a list shows its rows.
  static inline Notice<> onReloaded;

  // The account that this device logs in with.
  std::string GetUUID() const;
  std::string GetToken() const;
  /// Returns whether the next login must request a new guest account.
  bool IsCreateUUID() const;
  void UpdateCurrPlayer(const std::string& id, const std::string& token, const std::string& fbId);
  /// Uses the guest account that another running copy of the game has stored. So two copies that are started
  /// together on a new device share one account. Returns false if no account is stored, or if this copy
  /// already has an account.
  bool UseStoredGuest();
  /// `isNew`: the guest account has been linked to Facebook. So this device has no guest account any more.
  void SwitchToFacebookPlayer(const std::string& id, const std::string& token, const std::string& fbId,
                              bool isNew);
  void SwitchToGuestPlayer();
  /// Clears the player's records after the server has deleted the account.
  void DeleteCurruntAccountData();

  bool IsAdFree() const;
  /// Records who has won the match that has just ended. `isSelf`: the player at this device.
  void SetWinner(bool isSelf);

  /// Loads everything from the disk again, like a new process; for tests.
  static void Restart();

 private:
  GameData();
  void LoadRecords();
  void LoadTables();
  void InitData();
  /// Stores the accounts for the next Save or SaveFlush. Call after a change of the account or its token.
  void SaveIdentities() const;

  bool isSaved_ = true;
  std::vector<std::unique_ptr<ConfigData>> tables_;  ///< in the order in which they load
};
