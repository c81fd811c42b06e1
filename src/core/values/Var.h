#pragma once
#include <array>
#include <cstdint>
#include <string_view>

// Declares a text whose value is its own name. The server's and the activities' data use these names for what
// they count and for their prices.
#define SELF_NAMED(name) static constexpr const char* name = #name

/// Numbers and texts that the whole client shares. The server, the tables, the texts and the sprites use the
/// same values, so don't change them. The few variables among them change while the game runs.
struct Var {
  // Network and login, in seconds
  static constexpr int NET_WAIT_DURATION = 10;          ///< until the waiting overlay times out
  static constexpr int TIME_HEAR_BEAT_SOCKET = 10000;   ///< ms
  static constexpr int TIME_GET_ROOMMGR_STATE = 60000;  ///< ms
  static constexpr float NET_STATE_CHECK_INTERVAL = 15;
  static constexpr int TIMEOUT_LOGIN = 30;
  static constexpr int TIMEOUT_RECONNECT = 25;
  static constexpr int MAX_TRYTIMES_LOGIN = 3;  ///< also used for reconnecting
  static constexpr int MAX_TRYTIMES_RECONNECT = 3;
  static constexpr int OFFLINE_TIME_LOGIN = 8;  ///< until the offline button appears
  static constexpr int OFFLINE_TIME_RECONNECT = 8;
  static constexpr int MESSAGE_TYPE_RESPOSNE_REQEUST = 0;
  static constexpr int MESSAGE_TYPE_SERVER_PUSH = 1;

  // Values that mean "none"
  static constexpr const char* INVALID_UID = "1234";
  static constexpr const char* INVALID_TOKEN = "1234";
  static constexpr const char* INVALID_IP = "1234";
  static constexpr const char* INVALID_FACEBOOK_ID = "undefined";
  static constexpr const char* DEBUG_TOKEN = "token";  ///< fills the token field of purchases

  // Time for a shot, in seconds
  static inline float ROUNDTIME = 30;               ///< time left for an online shot, from the server
  static inline float STANDARD_ROUNDTIME = 30;      ///< of an online shot, without the cue's bonus
  static inline float STANDARD_ROUNDTIME_LOC = 30;  ///< the same offline
  static inline float FINAL_ROUNDTIME = 30;         ///< of the current shot, with the cue's bonus
  // Limits for PoolData::roundTime, which the server decides
  static constexpr float MAXROUNDTIME = 60;
  static constexpr float MINROUNDTIME = 1;

  // Shots and cues: a cue's strength is MAX_STRENGTH * (units + base) / max, where `units` is the cue's force
  // from its table, 0 to 10. Spin and aim work in the same way.
  static constexpr float MAX_STRENGTH = 12000;  ///< mm/s
  static constexpr float MAX_SPIN = 1;
  static constexpr float MAX_AIM_LENGTH = 6;  ///< only for GetCueAimLength
  static constexpr float CUE_STRENGTH_UNIT_BASE = 4;
  static constexpr float CUE_STRENTH_UNIT_MAX = 14;
  static constexpr float CUE_SPIN_UNIT_BASE = 5;
  static constexpr float CUE_SPIN_UNIT_MAX = 15;
  static constexpr float CUE_AIM_UNIT_BASE = 5;
  static constexpr float CUE_AIM_UNIT_MAX = 15;
  static constexpr int DEFAULT_CUE_ID = 0;    ///< every player owns it
  static constexpr int INSTEAD_CUE_ID = 24;   ///< replaces a cue that is unknown or not downloaded
  static constexpr int CUE_FRAGMENT_NUM = 4;  ///< pieces that make a cue
  static constexpr int CUE_NUM = 87;
  static constexpr int AVATAR_NUM = 8;

  // Aim sensitivity: the factor for each level of the setting
  static constexpr int CUE_SENSITIVE_LEVEL_LOW = 0, CUE_SENSITIVE_LEVEL_NORMAL = 1,
                       CUE_SENSITIVE_LEVEL_HIGH = 2;
  static constexpr float CUE_SENSITIVE_LOW = 0.3f, CUE_SENSITIVE_NORMAL = 0.5f, CUE_SENSITIVE_HIGH = 0.6f;

