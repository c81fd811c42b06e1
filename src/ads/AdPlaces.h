#pragma once
#include <vector>

#include "ads/library/ImmersiveAdConfig.h"

/// Returns all places for ads in the game: name, type (in the 2D interface or in the 3D scene), id in
/// the SDK, possible aspect ratios, and whether they are requested together or one after the other.
std::vector<ImmersiveAdConfig> AdPlaces();
