/*
 * Maps a player's level to one of the leagues, and a league's number to its data.
 */
#include "data/tables/play/League.h"

#include <algorithm>

// Must stay sorted by `fromLevel`, because `OfLevel` stops at the first higher one.
const std::array<League, 7> League::kAll = {{{"Bronze", 1, {0.96f, 0.7f, 0.48f, 1}},
                                             {"Silver", 16, {0.85f, 0.89f, 0.97f, 1}},
                                             {"Gold", 31, {1, 0.886f, 0.478f, 1}},
                                             {"Emerald", 51, {0.616f, 0.941f, 0.722f, 1}},
                                             {"Sapphire", 76, {0.6f, 0.79f, 1, 1}},
                                             {"Ruby", 101, {1, 0.64f, 0.68f, 1}},
                                             {"Diamond", 151, {0.78f, 0.96f, 1, 1}}}};

// Finds the first league above the level and goes one back: level 31 stops at Emerald (3) and
// gives 2, Gold. Starting at Silver keeps the result at 0 or more.
int League::OfLevel(int level) {
  const auto above = std::find_if(kAll.begin() + 1, kAll.end(),
                                  [level](const League& league) { return league.fromLevel > level; });
  return int(above - kAll.begin()) - 1;
}

const League& League::At(int league) { return kAll[size_t(std::clamp(league, 0, int(kAll.size()) - 1))]; }
