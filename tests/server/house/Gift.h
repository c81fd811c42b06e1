#pragma once
#include "server/house/Account.h"

class TestServer;

/// Gives a bonus and returns what to tell the player: the amount with and without the VIP factor. `bonus` is
/// the row of VipBonusData that names the factor, -1: none. Only what can be counted grows: coins, gems,
/// piece coins and vouchers, never boxes, cues, pieces or spins.
CCItem Gift(Account& account, int bonus, int type, int id, int64_t num);

/// One piece of a cue. Of a cue that is owned, or has its four pieces, it becomes something else; the item
/// keeps the piece's id, by which the game finds the cue.
CCItem GiftPiece(TestServer& server, Account& account, int id);

/// Points on the VIP card; with enough of them it becomes a better one.
CCItem GiftVipPoints(Account& account, int64_t points);
