#pragma once
#include <string_view>

/// Layers by name: what a camera draws and a cast meets. "Default" is 0; new names get the next number, up
/// to 63.
int layerNumber(std::string_view name);