  // Sides, players and views
  static constexpr int SELF = 0;
  static constexpr int OPPO = 1;
  static constexpr int OTHER = 2;
  static constexpr int PLAYER_TYPE_SELF = 0, PLAYER_TYPE_OPPO = 1;
  static constexpr int VIEW_STATE_2D = 0, VIEW_STATE_3D = 1;
  static constexpr int ALLIN_LEASTCOIN = 1000;  ///< coins that a player needs for an all-in match

  // Match modes. The id of a mode is the start id of its kind plus an index.
  static constexpr int TYPE_8BALL_START_ID = 0, TYPE_8BALL_NUM = 10;  ///< NUM: how many modes there are
  static constexpr int TYPE_9BALL_START_ID = 100, TYPE_9BALL_NUM = 6;
  static constexpr int TYPE_8BALL_TOUR_START_ID = 200, TYPE_8BALL_TOUR_NUM = 3;
  static constexpr int TYPE_9BALL_TOUR_START_ID = 300, TYPE_9BALL_TOUR_NUM = 3;  ///< no such modes yet
  static constexpr int TYPE_8BALL_1V1 = 0, TYPE_8BALL_TOUR = 1, TYPE_9BALL_1V1 = 2;

  // Tournament: state of a player in the room, then this player's progress through the three rounds
  static constexpr int TOUR_PLAYER_STATE_NONE = -2, TOUR_PLAYER_STATE_LEAVE = -1,
                       TOUR_PLAYE_STATE_PLAYING = 0, TOUR_PLAYER_STATE_WIN = 1, TOUR_PLAYER_STATE_LOSE = 2,
                       TOUR_PLAYER_STATE_WAITTING = 3;
  static constexpr int TOUR_SLEF_STATE_NONE = -1, TOUR_SELF_STATE_TURN1_PERPARE = 0,
                       TOUR_SELF_STATE_TURN1_END = 1, TOUR_SELF_STATE_TURN2_PERPARE = 2,
                       TOUR_SELF_STATE_TURN2_END = 3, TOUR_SELF_STATE_TURN3_PERPARE = 4,
                       TOUR_SELF_STATE_TURN3_END = 5;

  // Status of a response; how a player left; fouls
  static constexpr int STATUS_OK = 1;
  static constexpr int STATUS_ERROR = 0;
  static constexpr int LEAVE_ME_ALONE = -1, LEAVE_IN_GAME = 1, LEAVE_AFTER_GAME = 2,
                       LEAVE_LOST_CONNECTION = 3;
  static constexpr int REASON_CUE_BALL = 1, REASON_NO_BALL_HITTED = 2, REASON_NO_BALL_HIT_BLOCK = 3,
                       REASON_BREAKOFF = 4;

  // Messages between the devices of two players during a match
  static constexpr int TYPE_ADJUST_ANGLE = 1, TYPE_ADJUST_SPIN = 2, TYPE_ADJUST_FREEBALL = 3,
                       TYPE_ADJUST_STRENGTH = 4, TYPE_SHOOT = 5, TYPE_CHAT = 6, TYPE_ADJUST_SPIN_CLOSE = 7,
                       TYPE_ADJUST_FREEBALL_PUT = 8, TYPE_WINNER_CLAIM = 9, TYPE_QUICK_ADJUST_ANGLE = 10,
                       TYPE_FINE_ADJUST_ANGLE = 11, TYPE_ADJUST_SPIN_SHOW = 12, TYPE_FREEBALL_SHOW = 20,
                       TYPE_FREEBALL_SELECTED = 21, TYPE_FREEBALL_MOVE = 22,
                       TYPE_FREEBALL_SELECTED_CANCLE = 23, TYPE_SHOWBREAKOFF_ANIMATION = 24,
                       TYPE_NEWROUND_START = 25, TYPE_EXCHANGETURN_OK = 26, TYPE_ADJUST_ANGLE_3D = 27,
                       TYPE_FIND_ADJUST_ANGLE_3D = 28, TYPE_SWITCHVIEW_BTN = 29, TYPE_CHANGESTICK = 30,
                       TYPE_PICKPOCKET_START = 31, TYPE_PICKPOCKET_END = 32, TYPE_PUSHOUT = 33,
                       TYPE_GIVEUPSTROKE = 34;

