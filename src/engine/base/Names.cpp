#include "engine/base/Names.h"

#include <algorithm>
#include <cctype>
#include <numeric>

int editDistance(std::string_view a, std::string_view b) {
  // Levenshtein distance. row[j]: the distance from the first letters of `a` to the first j letters of `b`.
  std::vector<int> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 0; i < a.size(); ++i) {
    int diagonal = row[0]++;
    for (size_t j = 0; j < b.size(); ++j) {
      const int change = diagonal + (std::tolower(a[i]) != std::tolower(b[j]));
      diagonal = row[j + 1];
      row[j + 1] = std::min({change, row[j] + 1, diagonal + 1});
    }
  }
  return row.back();
}

std::string_view nearestName(std::string_view name, const std::vector<std::string_view>& names) {
  const auto nearest = std::min_element(names.begin(), names.end(), [name](auto a, auto b) {
    return editDistance(name, a) < editDistance(name, b);
  });
  return nearest == names.end() ? std::string_view() : *nearest;
}
