#pragma once
#include <string_view>
#include <vector>

/// Returns how many letters must be changed, added or removed to turn `a` into `b`. Ignores case.
int editDistance(std::string_view a, std::string_view b);

/// Returns the name that is most similar to `name`, to suggest it after a typing error. Empty when `names` is
/// empty.
std::string_view nearestName(std::string_view name, const std::vector<std::string_view>& names);
