/*
 * Holds the wording that the player sees as compile-time constants, so the struct has no state and
 * no object of it is needed. Many texts are complete sentences; others are templates whose marker
 * has to be filled before they are shown, by StrUtil::Replace or, in one case, by fmt::format.
 * Texts that belong to a series are arrays, in which the position of an entry is part of its
 * meaning. Several constants have the same words under different names, so a change of wording may
 * be needed in more than one place.
 */
#pragma once
#include <array>

/// The texts that the game shows. "XXX" stands for a player's name, "[num]" for a number. Codes like
/// "[ffcc33]" set the colour of what follows, up to "[-]". After "[i]", the text is italic.
struct Dsp {
  // Match: players, turns, fouls and results
  static constexpr const char* PLAY_ONE = "Player one";
  static constexpr const char* PLAY_TWO = "Player two";
  static constexpr const char* PLAY_SELF = "You";
  static constexpr const char* PLAY_OPPO = "Opponent";
  // The marker to pass to StrUtil::Replace. It must match the texts letter for letter: if it isn't
  // found, Replace returns the text unchanged and "XXX" stays visible. Replace fills only the
  // first marker, so a text should contain it once.
  static constexpr const char* PLAYER_REPLACE = "XXX";
  // With "Opponent" this gives "Opponent wins this round". The verb is in the third person, so
  // "You" doesn't fit here; SELF_WIN has the wording for that.
  static constexpr const char* PLAY_WIN = "XXX wins this round";
  static constexpr const char* PLAY_FREEBALL = "XXX has the ball in hand";
  // This text and the next have no marker. The player needs a separate sentence because of "have"
  // instead of "has".
  static constexpr const char* PLAY_FREEBALL_OPPO = "Opponent has the ball in hand";
  static constexpr const char* PLAY_FREEBALL_SELF = "You have the ball in hand";
  static constexpr const char* SELF_BREAKING = "You are breaking";
  // The ending follows the marker without a space, so a name becomes "Opponent's breaking".
  static constexpr const char* PLAY_BREAKING = "XXX's breaking";
  static constexpr const char* BREAKING_ILLEGAL = "XXX made an illegal break";
  static constexpr const char* BREAKING_RESTART = "New rack: the 8 was potted on the break";
  // Among the fouls, the texts with "XXX" need the name of the player who made the foul. Those
  // without it describe only the shot and can be shown as they are.
  static constexpr const char* PLAY_FOUL_BADHIT_STRIP = "XXX failed to hit a striped ball";
  static constexpr const char* PLAY_FOUL_BADHIT_SOLID = "XXX failed to hit a solid-colored ball";
  static constexpr const char* PLAY_FOUL_CUE_POT = "XXX potted the cue ball";
  static constexpr const char* PLAY_FOUL_CUE_NO_HIT = "The cue ball did not strike another ball";
  // Tells the same as BREAKING_ILLEGAL, but needs no name.
  static constexpr const char* PLAY_FOUL_BADSTROCK = "Illegal break";
  static constexpr const char* PLAY_FOUL_NO_CUSHION = "No ball reached a cushion";
  // Mentions no stripes or solids, so it also suits a game without these groups.
  static constexpr const char* PLAY_FOUL_WRONG_BALL = "XXX hit the wrong ball first";
  static constexpr const char* PLAY_FOUL_TIMEOUT = "Time's up";
  static constexpr const char* SELF_TURN = "Your turn";
  static constexpr const char* OPPO_TURN = "Opponent's turn";
  // Filled with "Opponent", this gives the same words as OPPO_TURN. "You" would give "You's turn",
  // hence SELF_TURN.
  static constexpr const char* PLAY_TURN = "XXX's turn";
  static constexpr const char* GIVEUP_STRICK = "XXX passes";
  static constexpr const char* GIVEUP_STRICK_SELF = "You pass";
  // The colon avoids a verb, so the sentence is right for a name as well as for "You".
  static constexpr const char* PUSH_OUT = "XXX: push-out!";
  static constexpr const char* SELF_WIN = "You win";
  static constexpr const char* SELF_LOSE = "You lose";
  // This text and the next speak to the player about their own group, not about the opponent's.
  static constexpr const char* PLAY_STRIP = "You are stripes";
  static constexpr const char* PLAY_SOLIDE = "You are solids";
  static constexpr const char* LEAVE_DLG_DSP = "If you leave now, you will lose the game. Are you sure?";
  // The reasons for the end of a match exist once for the 8 ball and once for the 9 ball, as the
  // number is part of the sentence. A game with another deciding ball needs its own pair for
  // winning and losing.
  static constexpr const char* REASULT_REASONE_WIN_8 = "XXX potted the 8 ball legally.";
  static constexpr const char* REASULT_REASONE_WIN_9 = "XXX potted the 9 ball legally.";
  static constexpr const char* REASULT_REASONE_LOSE_8 = "XXX potted the 8 ball illegally.";
  static constexpr const char* REASULT_REASONE_LOSE_9 = "XXX potted the 9 ball illegally.";
  static constexpr const char* REASULT_REASONE_LEAVE = "XXX left the match";
  // Names neither a player nor a cause, so it can be used where no other reason fits.
  static constexpr const char* REASULT_REASON_GAMEOVER = "The game is over!";
  static constexpr const char* TIP_SELECT_POCKET = "Select target pocket";
  // Rematch, tournament and ranking
  static constexpr const char* WANTREMATCH = "I want to play again!";
  static constexpr const char* CANNOTREMATCH = "I can't play!";
  // Only the word. It has no marker, so a number has to be joined to it.
  static constexpr const char* TOUR_ROUND = "Round";
  static constexpr const char* WAITTING = "waiting...";
  static constexpr const char* PLAYING = "playing...";
  static constexpr const char* WEEK_RANK_NO_RESULT =
      "There are no results available since you didn't play last week.";
  // Doesn't name the new tier, so it fits a promotion to any of them.
  static constexpr const char* WEEK_RANK_LEAGUE_TIER = "You have been promoted to the next league tier!";
  static constexpr const char* TITLE_LAST_WEEK_RESULT = "LAST WEEK'S RESULT";
  // World and region have the same title under two names, so one can change without the other.
  static constexpr const char* RANK_RULE_TITLE_WORLD = "RANKING RULES";
  static constexpr const char* RANK_RULE_TITLE_REGION = "RANKING RULES";
  static constexpr const char* RANK_RULE_TITLE_LEAGUE = "LEAGUE INFORMATION";
  // The compiler joins these pieces into one string, so each piece must itself end with the space
  // or line break before the next. The 7 tiers and the top 3 are fixed words here and must be
  // changed by hand together with the rules.
  static constexpr const char* RANK_LEAGUE_RULE =
      "There are 7 league tiers to climb.\nYour tier is based on your level at the start of the week.\nYou "
      "can move up to the next tier by earning XP and upgrading your level.\nFinish in the top 3 to win a "
      "prize!\nAt the end of each week, come back to check if you have won a league prize, or been promoted "
      "to the next tier!\n[00ff00]If you play with the same opponent more than once in a "
      "week, only the winnings from the 1st match are counted.[-]";
  // Two line breaks in a row leave an empty line between paragraphs. The final paragraph has the
  // same content as the one in the league rules; keep both in step.
  static constexpr const char* RANK_WORLD_REGION_RULE =
      "Rank is based on total weekly winnings.\n\nFinish in the top 3 to win a prize!\n\nAt the end of the "
      "week, come back to check if you have won a prize! \n\nYou need to open the app to claim your "
      "prize.\n\n[00ff00]If you play with the same opponent more than once in a week, only the winnings from "
      "the 1st match are counted.[-]";
  static constexpr const char* Rank_RESULT_DLG_NO_PRIZE_DSP = "You didn't receive any prize from last week";
  // The space at the end separates the label from the value that is added behind it. COINBACK does
  // the same.
  static constexpr const char* EXP = "XP: ";
  static constexpr const char* COINBACK = "Coins back: ";

