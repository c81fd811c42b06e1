/*
 * Gives each layer name a fixed number, its index in one process-wide list that only grows, so a
 * number once handed out stays valid.
 */
#include "engine/scene/Layers.h"

#include <algorithm>
#include <deque>
#include <stdexcept>
#include <string>

namespace {
constexpr size_t kMaxLayers = 64;  // bits of Camera::layerMask

std::deque<std::string>& layers() {
  static auto& names = *new std::deque<std::string>{"Default"};
  return names;
}
}  // namespace

int layerNumber(std::string_view name) {
  auto& names = layers();
  const auto at = std::find(names.begin(), names.end(), name);
  if (at != names.end()) return int(at - names.begin());
  // Checked before adding, so the highest number is 63.
  if (names.size() == kMaxLayers) throw std::length_error("more than 64 layers");
  names.emplace_back(name);
  return int(names.size()) - 1;
}
