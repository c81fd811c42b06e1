#pragma once
#include <array>

#include "engine/base/Math.h"

/// The seven leagues. A player's level at the start of the week decides the league. The emblems are
/// league:League_0 to League_6.
struct League {
  const char* name;
  int fromLevel;  ///< the lowest level of the league; levels start at 1
  Color color;    ///< of the name

  static const std::array<League, 7> kAll;
  static int OfLevel(int level);
  /// Returns the nearest league for a number out of range.
  static const League& At(int league);
};
