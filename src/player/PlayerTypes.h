#pragma once

/// Registers the components of the player's screens, and lets a `MenuLink` open these screens.
void addPlayerTypes();
