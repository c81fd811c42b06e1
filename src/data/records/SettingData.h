#pragma once
#include <map>

#include "core/base/Notice.h"
#include "data/records/RWData.h"
#include "proto/player.fwd.h"

/// A choice of the player (name, avatar, cue and others) that the server may not have received. See
/// `NetRequests::ResendChoices`.
struct UnheardChoice {
  int id = 0;             ///< code of the request
  std::vector<int> body;  ///< bytes of the request
  std::string account;
  /// When the request was last sent: ms, device clock. INT64_MAX: the player made the choice without a login,
  /// or the connection broke soon afterwards. Then the next login sends it.
  int64_t at = 0;
  MEMBERS(id, body, account, at)
};

/// The player's settings, and other values of this device: hints that were shown, prompts that were answered,
/// and counters.
class SettingData : public RWData {
 public:
  static constexpr std::string_view prefsKey = "SettingData";

  // Settings.
  bool IsPowerBarLeft = false, IsTapToAim = true;
  static inline Notice<> onPowerBarSideChanged;  ///< the player has moved the power bar to the other side
  bool DisableChat = false, DisableGuideLineInOffline = false;
  bool AllowAddAsFriend = true, ShowOnlineStatusToFriends = true;
  /// The player has changed the two options above without a connection. The next login sends them.
  bool friendOptionsUnsaid = false;

  std::map<std::string, UnheardChoice> unheardChoices;  ///< the last choice of each kind, by request code

  // Some of these values have no effect. They stay here, so that the stored record keeps its format.
  std::string PrevClientVersionCode;
  bool newVersionFirstLoadingStart = false, newVersionFirstLoadingFinish = false;
  int startGameTimes = 0;  ///< including this start: 1 at the first start
  int gameInterruptTimes = 0;
  bool isShowedMoreGame = false;
  int loadingTipId = 0, backMenuTimes = 0;
  bool isTutorialOver = false;
  bool musicOn = true, soundOn = true, vibratingOn = true, notificationOn = true;
  bool isRated = false, isRateTipped = false;
  int limitedTimeProgress = -1;
  int64_t limitedTime_curTime = -1, limitedTime_EndTime = -1;
  int helpItemTipId = 0;
  bool helpItemTipOver = false;
  int cueSensitiveLevel = 1;  ///< 0 low, 1 normal, 2 high
  bool tutorialChangeAvatored1 = false, tutorialChangeAvatored2 = false, tutorialSlot3dShown = false;
  bool varTable4Set = false, hasTable4Before = false, varTable4Set_Midsummer = false,
       hasTable4Before_Midsummer = false;
  bool first8BallStart = false, first8BallFinish = false, first9BallStart = false, first9BallFinish = false,
       first8TourBallStart = false, first8TourBallFinish = false;
  int count8BallMatchTimes = 0, count8TourBallMatchTimes = 0, count9BallMatchTimes = 0,
      count8BallStartTimes = 0, count8TourBallStartTimes = 0, count9BallStartTimes = 0;
  bool flurry_no_friends = false, flurry_has_friends = false, flurry_no_Friends_facebook = false,
       flurry_has_friends_facebook = false;
  bool facebookDlgDontShow = false;
  bool HalloweenSlotInfoShown = false, HalloweenSlotShown = false, HalloweenSlotPlayed = false;
  bool FirstBuyItem_FlurryLoged = false, GuestLoginDoNotAskAgain = false;
  int BreakPiggyCnt = 0;
  std::string PiggyHideTime, lastUnpackResourcesVersion;
  bool freeHamperOpened = false, firstPayHamperOpend = false, facebookLoginDeclinePermission = false;
  int vouchersForTwoWins = 0;  ///< last amount from the server, without the VIP bonus; 0: unknown
  MEMBERS(IsPowerBarLeft, IsTapToAim, DisableChat, DisableGuideLineInOffline, AllowAddAsFriend,
          ShowOnlineStatusToFriends, friendOptionsUnsaid, unheardChoices, PrevClientVersionCode,
          newVersionFirstLoadingStart, newVersionFirstLoadingFinish, startGameTimes, gameInterruptTimes,
          isShowedMoreGame, loadingTipId, backMenuTimes, isTutorialOver, musicOn, soundOn, vibratingOn,
          notificationOn, isRated, isRateTipped, limitedTimeProgress, limitedTime_curTime,
          limitedTime_EndTime, helpItemTipId, helpItemTipOver, cueSensitiveLevel, tutorialChangeAvatored1,
          tutorialChangeAvatored2, tutorialSlot3dShown, varTable4Set, hasTable4Before, varTable4Set_Midsummer,
          hasTable4Before_Midsummer, first8BallStart, first8BallFinish, first9BallStart, first9BallFinish,
          first8TourBallStart, first8TourBallFinish, count8BallMatchTimes, count8TourBallMatchTimes,
          count9BallMatchTimes, count8BallStartTimes, count8TourBallStartTimes, count9BallStartTimes,
          flurry_no_friends, flurry_has_friends, flurry_no_Friends_facebook, flurry_has_friends_facebook,
          facebookDlgDontShow, HalloweenSlotInfoShown, HalloweenSlotShown, HalloweenSlotPlayed,
          FirstBuyItem_FlurryLoged, GuestLoginDoNotAskAgain, BreakPiggyCnt, PiggyHideTime,
          lastUnpackResourcesVersion, freeHamperOpened, firstPayHamperOpend, facebookLoginDeclinePermission,
          vouchersForTwoWins)

  bool IsTutorialOver() const { return isTutorialOver; }

  /// After an update of the game, clears `newVersionFirstLoadingStart` and `newVersionFirstLoadingFinish`.
  void CheckVersion();
  /// Takes over the two friend options from the server, unless `friendOptionsUnsaid` is true.
  void UpdateLocalSetting(const CCSettingData& setting);

  std::string ToJsonString() const override;
  std::vector<std::string> ReadJsonString(std::string_view text) override;
};