  // Types of rewards, costs and owned items. Values from 1000 up have a different meaning in each activity.
  static constexpr int ITEM_TYPE_INVALID = -1, ITEM_TYPE_COIN = 0, ITEM_TYPE_GEM = 1, ITEM_TYPE_MDEAL = 2,
                       ITEM_TYPE_PLAY_SPIN = 3, ITEM_TYPE_CUE_FRAG_COIN = 4, ITEM_TYPE_CUE = 10,
                       ITEM_TYPE_TABLE = 11, ITEM_TYPE_BOX = 12, ITEM_TYPE_FRAGMENT = 13, ITEM_TYPE_ICON = 14,
                       ITEM_TYPE_CHAT = 15, ITEM_TYPE_FESTIVAL_SPIN = 16, ITEM_TYPE_ICON_FRAME = 17,
                       ITEM_TYPE_GIF_PACKS = 100, ITEM_TYPE_PROMOTION = 200, ITEM_TYPE_CHIP_PROMOTION = 201,
                       ITEM_TYPE_PIGGY = 202, ITEM_TYPE_RANDOM_CUE_C = 300, ITEM_TYPE_RANDOM_CUE_B = 301,
                       ITEM_TYPE_RANDOM_CUE_A = 302, ITEM_TYPE_RANDOM_CUE_S = 303,
                       ITEM_TYPE_CHMS_HAMPER_BET = 400, ITEM_TYPE_ACTIVITY_MIN = 1000,
                       ITEM_TYPE_ACTIVITY_MAX = 2000;
  static constexpr int ITEM_TYPE_HAMPER_COIN = 1000;
  static constexpr int THANKSGIVING_ITEM_TYPE_TURKEY = 1000;
  static constexpr int FESTIVAL_ITEM_TYPE_COIN = 2000, FESTIVAL_ITEM_TYPE_HAMPER_COIN = 2001,
                       FESTIVAL_ITEM_TYPE_BOX = 2002, FESTIVAL_ITEM_TYPE_ALPHABET = 2003;
  static constexpr int MIDSUMMER_ITEM_TYPE_COCO = 2000;

  // The server's result of trades, rewards and friend requests
  static constexpr int RESULT_OK = 0, RESULT_ERR_COIN_NOT_EH = 1, RESULT_ERR_GEM_NOT_EH = 2,
                       RESULT_ERR_METRAIL_NOT_EH = 3, RESULT_ERR_OWNED = 4, RESULT_ERR_BAD_DATA = 5,
                       RESULT_ERR_USER_NOT_FOUND = 6, RESULT_ERR_INVALID = 7, RESULT_ERR_OTHER = 8,
                       RESULT_ERR_NOT_OWNED = 9, RESULT_ERR_FACEBOOK_AUTH_FAILED = 10,
                       RESULT_ERR_FACEBOOK_LINK_FAILED = 11, RESULT_ERR_FACEBOOK_NOT_LINKED = 12,
                       RESULT_ERR_FACEBOOK_UNLINK_FAILED = 13, RESULT_ERR_FACEBOOK_UNLINK_NOTMATCH = 14;
  static constexpr int RESULTRESULT_ERR_CHARGE_FAILED = 15;
  static constexpr int RESULT_ERR_CONSUMED = 16, RESULT_ERR_EXIST = 17, RESULT_ERR_SELF_TOP_LIMIT = 18,
                       RESULT_ERR_OPPO_TOP_LIMIT = 19, RESULT_ERR_FRIEND_NOT_EXIST = 20,
                       RESULT_OK_INSTEAD = 100, RESULT_OK_FACEBOOK_ALREADY_LINKED = 101,
                       RESULT_OK_FACEBOOK_ALREADY_TAKEN = 102, RESULT_FAILED = 202;
  /// Returns whether the player has received the reward, or something else instead.
  static constexpr bool IsGranted(int result) { return result == RESULT_OK || result == RESULT_OK_INSTEAD; }
  /// Returns whether the player has received what was paid for, now or earlier.
  static constexpr bool IsDelivered(int result) {
    return result == RESULT_OK || result == RESULT_ERR_CONSUMED;
  }

