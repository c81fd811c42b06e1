#pragma once
#include <string_view>

/// The one answer to what the game cannot do yet: the player sees a short tip, the log a warning.
/// Its callers are the list of what is missing.
void NotYet(std::string_view name);
