#pragma once
#include <string>
#include <vector>

/// Brings adverts into the game if this start wants them. "--ads=house" hangs the house's own signs in every
/// place, "--ads=debug" also tells about each what its SDK thinks. Otherwise nothing is made, loaded or
/// asked.
void StartAdverts(const std::vector<std::string>& options);

/// The screens that only adverts have, for their layouts.
void addAdTypes();
