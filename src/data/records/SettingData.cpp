/*
 * Resets the first-loading flags when the game version rises, and turns the settings into stored
 * JSON text and back.
 */
#include "data/records/SettingData.h"

#include <algorithm>

#include "data/downloads/VersionMgr.h"
#include "data/records/RecordJson.h"

void SettingData::CheckVersion() {
  constexpr std::string_view version = VersionMgr::CLIENT_VERSION;
  if (PrevClientVersionCode >= version) return;
  newVersionFirstLoadingStart = newVersionFirstLoadingFinish = false;
  PrevClientVersionCode = version;
}

std::string SettingData::ToJsonString() const {
  auto json = ToRecordJson(*this);
  // `prefsKey` isn't among the MEMBERS, so it is added here; reading looks up member names only
  // and skips it.
  json["prefsKey"] = prefsKey;
  return RecordText(json);
}

std::vector<std::string> SettingData::ReadJsonString(std::string_view text) {
  auto faults = ReadRecordText(text, *this);
  helpItemTipId = std::max(helpItemTipId, 0);  // the position of the next tip must be valid
  return faults;
}