  // Connection, errors and levels
  static constexpr const char* TIPS = "Tips: ";
  // For level 5 this gives "Need Level 5". UNLOCK_LV below is only the word, without a marker for
  // the number.
  static constexpr const char* LV_NOT_ENOUGH = "Need Level [num]";
  static constexpr const char* UNLOCK_LV = "Level";
  // This text and the next two describe one attempt to connect: under way, succeeded and failed.
  static constexpr const char* CONNECTING = "Connecting...";
  static constexpr const char* CONNECT_SUCCESS = "Connected!";
  static constexpr const char* CONNECT_FAILED = "Connection failed!";
  static constexpr const char* CONNECT = "Connect";
  // The texts for a failed purchase further down repeat these words for coins and gems in
  // constants of their own.
  static constexpr const char* ERROR_NOCOINS = "Not enough coins";
  static constexpr const char* ERROR_NOGEMS = "Not enough gems";
  static constexpr const char* ERROR_SYNCFAILED = "Your data could not be synchronized!";
  static constexpr const char* ERROR_INVALID = "Request is invalid.";
  // Invites the player to try again, so it suits only requests that may be repeated without harm.
  // NO_ANSWER_TEXT is the careful version.
  static constexpr const char* ERROR_TIMEOUT = "No answer. Please try again";
  static constexpr const char* ERROR_OWNED = "You have this already";
  static constexpr const char* ERROR_NONET = "You are not connected!";
  static constexpr const char* ERROR_NOT_LOGINED = "Please log in first";
  // Says that the services are off, while ERROR_CONNECT_SERVER_FAILED asks the player to check
  // their own network.
  static constexpr const char* ERROR_SERVER_DISABLE = "The current services are not available!";
  static constexpr const char* ERROR_CONNECT_SERVER_FAILED =
      "Unable to connect to the server, please check the network!";
  static constexpr const char* ERROR_NOT_ENGOUGH = "Not enough items!";
  static constexpr const char* NOT_SAVED = "Your game cannot be saved. Is the disk full?";
  static constexpr const char* NO_ANSWER = "No answer";
  // A request without an answer may still have been carried out. The player is asked to look
  // first, because a repeat could do the same thing twice.
  static constexpr const char* NO_ANSWER_TEXT = "It may have worked: look before you try again.";
  static constexpr const char* ON_ITS_WAY = "It is on its way";
  // States that the payment went through, so it must not be shown before that is certain.
  static constexpr const char* ON_ITS_WAY_TEXT = "It is paid for. You get it as soon as the server answers.";
  static constexpr const char* PAID_BACK = "You get your money back.";
  static constexpr const char* INVALID_USER = "User information is not correct!";
  // The version number is plain text and doesn't follow the build settings.
  static constexpr const char* FACEBOOK_NEED_HIGH_VERSION = "Need Android system version 2.3 and up!";