  // What the player has requested, for OperationResponseDlgCtr, which shows the server's answer
  static constexpr int OPERATION_BUY_ITME = 0, OPERATION_COMPOSE_CUE = 1, OPERATION_OPEN_BOX = 2,
                       OPERATION_GET_REWARD = 3, OPERATION_SPIN = 4, OPERATION_GET_FREE_REWARD = 5,
                       OPERATION_FACEBOOK_LINK = 6, OPERATION_FACEBOOK_UNLINK = 7, OPERATION_CHARGE = 8;

  // Rewards, bonuses, cue dialogs
  static constexpr uint8_t DAILYBOUNS_CANNOT_REWARD = 0, DAILYBOUNS_UNREWARD = 1, DAILYBOUNS_REWARDED = 2;
  static constexpr int REWARD_TYPE_DAILYBOUNS = 0, REWARD_TYPE_FACEBOOK = 1, REWARD_TYPE_AD = 2,
                       REWARD_TYPE_FREECOIN = 3, REWARD_TYPE_FESTIVAL_ACTIVITY = 4;
  static constexpr int ID_REWARD_TYPE_FACEBOOK_LINK = 0, ID_REWARD_TYPE_FREE_COINS = 1,
                       ID_REWARD_TYPE_VIDEO_ADS = 2, ID_REWARD_TYPE_CLIENT_UPGRADE = 3,
                       ID_REWARD_TYPE_PVP_BACK = 4, ID_REWARD_TYPE_SERVER_UPGRADE = 5,
                       ID_REWARD_TYPE_LEVEL_UP = 6;
  static constexpr int FIRST_LINK_FACEBOOK_REWARDNUM = 25;
  static constexpr int FIRST_LINK_FACEBOOK_REWARDTYPE = 1;
  static constexpr int CUE_INFO_TYPE_CHARGE = 0, CUE_INFO_TYPE_PROPERTY = 1;
  static constexpr int CUE_OPERATE_CHARGE = 0, CUE_OPERATE_OPEN_CHARGE = 1, CUE_OPERATE_CLOSE_CHARGE = 2;
  static constexpr int SLOT_PRICETYPE = 1, SLOT_PRICE = 20;
  static constexpr int BUY_TABLE_GIFT_COIN = 5000;
  static constexpr int AD_PERPARE_VIDEO = 0, AD_GET_VIDEO_FAILED = 1;
  static constexpr int MAX_WATCH_VIDEO_TIEMS_PRE_DAY = 50;

  // Variables
  static inline int VERSION_UPDATE_BONUS_TYPE = 1;  ///< reward for updating the game: ITEM_TYPE_...
  static inline int VERSION_UPDATE_BONUS_NUM = 3;   ///< amount of this reward
  static inline bool HAS_VIDEO_BONUS = false;       ///< a video ad has ended: its reward must be requested
  static inline int token_state = 0;                ///< TOKEN_STATE_..., from the login answer
  static inline int version_state = 1;              ///< VERSION_STATE_..., from the login answer
  static inline int last_resumeState = -1;  ///< why the player is about to leave the game: RESUME_STATE_...
  static inline bool TEST = false;          ///< for experiments, like CCC: the game uses neither
  static inline bool CCC = false;

