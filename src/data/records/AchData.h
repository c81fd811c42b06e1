#pragma once
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "data/records/RWData.h"
#include "proto/player.fwd.h"
#include "proto/shared.fwd.h"

struct AchievementData;

/// Progress of one achievement. `state` is 3 x tier, one more when the tier's reward waits; 9: all done.
struct DD_Ach {
  int id = 0, state = 0, num = 0;
  MEMBERS(id, state, num)
};

/// What the player has achieved. It counts without a line too, so at a login the further one of both records
/// holds.
class AchData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "AchData";

  std::map<std::string, DD_Ach> achs;  ///< by id in decimal; entries stay where they are
  MEMBERS(achs)

  static std::string Key(int id) { return std::to_string(id); }
  /// Adds it when it is new.
  DD_Ach& Get_DD_Ach(const AchievementData& achievement);
  void UpdateItem(const CCRecordItem& item);  ///< exactly as the server says
  void UpdateData(const CCAchData& achievements);
  /// The ids of which the server has yet to hear.
  std::set<int> TakeAhead() { return std::exchange(ahead_, {}); }
  void StaysAhead(int id) { ahead_.insert(id); }
  /// Another player begins with nothing.
  void Clear();

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;

 private:
  std::set<int> ahead_;
};