  // Operation dialog: its titles, then title and text of the result
  static constexpr const char* OPERATION_CHARGE_TITLE = "CUE CHARGE";
  // A title with dots is for the time while an operation runs, and the titles after it are for its
  // end. The result text then explains the end: "Charged!" goes with "Your cue has all its energy
  // again."
  static constexpr const char* OPERATION_CHARGE_TITLE_HANDING = "Cue Charging...";
  static constexpr const char* OPERATION_CHARGE_TITLE_SUCCESS = "Charged!";
  static constexpr const char* OPERATION_CHARGE_TITLE_FAILED = "Cue Charge Failed!";
  static constexpr const char* OPERATION_CHARGE_RESULT_SUCCESS = "Your cue has all its energy again.";
  static constexpr const char* OPERATION_CHARGE_RESULT_FAILED = "Request is invalid.";
  // Turning auto charge on and turning it off are two operations with a set of texts each. Their
  // failure titles name the state that remains, so "still off" belongs to a failed attempt to turn
  // it on.
  static constexpr const char* OPERATION_CHARGE_OPEN_TITLE_HANDLEING = "Turning on auto charge...";
  static constexpr const char* OPERATION_CHARGE_OPEN_TITLE_SUCCESS = "Auto charge is on";
  static constexpr const char* OPERATION_CHARGE_OPEN_TITLE_FAILED = "Auto charge is still off";
  // Mentions the coins because each automatic recharge is paid with them.
  static constexpr const char* OPERATION_CHARGE_OPEN_RESULT_SUCCESS =
      "From now on this cue recharges itself with your coins.";
  static constexpr const char* OPERATION_CHARGE_OPEN_RESULT_FAILED = "Request is invalid.";
  static constexpr const char* OPERATION_CHARGE_CLOSE_TITLE_HANDLEING = "Turning off auto charge...";
  static constexpr const char* OPERATION_CHARGE_CLOSE_TITLE_SUCCESS = "Auto charge is off";
  static constexpr const char* OPERATION_CHARGE_CLOSE_TITLE_FAILED = "Auto charge is still on";
  static constexpr const char* OPERATION_CHARGE_CLOSE_RESULT_SUCCESS =
      "From now on you recharge this cue yourself.";
  // Speaks of a missing answer, while the failure of turning auto charge on speaks of an invalid
  // request.
  static constexpr const char* OPERATION_CHARGE_CLOSE_RESULT_FAILED = "No answer. Please try again";
  static constexpr const char* OPERATION_BUY_ITEM_TITLE = "BUY ITEM";
  static constexpr const char* OPERATION_BUY_ITEM_TITLE_HANDING = "Purchasing...";
  static constexpr const char* OPERATION_BUY_ITEM_TITLE_SUCCESS = "It's yours!";
  static constexpr const char* OPERATION_BUY_ITEM_TITLE_FAILED = "Purchase Failed!";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_SUCCESS = "";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_NOCOINS = "Not enough coins";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_NOGEMS = "Not enough gems";
  // Three causes of a failed purchase share this general sentence. Their separate names allow one
  // of them to get its own wording later without changing the others.
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_USER_NOT_FOUND = "Request is invalid.";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_OWNED = "You have this already";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_REQUEST_INVALID = "Request is invalid.";
  static constexpr const char* OPERATION_BUY_ITEM_RESULT_FAILED_OTHER = "Request is invalid.";
  static constexpr const char* OPERATION_OPEN_BOX_TITLE = "OPEN BOX";
  static constexpr const char* OPERATION_OPEN_BOX_TITLE_HANDING = "Opening...";
  // Opening a box and spinning have titles for progress and failure, but none for success. Code
  // that chooses a title by state can't expect the same set for each operation.
  static constexpr const char* OPERATION_OPEN_BOX_TITLE_FAILED = "The box did not open";
  // Has the same words as ERROR_NOT_ENGOUGH.
  static constexpr const char* OPERATION_OPEN_BOX_RESULT_FAILED_NOT_ENOUGH = "Not enough items!";
  static constexpr const char* OPERATION_OPEN_BOX_RESULT_FAILED_BAD_DATA = "Request is invalid.";
  static constexpr const char* OPERATION_OPEN_BOX_RESULT_FAILED_OTHER = "Request is invalid.";
  static constexpr const char* OPERATION_GET_CUE_TITLE = "GET CUE";
  static constexpr const char* OPERATION_GET_CUE_TITLE_HANDING = "Getting Cue...";
  // A bought item, a cue and a reward share this success title.
  static constexpr const char* OPERATION_GET_CUE_TITLE_SUCCESS = "It's yours!";
  static constexpr const char* OPERATION_GET_CUE_TITLE_FAILED = "You did not get the cue";
  static constexpr const char* OPERATION_GET_CUE_RESULT_FAILED_INVALID = "Request is invalid.";
  static constexpr const char* OPERATION_REWARD_TITLE = "REWARD";
  static constexpr const char* OPERATION_REWARD_TITLE_HANDING = "Getting Reward...";
  static constexpr const char* OPERATION_REWARD_TITLE_SUCCESS = "It's yours!";
  static constexpr const char* OPERATION_REWARD_TITLE_FAILED = "You did not get the reward";
  // Tells the player that nothing is missing, while the two failures after it give only the
  // general sentence.
  static constexpr const char* OPERATION_REWARD_RESULT_FAILED_OWNED = "You have this already";
  static constexpr const char* OPERATION_REWARD_RESULT_FAILED_BAD_DATA = "Request is invalid.";
  static constexpr const char* OPERATION_REWARD_RESULT_FAILED_INVALID = "Request is invalid.";
  static constexpr const char* OPERATION_SPIN_TITLE = "SPIN";
  static constexpr const char* OPERATION_SPIN_TITLE_HANDING = "Spinning...";
  static constexpr const char* OPERATION_SPIN_TITLE_FAILED = "Spin Failed!";
  // Says that the request failed, not that it was invalid as in the text for other causes.
  static constexpr const char* OPERATION_SPIN_RESULT_FAILED_ERROR = "Request failed.";
  static constexpr const char* OPERATION_SPIN_RESULT_FAILED_OTHER = "Request is invalid.";
  static constexpr const char* OPERATION_FACEBOOK_LINK_TITLE = "FACEBOOK LINK";
  static constexpr const char* OPERATION_FACEBOOK_LINK_TITLE_HANDING = "Facebook linking...";
  static constexpr const char* OPERATION_FACEBOOK_LINK_TITLE_SUCCESS = "Connected!";
  static constexpr const char* OPERATION_FACEBOOK_LINK_TITLE_FAILED = "Link Failed!";
  // Linking has three good outcomes with different texts: linked now, linked before, and the case
  // that ends with up-to-date player data. The caller has to choose by outcome, not only by
  // success.
  static constexpr const char* OPERATION_FACEBOOK_LINK_RESULT_SUCCESS = "You are connected to Facebook.";
  static constexpr const char* OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREADY_LINKED = "Already Linked.";
  static constexpr const char* OPERATION_FACEBOOK_LINK_RESULT_SUCCESS_ALREDAY_TAKEN =
      "Your player data is up to date.";
  // Keeps a failed authorization apart from a link that failed itself.
  static constexpr const char* OPERATION_FACEBOOK_LINK_RESULT_FAILED_AUTH_FAILED = "Facebook auth failed.";
  static constexpr const char* OPERATION_FACEBOOK_LINK_RESULT_FAILED_LINK_ERROR = "Facebook Link Failed.";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_TITLE = "FACEBOOK UNLINK";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_TITLE_HANDING = "Disconnecting from Facebook...";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_TITLE_SUCCESS = "Disconnected!";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_TITLE_FAILED = "Unlink Failed!";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_RESULT_SUCCESS =
      "You are no longer connected to Facebook.";
  // A failed unlink and a missing link give the player the same sentence.
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_UNLINK =
      "You are not connected to Facebook.";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_LINKED =
      "You are not connected to Facebook.";
  // Here a link does exist, but it belongs to a different account, so "not connected" would be
  // wrong.
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_NOT_MATCH =
      "You are connected to another Facebook account.";
  static constexpr const char* OPERATION_FACEBOOK_UNLINK_RESULT_FAILED_AUTH_FAILED =
      "Facebook authorization failed.";

