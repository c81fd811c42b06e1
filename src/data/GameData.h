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

/// All the game knows: the configuration tables, the player's records, the running match, the connection.
/// Sources include the records that they use. Main thread only.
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
  // Fresh with each start.
  bool IsUsingFacebookPlayer = false;
  RunningData& runningData;
  PoolData& poolData;
  NetData& netData;

  ~GameData();

  /// Writes what has changed in the six records to the disk. False when it refuses them; they then stay in
  /// memory for the next try.
  bool Save();
  bool SaveFlush();
  bool IsSaved() const { return saved_; }  ///< the last try reached the disk
  static inline Notice<> onSaved;          ///< that has changed

  /// Null for an unknown table.
  ConfigData* GetConfigData(const std::string& name) const;
  /// After a download of "<table>.txt".
  void ReloadData(std::string fileName);
  static inline Notice<> onReloaded;  ///< it may come at any time: open lists follow

  // The identity that logs in.
  std::string GetUUID() const;
  std::string GetToken() const;
  /// Whether the server must make a new guest account.
  bool IsCreateUUID() const;
  void UpdateCurrPlayer(const std::string& id, const std::string& token, const std::string& fbId);
  /// A second game that was started for the first time together with this one may have got an account
  /// already: then both play that one. False without one, or when somebody plays here.
  bool TakeStoredGuest();
  void SwitchToFacebookPlayer(const std::string& id, const std::string& token, const std::string& fbId,
                              bool isNew);
  void SwitchToGuestPlayer();
  /// After the server has deleted the account.
  void DeleteCurruntAccountData();

  bool IsAdFree() const;
  /// The running match is over: for everybody who asks later.
  void SetWinner(bool isSelf);

  /// Starts anew from what is stored, as a new process would; for tests.
  static void Restart();

 private:
  GameData();
  void LoadRecords();
  void LoadTables();
  void InitData();
  /// Another account plays here, or the same one with a new token.
  void SaveIdentities() const;

  bool saved_ = true;
  std::vector<std::unique_ptr<ConfigData>> tables_;  ///< in the order in which they load
};