  // Login token and version; why the game was left
  static constexpr int TOKEN_STATE_VALID = 0, TOKEN_STATE_NEW_CHECK = 1, TOKEN_STATE_NEW = 2,
                       TOKEN_STATE_INVALID = 3;
  static constexpr int VERSION_STATE_VALID = 0, VERSION_STATE_INVALID = 1, VERSION_STATE_COMPATITABLE = 2;
  static constexpr int RESUME_STATE_WATCH_VIDEO = 1, RESUME_STATE_FACEBOOK_LOGIN = 2;
  static constexpr int RESUME_STATE_OTHER = -1;

  // Help tips in a match
  static constexpr int HELP_FINEADJUST = 0, HELP_SPIN = 1, HELP_OPPOSTATE = 2, HELP_CHAT = 3, HELP_LEAVE = 4;

  // Play states and notices
  static constexpr int PLAY_GAME_STATE_NONE = 0, PLAY_GAME_STATE_PLAYING = 1, PLAY_GAME_STATE_WIN = 2,
                       PLAY_GAME_STATE_LOSE = 3;
  static constexpr int GAME_STATE_NONE = -1, GAME_STATE_ONLINE = 0, GAME_STATE_OFFLINE = 1,
                       GAME_STATE_INGAME = 2;
  static constexpr int GLOBAL_NOTICE_NORMAL_TYPE = 0, GLOBAL_NOTICE_FORCE_UPDATE_TYPE = 1;
  static constexpr int COM_REQUEST_TYPE_UPDATE_REGION = 0, COM_REQUEST_TYPE_UPDATE_ICON_FRAME = 1;
  static constexpr int UPDATRE_FEATURE_NONE = 0;
  static constexpr int UPGRADE_FEATURE_TIP = 1, UPGRADE_FEATURE_SHOW = 2;
  static constexpr int TASK_TYPE_ACH = 0, TASK_TYPE_DAILYTASK = 1;
  static constexpr int TYPE_WORLD = 1, TYPE_REGION = 2, TYPE_LEAGUE_LV = 4;  ///< weekly rankings

  // Chat
  static constexpr int DEFAULT_CHAT_PACK_WORDS_ID = 0;
  static constexpr int CHAT_PACK_EMOJI_ID = 10000;
  static constexpr int MAX_CHAT_MESSAGE_NUM = 30;

  // Mail
  static constexpr int HANDLE_MAILS_TYPE_READ = 0, HANDLE_MAILS_TYPE_GET_ATTACHMENT = 1,
                       HANDLE_MAILS_TYPE_DELETE = 2;
  static constexpr int MAILS_STATE_UNREAD = 0, MAILS_STATE_READ = 1, MAILS_STATE_DONE = 2;
  static constexpr int MAILS_DELETE_TYPE_AUTO = 0, MAILS_DELETE_TYEP_REQUEST = 1,
                       MAILS_DELETE_TYPE_SYSTEM = 2;
  static constexpr int MAILS_TYPE_SYSTEM = 0, MAILS_TYPE_GIFT = 1;
  static constexpr int MAILS_TEMPLET_SYSTEM_REWARD = 0, MAILS_TEMPLET_UPGRADE_CLIENT_REWARD = 1,
                       MAILS_TEMPLET_INTERRUPT_COMPENSATE = 2, MAILS_TEMPLET_UPDATE_INFO = 3,
                       MAILS_TEMPLET_SPEC_PLAYER_COMPENSATE = 4, MAILS_TEMPLET_FRIENDS_GIFT = 5,
                       MAILS_TEMPLET_BUG_FIXING = 6, MAILS_TEMPLET_NEW_ACTIVITY = 7;

