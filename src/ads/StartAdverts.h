#pragma once
#include <string>
#include <vector>

/// Adds ads to the game if a start option asks for them: "--ads=house" shows the images of `HouseAds` in
/// every place, "--ads=debug" also shows the SDK's checks of each ad. Without such an option, this does
/// nothing.
void StartAdverts(const std::vector<std::string>& options);

/// Registers the component types that the layouts of ads use.
void addAdTypes();
