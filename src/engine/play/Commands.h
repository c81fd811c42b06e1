#pragma once

/// Registers what every script can say: wait, tap, drag, key, type, check, shot, tree, app, chaos.
void addScriptCommands();
