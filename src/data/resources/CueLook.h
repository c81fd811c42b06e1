#pragma once
#include "engine/base/Math.h"

/// What differs from cue to cue: colours as light, and what is inlaid. The same table draws the shop's
/// pictures.
struct CueLook {
  Vec3 sleeve{0.060f, 0.016f, 0.010f}, inlay{0.10f, 0.20f, 0.16f}, wrap{0.1f}, shaft{0.74f, 0.54f, 0.30f};
  Vec3 accent{0.1f}, metal{0.75f, 0.70f, 0.60f};
  int spears = 4;
  int fore = 0, grip = 0, butt = 0;  ///< ornaments, as cue.frag counts them
  bool jewels = false;               ///< stones in the collars

  /// By cue id. One that neither the table nor its own package describes looks like Var::INSTEAD_CUE_ID.
  static const CueLook& of(int id);
};
