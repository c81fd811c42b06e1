#pragma once
#include <string_view>

/// Returns the number of a layer. Each camera draws only the layers in its list. "Default" is 0; a new name
/// gets the next number, up to 63.
int layerNumber(std::string_view name);
