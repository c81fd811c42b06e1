#pragma once

/// Registers the components of the player's screens, and hangs their doors.
void addPlayerTypes();
