#pragma once
#include "engine/play/Script.h"

/// The script command `settle`, for a game that anything may have happened to. `order` is the command
/// `server`.
Script::Command settleWith(Script::Command order);
/// `home`: to the menu at once, as people go who wait for no answer.
void addHomeScript();
/// `chosen`: what the player has changed by now has to hold at the next `settle`.
Script::Command chosenWith(Script::Command order);
