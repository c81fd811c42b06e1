#pragma once

/// Adds sample data, so that `--show` and a script's `open` can show the player's screens.
void addPlayerSamples();
