#pragma once
#include <string>
#include <vector>

/// A fault in a layout file: gathered by the layout check, a warning in the log while the game runs.
void layoutFault(std::vector<std::string>* errors, std::string text);
