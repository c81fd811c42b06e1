#pragma once
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "data/records/RWData.h"
#include "proto/player.fwd.h"
#include "proto/shared.fwd.h"

struct AchievementData;

/// Progress of one achievement. `state` is 3 x the number of collected tiers, plus 1 while the next tier's
/// reward can be collected; 9: all tiers are collected.
struct DD_Ach {
  int id = 0, state = 0, num = 0;
  MEMBERS(id, state, num)
};

/// The player's achievements. They also make progress offline, so this record may be ahead of the server's
/// record. After a login, the higher progress of the two is used. Only for the win streak, the server's
/// number counts, unless the server doesn't know the last match.
class AchData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "AchData";

  std::map<std::string, DD_Ach> achs;  ///< by id in decimal; references to entries stay valid
  MEMBERS(achs)

  static std::string Key(int id) { return std::to_string(id); }
  /// Returns the player's progress. Adds an entry for a new achievement.
  DD_Ach& Get_DD_Ach(const AchievementData& achievement);
  void UpdateItem(const CCRecordItem& item);  ///< takes exactly the server's values
  void UpdateData(const CCAchData& achievements);
  /// Returns the ids whose progress the server doesn't know yet, and clears their list.
  std::set<int> TakePendingUploads() { return std::exchange(pendingUploads_, {}); }
  void AddPendingUpload(int id) { pendingUploads_.insert(id); }
  /// Resets all progress, for another player.
  void Clear();

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;

 private:
  std::set<int> pendingUploads_;
};
