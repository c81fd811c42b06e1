#pragma once
#include "engine/base/Math.h"

/// The look of a cue: its colours (linear, not sRGB) and its ornaments. The shop's images are drawn from the
/// same table.
struct CueLook {
  Vec3 sleeve{0.060f, 0.016f, 0.010f}, inlay{0.10f, 0.20f, 0.16f}, wrap{0.1f}, shaft{0.74f, 0.54f, 0.30f};
  Vec3 accent{0.1f}, metal{0.75f, 0.70f, 0.60f};
  int spears = 4;                    ///< number of pointed inlays
  int fore = 0, grip = 0, butt = 0;  ///< the ornament of each section, by its number in cue.frag
  bool jewels = false;               ///< the collars have jewels

  /// Returns the look of a cue. A cue that is neither in the table nor in a downloaded package looks like
  /// Var::INSTEAD_CUE_ID.
  static const CueLook& of(int id);
};
