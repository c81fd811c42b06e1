#pragma once
#include <string>
#include <vector>

/// Reports a fault in a layout file: adds it to `errors`, or logs a warning when `errors` is null.
void reportLayoutFault(std::vector<std::string>* errors, std::string text);
