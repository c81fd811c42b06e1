#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "server/house/TestServer.h"

// What the activities share: the event centre (features/Events.cpp), the festivals, the hampers.

/// Raised to fill the list of activities (370). The feature of each running activity adds its record.
struct ListActivities {
  Account& account;
  CCGetActivityResponse& answer;
};
/// Send the list of activities without a request, to one player or to all players online. Call when an
/// activity begins or ends, and at midnight.
void TellActivities(TestServer& server, Account& account);
void TellActivities(TestServer& server);

/// Raised when a player collects or refreshes something in an activity (71). The feature of that activity
/// fills the answer, whose result is "invalid" until then.
struct HandleContent {
  Account& account;
  const CCHandleActivityContentRequest& request;
  CCHandleActivityContentResponse& answer;
};

/// What players do, as far as activities count it.
enum class Deed {
  None,
  Plays8,
  Wins8,
  Plays9,
  Wins9,
  PlaysTour,  ///< a whole tournament, counted when its first match is over
  WinsTour,   ///< a match of a tournament
  Wins,
  PlaysFriend,
  Streak,  ///< wins in a row
  Pots,
  Combos,   ///< a pot directly after another pot
  Several,  ///< more than one ball with one shot
  Banks,
  Combinations,
  Spins,
  SpinsPaid,
  SendsGift,
  SeesVideo,
};
/// Raises `Did` whenever a deed happens. Called once, by features/Events.cpp.
void NoteDeeds(TestServer& server);
/// Returns the deed that a table row counts, by the row's `m_VisitName`, such as
/// "DAILY_ACT_VN_WIN_8BALL3_0_10000" or "ACT_VN_SPIN_0_5".
Deed DeedOf(std::string_view visitName);

/// How often each deed was done. For `Streak`, this is the current number of wins in a row.
using Deeds = std::map<Deed, int>;
/// Raised for each match, shot, spin, gift and video of a player, with all its deeds.
struct Did {
  Account& account;
  Deeds deeds;
};
/// Returns the new progress of a task that counts this deed. For `Streak`, it is the longest streak.
int Progress(const Deeds& deeds, Deed counted, int before);

/// Adds the amounts of these goods, even if they are 0: the game only knows goods that the server has named.
void FillGoods(CCActivityGoods& goods, Account& account, const std::vector<std::pair<int, int>>& typesAndIds);
using PriceList = google::protobuf::RepeatedPtrField<CCActivityComCostItem>;
/// Raised while `FillPrices` lists what an activity's actions cost this player. Features may lower the
/// prices.
struct Prices {
  Account& account;
  int activity;
  PriceList& list;
};
void FillPrices(TestServer& server, Account& account, int activity, PriceList& prices);
/// Converts an item to the form that newer answers use.
CCItemEx ItemEx(const CCItem& item);
