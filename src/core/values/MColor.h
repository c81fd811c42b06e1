#pragma once
#include "engine/base/Math.h"

/// Colours that several screens use.
struct MColor {
  static constexpr Color YELLOW_PLAY_TIP{1, 203 / 255.f, 91 / 255.f, 1};  ///< tips in a match
  static constexpr Color BLACK{0, 0.1f, 0, 1};  ///< not pure black, which would draw an image in greys
};
