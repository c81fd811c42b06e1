#pragma once

#include "proto/match.fwd.h"

// The codec has checked each number by itself. These functions check a whole table from the server or the
// opponent, because a match must be able to continue on it.

/// Whether all balls are there, and for a running match also whose turn it is. Between matches the lists may
/// be empty.
bool IsValid(const CCSyncData& table);
/// Whether all balls are there, and the cue ball is on the table.
bool IsValid(const CCShootStatus& shot);
