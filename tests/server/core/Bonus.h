#pragma once
#include "server/core/Account.h"

class TestServer;

constexpr int kNoVipBonus = -1;
/// Gives a bonus to the player and returns it for the answer: the amount with and without the VIP factor.
/// `vipBonus` is the id of the factor (`Var::VIP_BONUS_ID_...`), or `kNoVipBonus`. The factor applies to
/// coins, gems, piece coins and vouchers, never to boxes, cues, pieces or spins.
CCItem GiveBonus(Account& account, int vipBonus, int type, int id, int64_t num);

/// Gives pieces of a cue. If the player owns the cue or already has its four pieces, they are replaced by
/// something else. The returned item still has the piece's id, by which the game finds the cue.
CCItem GiveCuePiece(TestServer& server, Account& account, int id, int64_t num = 1);

/// Adds points to the player's VIP card, which may raise its level. Returns the points for the answer.
CCItem GiveVipPoints(Account& account, int64_t points);
