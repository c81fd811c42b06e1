#pragma once
#include <map>
#include <optional>

#include "core/base/Notice.h"
#include "core/values/Var.h"
#include "data/records/RWData.h"
#include "proto/player.fwd.h"

class AssetData;

/// Results in one game, 8-ball or 9-ball.
struct Statis {
  bool valide = false;
  int win = 0, lose = 0, draw = 0, winstreak = 0, ballsPot = 0, tournamentWin = 0;
  MEMBERS(valide, win, lose, draw, winstreak, ballsPot, tournamentWin)

  int PlayCount() const { return win + lose + draw; }
  /// Copies the results of 8-ball or 9-ball. `type`: PoolType.
  void Update(const CCStatisData& statis, int type);
};

/// The player's progress in one festival.
struct FestivialActivityData {
  int id = 0;
  int64_t endTime = 0;  ///< ms, server time
  int progress = 0, target = 0;
  bool completed = false, rewarded = false;
  MEMBERS(id, endTime, progress, target, completed, rewarded)
};

/// Counters and states that the server keeps for the player.
struct OtherData {
  int64_t weekly_winnings = 0;
  int week_id = 0, last_request_league_lv = 0;
  int prized_state = 0;  ///< last week's rewards already claimed, bits: 1 world, 2 region, 4 league
  int64_t last_weekly_winnings = -1;   ///< coins won last week; -1: not played then
  std::vector<int> dailyBouns_States;  ///< one for each day: 1 ready to claim, 2 claimed
  int64_t free_coin_end_time = 0;      ///< ms, server time
  bool adFree = false;
  bool linkFacebookState = false, linkFacebookRewarded = false;
  int64_t limtedTime_ReStartTime = -1;
  bool limitedTime_RestartValid = false, freeSlot = false;
  int spinBet = 0, spinBonusItemType = 0, spinBonusItemSpinId = 0;
  bool countryChanged = false;
  int playFreeSpinTimes = 0, playPaySpinTimes = 0, playFestivalSpinTimes = 0;
  std::vector<FestivialActivityData> festivalActivityDatas;
  int watchVideoTimes = 0, AllWatchVideoTimes = 0;  ///< watched video ads, today and in total
  int64_t lastWatchVideoTime = 0;
  int PiggyLevel = 0, PiggyCoinNum = 0;
  MEMBERS(weekly_winnings, week_id, last_request_league_lv, prized_state, last_weekly_winnings,
          dailyBouns_States, free_coin_end_time, adFree, linkFacebookState, linkFacebookRewarded,
          limtedTime_ReStartTime, limitedTime_RestartValid, freeSlot, spinBet, spinBonusItemType,
          spinBonusItemSpinId, countryChanged, playFreeSpinTimes, playPaySpinTimes, playFestivalSpinTimes,
          festivalActivityDatas, watchVideoTimes, AllWatchVideoTimes, lastWatchVideoTime, PiggyLevel,
          PiggyCoinNum)

  void Update(const CCOtherData& other);

  bool HasDailyBounsNotGet() const;
  /// Returns whether the player can collect free coins now. False while the server's time is unknown.
  bool IsFreeCoinEnable() const;
  int64_t LeftFreeCoinTime() const;  ///< ms; one minute while the server's time is unknown
  bool CanWatchVideo() const { return watchVideoTimes < Var::MAX_WATCH_VIDEO_TIEMS_PRE_DAY; }
  /// Returns the number of free spins since the last special offer.
  int GetFreeSpinSpecialOfferProgressTimes() const;
  /// Returns the progress towards the next special offer, from 0 to 1. It is 1 when the player gets the
  /// offer after the next spin.
  float GetFreeSpinSpecialOfferProgress() const;
};

/// Texts of a player's profile.
struct OtherStatisData {
  std::string avatarNum, cueNum, curCueUserTimes, curCueWinPercentage;
  MEMBERS(avatarNum, cueNum, curCueUserTimes, curCueWinPercentage)

  /// For another player.
  void Update(const CCPlayer& player);
  /// For the player at this device.
  void UpdateSelf();

 private:
  void SetCueTexts(int used, int won);
};

struct VipData {
  int level = 0, exp = 0;
  bool transfered = false, showTransferResult = false;
  MEMBERS(level, exp, transfered, showTransferResult)
};

