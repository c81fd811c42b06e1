#pragma once

/// Registers the components and menu links of the player's screens.
void addPlayerTypes();
