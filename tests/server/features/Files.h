#pragma once
#include "server/house/TestServer.h"

/// A package of assets/bundles as the game has to be told of it: name, digest and address. Nothing when there
/// is none, or nothing is served.
std::optional<CCFileItem> Package(const TestServer& server, const std::string& name);