/// Rewarded video ads: when the next ad is available, and the rewards of the next ads.
struct VideoData {
  struct Item {
    int type = 0, id = 0, num = 0;
    MEMBERS(type, id, num)
  };
  int nth = 0;                    ///< index of the next reward; -1: all collected
  int64_t next_refresh_time = 0;  ///< ms, server time
  /// At first coins (type 0) and gems (type 1), until the server sends its list.
  std::vector<Item> reward_items = {{0, 0, 100}, {1, 0, 1}, {0, 0, 150}, {1, 0, 2}};
  MEMBERS(nth, next_refresh_time, reward_items)

  bool CanWatchVideo() const;
};

/// The current offer of coins.
struct ChipPromotPrefsData {
  int id = -1;
  StoredTime beginTime;
  int limitTime = -1;  ///< seconds
  MEMBERS(id, beginTime, limitTime)

  void Init(int newId, StoredTime begin, int limit) {
    id = newId;
    beginTime = begin;
    limitTime = limit;
  }
  void Clear() { *this = {}; }
};

/// The player at this device, an opponent, or the player whose profile is open. Only the player at this
/// device is stored.
class PlayerData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "PlayerData";
  static inline Notice<> onTableChanged, onCueChanged;  ///< the player has selected another table or cue

  // Some members have no effect. They stay here, so that the stored record keeps its format.
  bool valid = false;  ///< the record contains data from the server
  std::string temp_user_id, temp_user_token, facebook_user_id, facebook_user_token, google_player_id,
      google_player_token;
  int user_type = 0, loginstate = 0;
  std::string id = Var::INVALID_UID, name;
  std::string token = Var::INVALID_TOKEN;  ///< a credential: never logged
  int64_t coin = 0, gem = 0;
  int64_t cuePieceNum = 0;  ///< piece coins, the currency for upgrades
  int lv = 0;               ///< from 1
  int64_t exp = 0;
  int league_lv = 0;
  int region = -1;         ///< a country of `CountryData`; -1: none
  double lv_progress = 0;  ///< 0 to 1
  std::string faceBookId, purToken;
  bool isAdFree = false;
  int avatar_id = 0, AvatarFrameId = 0, cue_id = 0, table_id = 0;
  int64_t totalWinCoins = 0;
  Statis statis_8ball, statis_9ball;
  OtherData other_data;
  OtherStatisData other_statisData;
  std::optional<ChipPromotPrefsData> chipPromotPrefsData;
  bool isLastWin = false;
  std::string str_lv;
  bool isCreated = false;  ///< the record contains the data of a login
  int winStreak = 0;
  bool guestLoginDoNotAskAgain = false;
  bool AllowAddAsFriend = true;
  MEMBERS(valid, temp_user_id, temp_user_token, facebook_user_id, facebook_user_token, google_player_id,
          google_player_token, user_type, loginstate, id, name, token, coin, gem, cuePieceNum, lv, exp,
          league_lv, region, lv_progress, faceBookId, purToken, isAdFree, avatar_id, AvatarFrameId, cue_id,
          table_id, totalWinCoins, statis_8ball, statis_9ball, other_data, other_statisData,
          chipPromotPrefsData, isLastWin, str_lv, isCreated, winStreak, guestLoginDoNotAskAgain,
          AllowAddAsFriend)

  // Stored but never read back, because the server sends them again.
  VipData vipData;
  VideoData videoData;

  bool IsUserIdValid() const;
  bool IsFacebookIdValid() const { return other_data.linkFacebookState; }
  bool CanWatchVideo() const { return other_data.CanWatchVideo() && videoData.CanWatchVideo(); }
  OtherStatisData& GetOtherStatisData() { return other_statisData; }

  /// Copies the server's record. Without `updateName`, the current name stays.
  void Update(const CCPlayer& player, bool updateName = true);
  void UpdateBaseData(const CCPlayer& player, bool updateName);
  void UpdateStatisData(const CCStatisData& statis);
  void UpdateOtherData(const CCOtherData& other) { other_data.Update(other); }
  void UpdateVipData(const CCVipData& vip);
  void updateVideoData(const CCVideoData& video);
  void UpdateSettingData(const CCPlayer& player);
  void UpdateOtherStatisData(const CCPlayer& player) { other_statisData.Update(player); }
  void UpdateToken(const std::string& newToken) { token = newToken; }

  /// These two always change the records of the player at this device.
  static void UpdateAsssetData(const CCAssetData& assets);
  static void UpdateAchdata(const CCTaskData& task);

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;
};
