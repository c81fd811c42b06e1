#pragma once
#include "server/house/House.h"

/// A package of assets/bundles as the game has to be told of it: name, digest and address. Nothing when there
/// is none, or nothing is served.
std::optional<CCFileItem> Package(const House& house, const std::string& name);
