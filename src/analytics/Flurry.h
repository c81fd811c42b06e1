#pragma once
#include "core/base/Notice.h"

/// Counts what happens in the game: matches by mode, purchases, and what a player does for the first time.
/// Nothing is sent: the counters stay in the settings record, and developers can listen to `onEvent`. Most
/// events follow from messages to and from the server. A screen that knows more reports its event in one
/// line:
///   Flurry::FlurryLogEvent(Flurry::RANK_CLICK, tab);
class Flurry {
 public:
  /// Codes of the events; the comments say what the event's value means. The codes of the online modes are in
  /// Flurry.cpp.
  enum Code {
    MODE_8BALL_OFF_1V1 = 9,
    MODE_8BALL_OFF_1VC = 10,
    MODE_9BALL_OFF_1V1 = 16,
    MODE_9BALL_OFF_1VC = 17,
    RANK_CLICK = 100,   ///< type of the tab: 1 world, 2 region, 4 league
    RANK_REWARD = 101,  ///< the rank, combined with the league or region: see LogRankReward
    USER_LEVEL = 200,   ///< the new level
    CUE_PURCHASE = 300,
    CUE_CHARGE_TIMES = 301,
    CUE_COLLECT = 302,
    CUE_BOX_PURCHASE = 401,
    CUE_BOX_OBTAIN = 402,
    TABLE_PURCHASE = 500,
    ICON_PURCHASE = 501,
    CHAT_PURCHASE = 502,
    COIN_PURCHASE = 503,
    GEM_PURCHASE = 504,
    ACH_COMPLETE = 601,  ///< tiers collected so far, plus ten times the achievement's id
    LTO_SHOW = 700,      ///< the limited-time offers have opened: 0 automatically, 1 from the shop
    LTO_PURCAHSE_SUCCESS = 702,
    LTO_PURCHASE_SUCCESS_LV = 703,
    VIEW_MOREGAME = 800,
    FREE_COINS_GET = 1000,  ///< the player has requested free coins
    FREE_COINS_GET_SUCCESS = 1001,
    TUTORAIL_STEP = 1100,
    FIRST_LOADING_START = 1212,
    FIRST_LOADING_FINISH = 1213,
    FIRST_SHOW_MENU = 1214,
    FACEBOOK_FIRST_LINK_SUCCESS = 1300,
    FACEBOOK_SHARE = 1301,  ///< the id in ShareData
    /// The store for coins and gems was opened. The code is this plus ten times a `ChargeSource`.
    CHARGESOURCE = 10000,
  };
  /// Why the store was opened: mostly, what the player lacked coins or gems for.
  enum ChargeSource {
    CHARGESOURCE_OTHER = 0,   ///< an avatar, the hamper's cards
    CHARGESOURCE_DIRECT = 1,  ///< the player pressed the menu's plus button
    CHARGESOURCE_CUE = 2,     ///< a cue, or its energy
    CHARGESOURCE_BOX = 3,
    CHARGESOURCE_TABLE = 4,
    CHARGESOURCE_8BALL1V1 = 5,
    CHARGESOURCE_TOUR = 6,
    CHARGESOURCE_9BALL1V1 = 7,
    CHARGESOURCE_SPIN_PAY = 9,
  };
  /// Why the player left an online match before its end. HOME_LEAVE and HOME_BACK: the player left the game
  /// for a while, and came back.
  enum LeaveReason {
    LEAVE_REASON_LEAVEBTN = 0,
    LEAVE_REASON_ONLINE_FAILED = 1,
    LEAVE_REASON_HOME_LEAVE = 2,
    LEAVE_REASON_HOME_BACK = 3
  };

  static inline Notice<int, int> onEvent;  ///< code, value
  static void FlurryLogEvent(int code, int value) { onEvent.Invoke(code, value); }

  /// Starts to count. Call once, when the player's records are loaded and `NetMgr` is ready.
  static void Listen();
  static void Statis_Mode_Start_OffLine();
  static void Statis_Mode_Start_OnLine();
  static void Statis_Play_Leave(LeaveReason reason);
  /// Call when the store for coins and gems opens.
  static void LogStoreOpened(ChargeSource source) { FlurryLogEvent(CHARGESOURCE + source * 10, 0); }
};
