#pragma once
#include <string>
#include <vector>

/// Adds ads to the game if a start option asks for them: "--ads=house" shows sample images in every place for
/// ads, "--ads=debug" also shows which checks of the ads SDK each ad has passed. Without such an option, this
/// does nothing.
void StartAdverts(const std::vector<std::string>& options);

/// Registers the component types that the layouts of ads use.
void addAdTypes();
