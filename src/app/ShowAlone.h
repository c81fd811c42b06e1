#pragma once
#include <string>

/// Puts one layout on the screen as the game draws it, at the window's own factors but without the game
/// behind it. A dialog opens as a script's `open` does, with its sample data. False when there is no such
/// layout.
bool ShowAlone(const std::string& path);
