#pragma once

/// Registers the script commands `match`, `play`, `replay` and `tables`. The README describes them.
void addMatchCommands();
