/*
 * Finds achievement progress by id, creating an entry with zero progress at the first request, and
 * converts the record to and from JSON text.
 */
#include "data/records/AchData.h"

#include "data/records/RecordJson.h"
#include "data/tables/play/AchievementData.h"

DD_Ach& AchData::Get_DD_Ach(const AchievementData& achievement) {
  return achs.try_emplace(Key(achievement.m_Id), DD_Ach{achievement.m_Id, 0, 0}).first->second;
}

void AchData::Clear() {
  // Keeps the entries, because references to them must stay valid.
  for (auto& [key, progress] : achs) progress = {progress.id, 0, 0};
  pendingUploads_.clear();
}

std::string AchData::ToJsonString() const {
  auto json = ToRecordJson(*this);
  // Added by hand, because the key isn't one of the `MEMBERS`.
  json["prefsKey"] = prefsKey;
  return RecordText(json);
}

std::vector<std::string> AchData::ReadJsonString(std::string_view text) {
  return ReadRecordText(text, *this);
}