  // Friends
  static constexpr int MAX_FRIEND_NUM = 100;
  static constexpr int FRIENDS_TYPE_GAME = 0, FRIENDS_TYPE_FACEBOOK = 1, FRIENDS_TYPE_GOOGLEPLAY = 2;
  static constexpr int USER_TYPE_TEMP = 0, USER_TYPE_FACEBOOK = 1, USER_TYPE_GOOGLEPLAY = 2;
  static constexpr int HANDLE_FRIEND_TYPE_ADD = 0, HANDLE_FRIEND_TYPE_DELETE = 1,
                       HANDLE_FRIEND_TYPE_SEND_GIFT = 2;
  static constexpr int UPDATE_FRIEND_INFO_TYPE_ALIAS = 0;
  static constexpr int SEARCH_TYPE_ID = 0, SEARCH_TYPE_NAME = 1;
  static constexpr int HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET = 0, HANDLE_FRIEND_ADD_REQUESTS_TYPE_REFUSE = 1,
                       HANDLE_FRIEND_ADD_REQUESTS_TYPE_DELETE = 2;
  static constexpr int FRIEND_MATCH_STATE_NONE = 0, FRIEND_MATCH_STATE_REQUESTING = 1,
                       FRIEND_MATCH_STATE_AGREE = 2;
  static constexpr int FRIEND_MATCH_RESULT_OK = 0, FRIEND_MATCH_RESULT_REFUSE = 1,
                       FRIEND_MATCH_RESULT_CANCLE = 2, FRIEND_MATCH_RESULT_VERSION_ERROR = 3,
                       FRIEND_MATCH_RESULT_OFFLINE = 4, FRIEND_MATCH_RESULT_OTHER = 5;

  // Activities, festivals, spins and hampers
  static constexpr int EXPRESSION_TYPE_EQUAL = 0, EXPRESSION_TYPE_GREAT = 1, EXPRESSION_TYPE_LESS = 2,
                       EXPRESSION_TYPE_BETWEEN = 3;
  static constexpr int FESTIVAL_ACTIVITY_ID_SPIN = 0;
  static constexpr int SPIN_TYPE_FREE = 1, SPIN_TYPE_PAY = 2, SPIN_TYPE_FESTIVAL = 3;
  static constexpr int DAILY_EVENT_ID = 10000;
  static constexpr int HANDLE_HAMPER_TYPE_OPEN = 0, HANDLE_HAMPER_TYPE_REFRESH = 1,
                       HANDLE_HAMPER_TYPE_DROP = 2;
  static constexpr int GET_HAMPER_TYPE_OPEN_BOX = 0, GET_HAMPER_TYPE_SYNC = 1;
  static constexpr int ACTIVITY_ID_FESTIVIAL_HALLOWEEN_0 = 0, ACTIVITY_ID_FESTIVIAL_THANKSGIVING_0 = 1,
                       ACTIVITY_ID_FESTIVIAL_CHRISTMAS_0 = 2, ACTIVITY_ID_FESTIVIAL_SUMMER_0 = 3,
                       ACTIVITY_ID_FESTIVIAL_QUILLETDAY_0 = 4, ACTIVITY_ID_FESTIVIAL_CHRISTMAS_1 = 5;
  static constexpr int CUR_FESTIVAL_ACTIVITY_ID = 5;
  static constexpr int ACTIVITY_CONTENT_TYPE_TASK = 0, ACTIVITY_CONTENT_TYPE_PURCHASE = 1,
                       ACTIVITY_CONTENT_TYPE_EVENT = 2;
  static constexpr int ACTIVITY_REFRESH_TYPE_GLOBAL = 0, ACTIVITY_REFRESH_TYPE_LOCAL = 1;
  static constexpr int HANDLE_ACTIVITY_CONTENT_CHECK_PROGRESS = 0, HANDLE_ACTIVITY_CONTENT_GET_REWARD = 1,
                       HANDLE_ACTIVITY_CONTENT_REFRESH = 2;
  static constexpr int EXCHANGE_REPEAT_TYPE_FALSE = 0, EXCHANGE_REPEAT_TYPE_TRUE = 1;
  static constexpr int EXCHANGE_COST_TYPE_FALSE = 0, EXCHANGE_COST_TYPE_TRUE = 1;

