#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "server/house/TestServer.h"

// What the activities share: the event centre (features/Events.cpp), the festivals, the hampers.

/// Raised for the list of activities (370). Whoever runs one adds its whole record.
struct ListActivities {
  Account& account;
  CCGetActivityResponse& answer;
};
/// The list unasked: an activity begins or ends, a new day comes. To one player, or to all who are here.
void TellActivities(TestServer& server, Account& account);
void TellActivities(TestServer& server);

/// A player collects or refreshes something (71). Whoever runs that activity answers it; until then the
/// result says that it is invalid.
struct HandleContent {
  Account& account;
  const CCHandleActivityContentRequest& request;
  CCHandleActivityContentResponse& answer;
};

/// What players do and activities count.
enum class Deed {
  None,
  Plays8,
  Wins8,
  Plays9,
  Wins9,
  PlaysTour,  ///< a whole tournament, counted when its first match is over
  WinsTour,   ///< a tournament's match
  Wins,
  PlaysFriend,
  Streak,  ///< wins in a row
  Pots,
  Combos,   ///< a pot right after a pot
  Several,  ///< more than one ball with one shot
  Banks,
  Combinations,
  Spins,
  SpinsPaid,
  SendsGift,
  SeesVideo,
};
/// Once, by features/Events.cpp: makes `Did` out of the other events.
void NoteDeeds(TestServer& server);
/// By the name of what a table's row counts: "DAILY_ACT_VN_WIN_8BALL3_0_10000", "ACT_VN_SPIN_0_5".
Deed DeedOf(std::string_view visitName);

/// With numbers. `Streak` says how long it is by now: the longest counts.
using Deeds = std::map<Deed, int>;
/// Raised for each match, shot, spin, gift and video of a player; all that it brought.
struct Did {
  Account& account;
  Deeds deeds;
};
/// The progress that comes of it.
int Progress(const Deeds& deeds, Deed counted, int before);

/// Their numbers, also 0: the game knows a thing only when it was named.
void FillGoods(CCActivityGoods& goods, Account& account, const std::vector<std::pair<int, int>>& typesAndIds);
/// What the actions of an activity cost this player. Who lets somebody off hears `Prices`.
using PriceList = google::protobuf::RepeatedPtrField<CCActivityComCostItem>;
struct Prices {
  Account& account;
  int activity;
  PriceList& list;
};
void FillPrices(TestServer& server, Account& account, int activity, PriceList& prices);
/// As the newer answers name a thing.
CCItemEx ItemEx(const CCItem& item);
