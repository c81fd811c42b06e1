#pragma once
#include "engine/play/Script.h"

/// Returns the script command `settle`. From any state of the game, it finds the way back to the menu, then
/// checks that the game and the test server agree about what the player has. `order` is the command `server`.
Script::Command settleWith(Script::Command order);
/// Adds the script command `home`: goes to the menu at once, like a player who doesn't wait for answers.
void addHomeScript();
/// Returns the script command `chosen`. The next `settle` fails if something is back that the player had
/// replaced or removed by now.
Script::Command chosenWith(Script::Command order);
