#pragma once
#include <array>

#include "engine/base/Math.h"

/// The seven leagues. In which one a player stands their level says, at the start of each week. The emblems
/// are league:League_0 to League_6.
struct League {
  const char* name;
  int fromLevel;  ///< from 1
  Color color;    ///< in which the name is written

  static const std::array<League, 7> kAll;
  static int OfLevel(int level);
  /// The nearest one for a number that is none.
  static const League& At(int league);
};
