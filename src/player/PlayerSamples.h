#pragma once

/// Sample data for looking at the player's screens: `--show` and a script's `open`.
void addPlayerSamples();
