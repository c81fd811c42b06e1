/*
 * Evaluates the player's record, builds the profile texts and writes the record as JSON. Waiting
 * times are measured against the server's clock, because the stored times are in server time.
 * `UpdateSelf` takes its numbers from the records in `GameData`, so its texts are right only for
 * the player at this device.
 */
#include "data/records/PlayerData.h"

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/RecordJson.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/items/CueData.h"

bool OtherData::HasDailyBounsNotGet() const {
  return std::ranges::count(dailyBouns_States, Var::DAILYBOUNS_UNREWARD) > 0;
}

// The coins are ready at the end time itself: 0 ms left passes, 1 ms left doesn't.
bool OtherData::IsFreeCoinEnable() const { return TimeUtil::isServerTimeValid && LeftFreeCoinTime() < 1; }

int64_t OtherData::LeftFreeCoinTime() const {
  constexpr int64_t kUnknownTimeMs = 60000;
  return TimeUtil::isServerTimeValid ? free_coin_end_time - TimeUtil::CurrentTimeMills_Server()
                                     : kUnknownTimeMs;
}

int OtherData::GetFreeSpinSpecialOfferProgressTimes() const {
  const int interval = ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL;
  // The check prevents a division by zero. With an interval of 5, 12 spins give 2.
  return interval > 0 ? playFreeSpinTimes % interval : 0;
}

float OtherData::GetFreeSpinSpecialOfferProgress() const {
  const int interval = ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL;
  // Handled separately, because the division below would have the divisor 0.
  if (interval == 1) return 1;  // an offer follows after each spin
  // The count runs from 0 to `interval` - 1, so dividing by `interval` - 1 reaches 1. With an
  // interval of 5, 7 spins give 2 / 4 = 0.5 and 9 spins give 4 / 4 = 1.
  return interval > 1 ? float(GetFreeSpinSpecialOfferProgressTimes()) / float(interval - 1) : 0;
}

void OtherStatisData::UpdateSelf() {
  const auto& data = GameData::Instance();
  avatarNum = std::to_string(data.assetData.AvatarCount()) + " / " + std::to_string(Var::AVATAR_NUM);
  // The fixed number is used while the cue data is empty.
  const int cues = CueData::Datas().empty() ? Var::CUE_NUM : CueData::Datas().size();
  cueNum = std::to_string(data.assetData.CueCount()) + " / " + std::to_string(cues);
  const auto* cue = data.assetData.Get_DDCue(data.playerData.cue_id);
  SetCueTexts(cue ? cue->use_times : 0, cue ? cue->win_times : 0);
}

void OtherStatisData::SetCueTexts(int used, int won) {
  curCueUserTimes = "Used: " + std::to_string(used);
  // The cast drops the fraction: 2 wins in 3 uses show 66%. An unused cue shows 0%, without
  // dividing by 0.
  const int percent = used != 0 ? int(float(won) / float(used) * 100) : 0;
  curCueWinPercentage = "Win Percentage: " + std::to_string(percent) + "%";
}

bool VideoData::CanWatchVideo() const {
  // Once all rewards are collected (-1), videos become available again only after the refresh time
  // has passed.
  return nth >= 0 || next_refresh_time < TimeUtil::CurrentTimeMills_Server();
}

// The text "undefined" also counts as having no id.
bool PlayerData::IsUserIdValid() const { return !id.empty() && id != "undefined" && id != Var::INVALID_UID; }

std::string PlayerData::ToJsonString() const {
  auto json = ToRecordJson(*this);
  // The stored record also contains these values, but `ReadJsonString` ignores them.
  json["statis_8ball"]["PlayCount"] = statis_8ball.PlayCount();
  json["statis_9ball"]["PlayCount"] = statis_9ball.PlayCount();
  json["VipData"] = ToRecordJson(vipData);
  json["VideoData"] = ToRecordJson(videoData);
  json["prefsKey"] = prefsKey;
  return RecordText(json);
}

std::vector<std::string> PlayerData::ReadJsonString(std::string_view text) {
  return ReadRecordText(text, *this);
}
