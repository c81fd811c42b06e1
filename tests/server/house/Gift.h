#pragma once
#include "server/house/Account.h"

/// Gives a bonus and returns what to tell the player: the amount with and without the VIP factor. `bonus` is
/// the row of VipBonusData that names the factor, -1: none.
CCItem Gift(Account& account, int bonus, int type, int id, int64_t num);