  // Festival letters
  static constexpr int ALPHABET_C = 0, ALPHABET_H = 1, ALPHABET_R = 2, ALPHABET_I = 3, ALPHABET_S = 4,
                       ALPHABET_T = 5, ALPHABET_M = 6, ALPHABET_A = 7, ALPHABET_E = 8, ALPHABET_Y = 9;

  // Festival sprites
  static constexpr const char* FEST_ATLAS_PRE = "Xmas_";
  static constexpr const char* FEST_ITEM_SPRITE_NAME_0 = "Xmas_stocking_ICON";
  static constexpr const char* FEST_ITEM_SPRITE_NAME_1 = "Xmas_Gingerbread_ICON";
  static constexpr const char* FEST_FRAME_SPRITE_NAME = "Xmas_Frame_Reward_ICON";

  // VIP privileges
  static constexpr int VIP_BONUS_ID_SPIN_PRIZE = 2, VIP_BONUS_ID_HOURLY_FREE_CHIPS = 3,
                       VIP_BONUS_ID_WATCH_VIDEO = 4, VIP_BONUS_ID_EXP_EARN = 5,
                       VIP_BONUS_ID_DAILY_FREE_SPIN = 6, VIP_BONUS_ID_VOUHER_EARN = 7,
                       VIP_BONUS_ID_HAMPER_REWARD = 8, VIP_BONUS_ID_DAILY_BONUS = 9;