  // Rewards, bonuses and videos
  static constexpr const char* REWARD_DSP_BONUS = "You get a new gift!";
  // Explains why the player receives something other than the gift they already own.
  static constexpr const char* REWARD_DSP_INSTEAD = "You have that already. Here is another gift.";
  // The colour codes enclose only the name of the box, so the rest keeps its normal colour. The 7
  // days are written out and must match the actual rule.
  static constexpr const char* DAILY_BOUNS_DSP =
      "Get a [ffcc33]Rare Box[-] for free by playing the game for 7 consecutive days!";
  static constexpr const char* SLOT_DLG_DAILY_FREE_DSP = "One free spin each day";
  static constexpr const char* FREE_COINS_REWARD_TITLE = "HOURLY BONUS";
  static constexpr const char* FREE_COINS_REWARD_TITLE_HANDING = "Getting Reward...";
  // For 500 coins, the first line is the greeting and the second "500 coins for you!".
  static constexpr const char* FREE_COINS_REWARD_TITLE_SUCCESS = "Welcome back!\n[num] coins for you!";
  static constexpr const char* FREE_COINS_REWARD_TITLE_FAILED = "You did not get the reward";
  // Used without the offer of a video; the next text gives the same advice with the offer. Both
  // say one hour, which must agree with the hourly bonus.
  static constexpr const char* FREE_COINS_REWARD_NO_VIDEO = "Come back in one hour for more free coins.";
  static constexpr const char* FREE_COINS_REWARD_GETMORE =
      "Come back in one hour for more free coins, or watch a video to get more right now.";
  static constexpr const char* FREE_COINS_REWARD_RESULT_FAILED_OWNED = "You have this already";
  static constexpr const char* FREE_COINS_REWARD_RESULT_FAILED_BAD_DATA = "Request is invalid.";
  static constexpr const char* FREE_COINS_REWARD_RESULT_FAILED_INVALID = "Request is invalid.";
  static constexpr const char* AD_REWARD_TITLE = "VIDEO REWARDS";
  static constexpr const char* AD_REWARD_TITLE_HANDING = "Getting Reward...";
  // Coins and gems have a sentence each, because the unit is part of the text and only the number
  // is filled in.
  static constexpr const char* AD_REWARD_TITLE_SUCCESS = "[num] coins for you!";
  static constexpr const char* AD_REWARD_TITLE_SUCCESS_GEM = "[num] gems for you!";
  static constexpr const char* AD_REWARD_TITLE_FAILED = "You did not get the reward";
  static constexpr const char* AD_REWARD_GETMORE = "For watching a video!";
  static constexpr const char* AD_REWARD_RESULT_FAILED_OWNED = "You have this already";
  static constexpr const char* AD_REWARD_RESULT_FAILED_BAD_DATA = "Request is invalid.";
  static constexpr const char* AD_REWARD_RESULT_FAILED_INVALID = "Request is invalid.";
  static constexpr const char* AD_PERPARE_VIDEO_TITLE = "WATCH A VIDEO";
  static constexpr const char* AD_PERPARE_VIDEO_DSP = "Looking for videos.\nPlease wait...";
  static constexpr const char* AD_GET_VIDEO_FAILED_TITLE = "VIDEO UNAVAILABLE";
  static constexpr const char* AD_GET_VIDEO_FAILED_DSP =
      "Sorry, there aren't any videos available right now. Please try again later.";
  // The marker for numbers, to be passed to StrUtil::Replace like PLAYER_REPLACE. Its brackets
  // belong to it and are replaced too, while colour codes next to it stay: "[ffcc33][num][-]"
  // becomes "[ffcc33]50[-]".
  static constexpr const char* REPLASE_NUM = "[num]";
  static constexpr const char* CANNOT_WATCHVIDEO_IN_PLAYING = "You can watch a video after the game.";
  static constexpr const char* PVP_BACK_BONUS_DSP = "Your match was interrupted. This is for you.";
  static constexpr const char* PACK_REWARD_DLG_DSP = "You received the rewards";

