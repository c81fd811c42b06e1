#pragma once
#include <vector>

#include "ads/library/ImmersiveAdConfig.h"

/// Every place for adverts in the game: its name, where it is, the SDK's unit, and the ratios that fit.
std::vector<ImmersiveAdConfig> AdPlaces();
