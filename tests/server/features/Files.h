#pragma once
#include "server/core/TestServer.h"

/// Describes a package of assets/bundles for the game: name, digest and address. Returns nothing if there is
/// no such package or no web server.
std::optional<CCFileItem> Package(const TestServer& server, const std::string& name);