  // Shop, cues and names
  static constexpr const char* SHOP_CUE_BOX_DSP =
      "A [ffcc33]CUE PIECE[-] guaranteed in every [ffcc33]CUE BOX[-]!\nFour of the same cue make it yours!";
  // The limit is filled in, so the sentence stays right when the limit changes: 12 gives "A name
  // has no more than 12 letters!"
  static constexpr const char* CHANGE_NAME_LENGTH_IS_BAD = "A name has no more than [num] letters!";
  static constexpr const char* CUE_DLG_DURABILITY_OUT_DSP = "Recharge this cue, or play with another one.";
  static constexpr const char* CUE_DLG_OWNED_DSP = "You have this cue already!";
  // Has the same words as SHOP_CUE_BOX_DSP. If the number of pieces for a cue changes, both texts
  // need the new number.
  static constexpr const char* CUEBOX_DSP =
      "A [ffcc33]CUE PIECE[-] guaranteed in every [ffcc33]CUE BOX[-]!\nFour of the same cue make it yours!";
  // Only the number is coloured; the words around it are not.
  static constexpr const char* CUEBOX_MAX_CHIP = "Up to [ffcc33][num][-] coins";
  // The dialog adds "free spin" at the end.
  static constexpr const char* CUEBOX_PROB_SPIN = "and a [num]% chance of a";

