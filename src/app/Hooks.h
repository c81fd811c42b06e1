#pragma once
#include "engine/base/Ref.h"

/// Joins what the lower folders leave open: the player's settings for sound, music, vibration and reminders,
/// the allowance for videos, the report of the device's address, one log for the engine and the game.
void joinHooks(const Alive& game);
