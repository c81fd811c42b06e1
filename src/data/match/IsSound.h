#pragma once

#include "proto/match.fwd.h"

// The codec has let no single number through that cannot be. These look at the whole: what server and
// opponent send about a table is taken over only when it can be played on.

/// A whole table, and for a running match whose turn it is.
bool IsSound(const CCSyncData& table);
/// A whole table with a cue ball to strike.
bool IsSound(const CCShootStatus& shot);