  // Rate, version, Facebook and account dialogs
  static constexpr const char* RATE_DLG_DSP_TITLE = "Rate Feltmoor";
  static constexpr const char* RATE_DLG_DSP_CONTENT = "Enjoying the game? Five stars help us a lot.";
  static constexpr const char* VERSION_UPDATE_DSP_TITLE = "A new Feltmoor is here";
  static constexpr const char* VERSION_UPDATE_DSP = "Update your Feltmoor to ensure the best experience.";
  static constexpr const char* VERSION_UPDATE_BONUS_DSP = "Your bonus for updating";
  // Says that the player can't go on without the update, while VERSION_UPDATE_DSP only recommends
  // it. The code at the start makes the whole text italic.
  static constexpr const char* VERSION_UPDATE_FORCE_DSP =
      "[i]You must download the new version to continue playing and for exciting new features!";
  static constexpr const char* FACEBOOK_DLG_DSP_TITLE = "Connect to safeguard \nyour progress";
  // The 25 gems are part of the text and must change together with the reward. The version for the
  // settings dialog promises no gems.
  static constexpr const char* FACEBOOK_DLG_DSP_CONTENT = "Connect and get [ffcc33]25 gems[-]";
  static constexpr const char* SETTING_DLG_FACEBOOK_DSP_TITLE = "Connect your account";
  static constexpr const char* SETTING_DLG_FACEBOOK_DSP_CONTENT = "Connect to safeguard your progress.";
  static constexpr const char* DELETE_ACCOUNT_DLG_TITLE = "DELETE ACCOUNT";
  // The three tips belong together: what will be lost, how long the deletion can be cancelled, and
  // what to type.
  static constexpr const char* DELETE_ACCOUNT_DLG_TIP1 =
      "You are about to request permanent deletion of your account and all your personal information. If you "
      "tap 'DELETE', we will erase all your account's data, including access, all purchased and gained "
      "items, game progress and levels.";
  // The period of 7 days appears twice in this text, and both must match the real one.
  static constexpr const char* DELETE_ACCOUNT_DLG_TIP2 =
      "[CE3F53]The process of deletion will last for 7 days. You can recover this account and cancel the "
      "process within these 7 days.[-]";
  // The word to type is DELETE. The colour codes stand inside the quotes but are not part of the
  // word, so a check of the input must compare without them.
  static constexpr const char* DELETE_ACCOUNT_DLG_TIP3 =
      "Type '[CE3F53]DELETE[-]' and tap the DELETE button to finish, if you are sure.";
  static constexpr const char* DELETE_ACCOUNT_CONFIRM_DLG_TITLE = "CONTINUE?";
  static constexpr const char* DELETE_ACCOUNT_CONFIRM_DLG_TIP1 =
      "DELETE current account and create a NEW guest account, are you sure?";
  static constexpr const char* DELETE_ACCOUNT_RESULT_DLG_TITLE = "SUCCESSFULLY DELETED";
  static constexpr const char* DELETE_ACCOUNT_RESULT_DLG_TIP1 =
      "Your account has been deleted. \nRestart the game now.";
  static constexpr const char* RECOVER_ACCOUNT_DLG_TITLE = "RECOVER ACCOUNT";
  // This question is for an account whose deletion is still running. The next one is for an
  // account without a deletion, so it leaves that part out.
  static constexpr const char* RECOVER_ACCOUNT_DLG_TIP1_1 =
      "This account is in the process of deletion. Are you sure you want to cancel the deletion and log in "
      "to this account?";
  static constexpr const char* RECOVER_ACCOUNT_DLG_TIP1_2 =
      "Are you sure you want to log in to this account?";
  // Warns about the progress of the account in use now, not about the one that is recovered.
  static constexpr const char* RECOVER_ACCOUNT_DLG_TIP2 =
      "[CE3F53]RECOVERING YOUR ACCOUNT WILL LOSE YOUR CURRENT GAME PROGRESS.[-]";
  static constexpr const char* FACEBOOK_LOGIN_AUTH_DLG_TITLE = "FACEBOOK LOGIN";
  // Meant for a player who refused the permission earlier, as it refers to that decision.
  static constexpr const char* FACEBOOK_LOGIN_AUTH_DLG_TIP1 =
      "You previously denied permission to log in to Facebook. Logging in to your Facebook account will "
      "allow you to synchronize your game data, which is very important for players who change devices.";

