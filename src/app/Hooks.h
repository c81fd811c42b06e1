#pragma once
#include "engine/base/Ref.h"

/// The folders engine/, core/ and platform/ don't include data/. So this function gives them what they need
/// from the player's data: the settings for sound, music, vibration and reminders, and the limit for video
/// ads. Also sends the device's IP address to the server, and adds the engine's messages to the game's log.
void installHooks(const Alive& game);
