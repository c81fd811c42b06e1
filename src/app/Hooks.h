#pragma once
#include "engine/base/Ref.h"

/// Connects the lower folders with the player's data: the settings for sound, music, vibration and reminders,
/// the limit for videos, the report of the device's IP address, and one log for the engine and the game.
void installHooks(const Alive& game);