  // Boxes and pieces by cue class
  static constexpr std::array<const char*, 3> SHOP_CUE_BOX_ITEM_DSP = {"Guaranteed 1 piece of a normal cue",
                                                                       "Guaranteed 1 piece of a rare cue",
                                                                       "Guaranteed 1 piece of an epic cue"};
  // Entries 0, 1 and 2 are normal, rare and epic, in the same order as in SHOP_CUE_BOX_ITEM_DSP,
  // so one index fits both. A new class needs a larger size and an entry in each array.
  static constexpr std::array<const char*, 3> CUE_DLG_GET_FRAGMENT_DSP = {"You get a piece of a normal cue!",
                                                                          "You get a piece of a rare cue!",
                                                                          "You get a piece of an epic cue!"};

  // Cue information, one line each
  static constexpr std::array<const char*, 6> CUE_INFO_PROPERTY_DSP = {
      "Entry fee payback: [ffcc33][num]%[-] when you lose a match.",
      "XP bonus: [ffcc33]+[num]%[-] in every match.",
      "Makes your shot more powerful.",
      "Increases the guideline length.",
      "Increases the spin of your shot.",
      "Gives you additional time per shot."};
  // For fmt::format: {} stands for the number of units.
  static constexpr const char* CUE_INFO_ENERGY =
      "This cue has {} energy units.\nYou spend one unit for each shot.";
  // The commas matter: without one, the compiler would join two neighbouring texts and leave a
  // null pointer in the last entry, without an error.
  static constexpr std::array<const char*, 3> CUE_INFO_CHARGE_DSP = {
      "Once out of energy, your cue needs a recharge.", "You can recharge your cue energy with coins.",
      "Keep your cue always charged with auto recharge."};

  // Tutorial steps
  static constexpr std::array<const char*, 6> TUTORIAL_STEP_DSP = {
      "Welcome! Before we find you an opponent, we will teach you the controls. Just follow the "
      "instructions.",
      "Drag your finger to move the cue, and aim at the yellow ball.",
      "Drag and release the power bar to make a shot.",
      "Oops, try to pot the yellow ball again!",
      "Tap the 2D/3D button to change the view to 2D now.",
      "You're ready for the first game!"};
  // Matches the second entry of TUTORIAL_STEP_DSP except for the colour of the ball, and is kept
  // outside the array so that the indexes of the steps stay the same.
  static constexpr const char* TUTORIAL_2D_STEP1_DSP =
      "Drag your finger to move the cue, and aim at the red ball.";
};
