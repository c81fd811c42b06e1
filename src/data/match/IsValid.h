#pragma once

#include "proto/match.fwd.h"

// `Decode` in proto/Codec.h checks only single numbers. These functions check a whole table from the server
// or the opponent: whether a match can continue with it. They are defined in data/FromServer.cpp.

/// Returns whether the table has all balls and, while a match is running, names the player whose turn it is.
/// When no match is running, the lists of balls may be empty.
bool IsValid(const CCSyncData& table);
/// Returns whether the shot has all balls, and the cue ball is on the table.
bool IsValid(const CCShootStatus& shot);
