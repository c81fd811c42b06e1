#pragma once
#include "server/core/Account.h"

class TestServer;

/// Gives a bonus to the player and returns it for the answer: the amount with and without the VIP factor.
/// `bonus` is the row of VipBonusData that names the factor; -1: no factor. The factor applies to coins,
/// gems, piece coins and vouchers, never to boxes, cues, pieces or spins.
CCItem GiveBonus(Account& account, int bonus, int type, int id, int64_t num);

/// Gives one piece of a cue. If the player owns the cue or already has its four pieces, the piece is replaced
/// by something else. The item still has the piece's id, by which the game finds the cue.
CCItem GiveCuePiece(TestServer& server, Account& account, int id);

/// Adds points to the VIP card, which may raise its level.
CCItem GiveVipPoints(Account& account, int64_t points);
