#pragma once
#include "core/base/Notice.h"

/// What the game counts of itself: matches by mode, purchases, first times. It leaves no device; the counters
/// stay in the settings record, and who develops the game can listen. Most of it is heard from the server's
/// line; a screen that knows more says it in one line:
///   Flurry::FlurryLogEvent(Flurry::RANK_CLICK, tab);
class Flurry {
 public:
  /// Events with one meaning each. Those of the modes of play stand in the source.
  enum Code {
    MODE_8BALL_OFF_1V1 = 9,
    MODE_8BALL_OFF_1VC = 10,
    MODE_9BALL_OFF_1V1 = 16,
    MODE_9BALL_OFF_1VC = 17,
    RANK_CLICK = 100,   ///< the tab: 0 league, 1 region, 2 world
    RANK_REWARD = 101,  ///< the place, with league or region before it
    USER_LEVEL = 200,   ///< the new one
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
    ACH_COMPLETE = 601,  ///< its reward waits: the tiers collected, plus ten times its id
    LTO_SHOW = 700,      ///< the offers have opened: 0 by themselves, 1 from the shop
    LTO_PURCAHSE_SUCCESS = 702,
    LTO_PURCHASE_SUCCESS_LV = 703,
    VIEW_MOREGAME = 800,
    FREE_COINS_GET = 1000,  ///< asked for
    FREE_COINS_GET_SUCCESS = 1001,
    TUTORAIL_STEP = 1100,
    FIRST_LOADING_START = 1212,
    FIRST_LOADING_FINISH = 1213,
    FIRST_SHOW_MENU = 1214,
    FACEBOOK_FIRST_LINK_SUCCESS = 1300,
    FACEBOOK_SHARE = 1301,  ///< the row of the table
    CHARGESOURCE = 10000,   ///< the store was opened for want of coins: plus ten times a `ChargeSource`
  };
  /// Where the player ran out of them, or of gems.
  enum ChargeSource {
    CHARGESOURCE_OTHER = 0,   ///< a picture of oneself, the hamper's cards
    CHARGESOURCE_DIRECT = 1,  ///< nowhere: the menu's plus button
    CHARGESOURCE_CUE = 2,     ///< or its energy
    CHARGESOURCE_BOX = 3,
    CHARGESOURCE_TABLE = 4,
    CHARGESOURCE_8BALL1V1 = 5,
    CHARGESOURCE_TOUR = 6,
    CHARGESOURCE_9BALL1V1 = 7,
    CHARGESOURCE_SPIN_PAY = 9,
  };
  /// Why an online match was left before its end. The last two: only for a while, and back again.
  enum LeaveReason {
    LEAVE_REASON_LEAVEBTN = 0,
    LEAVE_REASON_ONLINE_FAILED = 1,
    LEAVE_REASON_HOME_LEAVE = 2,
    LEAVE_REASON_HOME_BACK = 3
  };

  static inline Notice<int, int> onEvent;  ///< code, value
  static void FlurryLogEvent(int code, int value) { onEvent.Invoke(code, value); }

  /// From now on it counts; once, when the game has its records and its line.
  static void Listen();
  static void Statis_Mode_Start_OffLine();
  static void Statis_Mode_Start_OnLine();
  static void Statis_Play_Leave(LeaveReason reason);
  /// The store opens because the coins did not suffice there.
  static void LogStoreOpened(ChargeSource source) { FlurryLogEvent(CHARGESOURCE + source * 10, 0); }
};
