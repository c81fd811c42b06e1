#pragma once
#include <vector>

#include "ads/library/ImmersiveAdConfig.h"

/// Returns all places for ads in the game: name, interface or scene, id in the SDK, and possible aspect
/// ratios.
std::vector<ImmersiveAdConfig> AdPlaces();
