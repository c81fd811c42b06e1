#pragma once

/// Registers the script commands that work in every game, such as wait, tap, drag and check.
void addScriptCommands();
