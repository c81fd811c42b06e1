#pragma once
#include <string_view>

/// Returns the number of a layer. Cameras draw and casts hit the layers that they are set to. "Default" is 0;
/// a new name gets the next number, up to 63.
int layerNumber(std::string_view name);
