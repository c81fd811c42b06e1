#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "server/core/TestServer.h"

// Shared code of all activities. These are the event centre (features/Events.cpp), the festivals and the
// hampers.

/// Raised to fill the list of activities (message 370). The feature of each running activity adds its record.
struct ListActivities {
  Account& account;
  CCGetActivityResponse& answer;
};
/// Send the list of activities without a request, to one player or to all players online. Call at midnight,
/// when an activity begins or ends, and after a command that changes something in the list.
void SendActivities(TestServer& server, Account& account);
void SendActivities(TestServer& server);

/// Raised when a player collects or refreshes something in an activity (message 71). The feature of that
/// activity fills the answer. If no feature does, the answer's result is RESULT_ERR_INVALID.
struct ContentRequest {
  Account& account;
  const CCHandleActivityContentRequest& request;
  CCHandleActivityContentResponse& answer;
};

/// What activities count.
enum class PlayerAction {
  None,    ///< for tasks that count something else, see `ActionOf`
  Plays8,  ///< a match of 8-ball, not in a tournament
  Wins8,
  Plays9,
  Wins9,
  PlaysTour,    ///< a whole tournament, counted when its first match is over
  WinsTour,     ///< a match of a tournament
  Wins,         ///< any match
  PlaysFriend,  ///< a match against a friend
  WinStreak,    ///< wins in a row
  Pots,
  Combos,       ///< a pot directly after another pot
  PotsSeveral,  ///< more than one ball with one shot
  Banks,
  Combinations,  ///< a pot of a ball that another ball has hit, not the cue ball
  Spins,         ///< a free turn of a wheel
  SpinsPaid,     ///< a turn of the wheel for gems
  SendsGift,
  WatchesVideo,
};
/// Raises `ActionsDone` whenever a player does something that activities count. Called once, by
/// features/Events.cpp.
void WatchPlayerActions(TestServer& server);
/// Returns the action that a task counts, by the `m_VisitName` of the task's table row, such as
/// "DAILY_ACT_VN_WIN_8BALL3_0_10000" or "ACT_VN_SPIN_0_5".
PlayerAction ActionOf(std::string_view visitName);

/// How often each action was done. For `WinStreak`, this is the current number of wins in a row.
using ActionCounts = std::map<PlayerAction, int>;
/// Raised after a match, shot, spin, gift or video in which the player has done some of these actions.
struct ActionsDone {
  Account& account;
  ActionCounts actions;
};
/// Returns the new progress of a task that counts `action`. `progress`: before these counts. For `WinStreak`,
/// the progress is the longest streak.
int NewProgress(const ActionCounts& counts, PlayerAction action, int progress);

/// Adds the amounts of these goods, even if they are 0: the game only knows goods that the server has named.
void FillGoods(CCActivityGoods& goods, Account& account, const std::vector<std::pair<int, int>>& typesAndIds);
using PriceList = google::protobuf::RepeatedPtrField<CCActivityComCostItem>;
/// Raised while `FillPrices` lists what an activity's actions cost this player. Features may lower the
/// prices.
struct ListPrices {
  Account& account;
  int activity;
  PriceList& list;
};
void FillPrices(TestServer& server, Account& account, int activity, PriceList& prices);
/// Converts an item to the form that newer answers use.
CCItemEx ToItemEx(const CCItem& item);
/// Does the same as `GiveBonus`, for a prize that the player may already have. A cue that the player owns, or
/// a piece of a cue that needs no more pieces, is replaced as the tables say.
CCItemEx GiveOrReplace(TestServer& server, Account& account, int vipBonus, int type, int id, int64_t num);
