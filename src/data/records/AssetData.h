#pragma once
#include <map>

#include "data/records/RWData.h"
#include "proto/player.fwd.h"

struct CueData;
struct TableData;

/// An owned cue.
struct DD_Cue {
  int id = 0;
  int durability = 0;  ///< shots left; -1: unlimited
  bool autoCharge = false;
  int64_t left_use_time = 0;  ///< no effect
  int use_times = 0, win_times = 0;
  int level = 0;
  MEMBERS(id, durability, autoCharge, left_use_time, use_times, win_times, level)
};
struct DD_Table {
  int id = 0;
  int64_t left_use_time = 0;  ///< -1: permanent
  MEMBERS(id, left_use_time)
};
struct DD_Box {
  int id = 0, num = 0;
  MEMBERS(id, num)
};
struct DD_Fragment {
  int id = 0, num = 0;
  MEMBERS(id, num)
};

/// The items that a player owns. Each list from the server replaces the list here.
class AssetData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "AssetData";

  std::map<std::string, DD_Cue> cues;  ///< by id in decimal, like the other maps
  std::map<std::string, DD_Table> tables;
  std::map<std::string, DD_Box> boxes;
  std::map<std::string, DD_Fragment> framgents;
  std::vector<int> avatarIds, avatarFrameIds;
  int freeSpinTimes = 0, medal = 0, festival_spin_times = 0;
  MEMBERS(cues, tables, boxes, framgents, avatarIds, avatarFrameIds, freeSpinTimes, medal,
          festival_spin_times)

  /// True for the record of the player at this device. Only then do changes of a cue's durability update the
  /// text in the shop.
  bool isOwn = false;

  static std::string Key(int id) { return std::to_string(id); }

  /// Adds the items that every player has from the start: the first cue and table 0.
  void InitData();
  void AddCue(const CueData& cue);
  void AddTable(int id);
  void AddBox(int id);
  void AddFragment(int id);
  void AddAvatar(int id);
  void AddAvatarFrame(int id);

  void UpdateData(const CCAssetData& assets);
  void UpdateCue(const CCCueData& cue);

  bool IsOwnCue(int cueId) const { return cues.contains(Key(cueId)); }
  bool IsOwnCue(const CueData& cue) const;
  int CueCount() const { return int(cues.size()); }
  /// Returns null if the player doesn't own the cue.
  DD_Cue* Get_DDCue(int cueId);
  const DD_Cue* Get_DDCue(int cueId) const;
  /// Returns the number of shots left; for a cue that the player doesn't own, the shots of a full charge.
  int GetDurability(const CueData& cue) const;
  bool IsCueDurabilityEnough(int cueId) const;
  bool IsCueAutoCharge(const CueData& cue) const;
  /// Returns whether the player has enough pieces to make the cue.
  bool IsCanCompose(const CueData& cue) const;

  void UseDurability(int cueId);  ///< counts one shot
  void FullDurability(const CueData& cue);
  void SetCueAutoCharge(const CueData& cue, bool on);

  bool IsOwnTable(int tableId) const { return tables.contains(Key(tableId)); }
  bool IsOwnTable(const TableData& table) const;
  int GetBoxNum(int id) const;  ///< `id`: kind of cue box, 0 to 2
  int GetFragmentNum(int id) const;
  bool HasOwnBox() const;
  bool IsOwnAvatar(int id) const;
  bool IsOwnAvatarFrame(int id) const;
  int AvatarCount() const { return int(avatarIds.size()); }

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;

 private:
  void UpdateDurabilityText(const DD_Cue& cue) const;
};
