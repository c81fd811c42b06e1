#pragma once
#include <string>
#include <vector>

/// Reports a fault in a layout file. The layout check collects the faults in `errors`. Without `errors`,
/// while the game runs, a fault is a warning in the log.
void reportLayoutFault(std::vector<std::string>* errors, std::string text);
