#pragma once
#include "engine/play/Script.h"

/// Returns the script command `settle`. From any state of the game, it returns to the menu, then checks that
/// the game and the test server agree about what the player has. `runServerCommand` is the script command
/// `server`.
Script::Command settleWith(Script::Command runServerCommand);
/// Adds the script command `home`: goes to the menu at once, like a player who doesn't wait for answers.
void addHomeScript();
/// Returns the script command `chosen`, for use before and after the player replaces or removes something.
/// The next `settle` fails if the old state has come back.
Script::Command chosenWith(Script::Command runServerCommand);
