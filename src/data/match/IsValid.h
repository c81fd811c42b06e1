#pragma once

#include "proto/match.fwd.h"

// The codec has checked each number by itself. These functions check a whole table from the server or the
// opponent, because a match must be able to continue on it.

/// Returns whether the table has all balls and, while a match is running, a turn. Between two matches, the
/// lists of balls may be empty.
bool IsValid(const CCSyncData& table);
/// Returns whether the shot has all balls, and the cue ball is on the table.
bool IsValid(const CCShootStatus& shot);
