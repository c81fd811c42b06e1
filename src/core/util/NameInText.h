#pragma once
#include <algorithm>
#include <cstdint>
#include <string>

/// Prepares a player's name for one of the game's texts: NameInText(name) + " is the champion!". Otherwise a
/// text that begins with an Arabic or Hebrew name would run from right to left, with the name at its end.
inline std::string NameInText(const std::string& name) {
  constexpr uint8_t kHebrew = 0xD6;  // first byte of the first script that runs from right to left
  const bool runsToRight = std::ranges::all_of(name, [](char c) { return uint8_t(c) < kHebrew; });
  // These two invisible characters isolate the name: its direction doesn't affect the text around it.
  return runsToRight ? name : "\u2068" + name + "\u2069";
}
