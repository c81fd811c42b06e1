#pragma once
#include <map>
#include <span>

#include "data/records/RWData.h"
#include "proto/Messages.h"

struct AchievementData;

/// Progress of one achievement. `state` is 3 x tier, one more when the tier's reward waits; 9: all done.
struct DD_Ach {
  int id = 0, state = 0, num = 0;
  MEMBERS(id, state, num)
};

class AchData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "AchData";

  std::map<std::string, DD_Ach> achs;  ///< by id in decimal; entries stay where they are
  MEMBERS(achs)

  static std::string Key(int id) { return std::to_string(id); }
  /// Adds it when it is new.
  DD_Ach& Get_DD_Ach(const AchievementData& achievement);
  void UpdateItem(const CCRecordItem& item);
  void UpdateData(const CCAchData& achievements);

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;
};
