#pragma once
#include <string_view>
#include <vector>

/// How many letters must change to make one of the other, whatever their case.
int lettersBetween(std::string_view a, std::string_view b);

/// Which of them was probably meant; empty when there are none.
std::string_view nearestName(std::string_view name, const std::vector<std::string_view>& names);