  // Activities: names of counted actions (..._VN_...) and of prices (..._TN_...). The two numbers at the end
  // are an index and the activity's id.
  // clang-format off
  SELF_NAMED(ACT_VN_PLAY_8BALL_0_1); SELF_NAMED(ACT_VN_PLAY_9BALL_0_1);
  SELF_NAMED(ACT_VN_PLAY_8BALLTOUR_0_1); SELF_NAMED(ACT_VN_PLAY_FREESPIN_0_1);
  SELF_NAMED(ACT_VN_PLAY_PAIDSPIN_0_1); SELF_NAMED(ACT_VN_PLAY_WITHFRIENDS_0_1);
  SELF_NAMED(ACT_VN_SEND_GIFTS_0_1); SELF_NAMED(ACT_VN_WATCH_VIDEOS_0_1); SELF_NAMED(ACT_VN_COMBO_SHOT_0_1);
  SELF_NAMED(ACT_VN_N_INONE_0_1); SELF_NAMED(ACT_VN_BANK_SHOT_0_1); SELF_NAMED(ACT_VN_COMBINATION_SHOT_0_1);
  SELF_NAMED(ACT_VN_POT_BALLS_0_1); SELF_NAMED(ACT_VN_PLAY_8BALL_0_3); SELF_NAMED(ACT_VN_PLAY_9BALL_0_3);
  SELF_NAMED(ACT_VN_PLAY_8BALLTOUR_0_3); SELF_NAMED(ACT_VN_PLAY_FREESPIN_0_3);
  SELF_NAMED(ACT_VN_PLAY_PAIDSPIN_0_3); SELF_NAMED(ACT_VN_PLAY_WITHFRIENDS_0_3);
  SELF_NAMED(ACT_VN_SEND_GIFTS_0_3); SELF_NAMED(ACT_VN_WATCH_VIDEOS_0_3); SELF_NAMED(ACT_VN_COMBO_SHOT_0_3);
  SELF_NAMED(ACT_VN_N_INONE_0_3); SELF_NAMED(ACT_VN_BANK_SHOT_0_3); SELF_NAMED(ACT_VN_COMBINATION_SHOT_0_3);
  SELF_NAMED(ACT_VN_POT_BALLS_0_3); SELF_NAMED(ACT_VN_PLAY_8BALL_0_5); SELF_NAMED(ACT_VN_PLAY_9BALL_0_5);
  SELF_NAMED(ACT_VN_PLAY_8BALLTOUR_0_5); SELF_NAMED(ACT_VN_PLAY_FREESPIN_0_5);
  SELF_NAMED(ACT_VN_PLAY_PAIDSPIN_0_5); SELF_NAMED(ACT_VN_PLAY_WITHFRIENDS_0_5);
  SELF_NAMED(ACT_VN_SEND_GIFTS_0_5); SELF_NAMED(ACT_VN_WATCH_VIDEOS_0_5); SELF_NAMED(ACT_VN_COMBO_SHOT_0_5);
  SELF_NAMED(ACT_VN_N_INONE_0_5); SELF_NAMED(ACT_VN_BANK_SHOT_0_5); SELF_NAMED(ACT_VN_COMBINATION_SHOT_0_5);
  SELF_NAMED(ACT_VN_POT_BALLS_0_5); SELF_NAMED(ACT_VN_DAILY_LOGIN_0_5); SELF_NAMED(ACT_VN_DAILY_LOGIN_1_5);
  SELF_NAMED(ACT_VN_DAILY_LOGIN_2_5); SELF_NAMED(ACT_VN_DAILY_LOGIN_3_5); SELF_NAMED(ACT_VN_DAILY_LOGIN_4_5);
  SELF_NAMED(ACT_VN_DAILY_LOGIN_5_5); SELF_NAMED(ACT_VN_DAILY_LOGIN_6_5);
  SELF_NAMED(ACT_VN_PLAY_8BALL_GBMAN_0_5); SELF_NAMED(ACT_VN_PLAY_9BALL_GBMAN_0_5);
  SELF_NAMED(ACT_VN_PLAY_8BALLTOUR_GBMAN_0_5); SELF_NAMED(ACT_VN_POT_BALLS_GBMAN_0_5);
  SELF_NAMED(COM_ACT_VN_POT_BALL_0_10000); SELF_NAMED(COM_ACT_VN_COMBO_0_10000);
  SELF_NAMED(COM_ACT_VN_N_IN_ONE_0_10000); SELF_NAMED(COM_ACT_VN_COMBINATION_SHOT_0_10000);
  SELF_NAMED(COM_ACT_VN_BANK_SHOT_0_10000); SELF_NAMED(DAILY_ACT_VN_POT_BALL100_0_10000);
  SELF_NAMED(DAILY_ACT_VN_COMBO10_0_10000); SELF_NAMED(DAILY_ACT_VN_BANKSHOT5_0_10000);
  SELF_NAMED(DAILY_ACT_VN_NINONE5_0_10000); SELF_NAMED(DAILY_ACT_VN_COMBINATIONSHOT5_0_10000);
  SELF_NAMED(ACT_TN_OPEN_HAMPERBOX_0_2); SELF_NAMED(ACT_TN_OPEN_LETTERBOX_0_2);
  SELF_NAMED(ACT_TN_OPEN_HAMPERBOX_0_5); SELF_NAMED(ACT_TN_OPEN_LETTERBOX_0_5);
  SELF_NAMED(ACT_TN_OPEN_HAMPERBOX_0_10000);
  // clang-format on
  static constexpr const char* CUR_FESTIVAL_VN_WATCH_VIDEOS = ACT_VN_WATCH_VIDEOS_0_5;
  /// The letters of the festival, by ALPHABET_...
  static constexpr std::array<const char*, 10> CUR_LETTES = {"C", "H", "R", "I", "S",
                                                             "T", "M", "A", "E", "Y"};

  /// Returns false for an empty text and for INVALID_IP.
  static bool IsIPValid(std::string_view ip);
  /// Returns 1 for a soft, 2 for a medium and 3 for a hard shot.
  static int GetStrenthRangeId(float strength);
  // Return the speed, the spin and the length of the guide line for a cue with these units (see
  // MAX_STRENGTH). `strengthUnit` and `sp`: fraction of the cue's strength or spin that the shot uses.
  // Matches use the functions of PoolData instead.
  static float GetCueForce(float forceUnit, float strengthUnit);
  static float GetCueSpin(float spinUnit, float sp);
  static float GetCueAimLength(float aimUnit);
  /// Returns the factor for the moves of the aiming finger, by the level of the setting; 1 for an unknown
  /// level.
  static float GetCueSensitive(int level);
};
