#pragma once
#include "engine/base/Math.h"

/// The table's dimensions for everything that is drawn: its meshes, the guide lines' ends, the pocket marks.
/// Points are (x, z) in scene units, in the quarter with pocket 2. The other quarters are mirrored.
struct TableShape {
  /// x of the long cushions' edges, z of the short cushions' edges.
  static constexpr Vec2 kNose{49.53f, 99.06f};
  /// The end of a cushion at a pocket. Its edge runs from the corner at the cloth (`nose`) to the wood
  /// (`back`).
  struct Jaw {
    Vec2 nose, back;
  };
  struct Mouth {
    Vec2 pocket;  ///< centre
    /// At a corner pocket: the jaw of the long side, the jaw of the short side. At a middle pocket, which is
    /// on the border between two quarters: the jaw with z > 0, the jaw with z < 0.
    Jaw jaws[2];
  };
  static constexpr Mouth kCorner{
      {53.03f, 102.56f}, {{{49.53f, 91.71f}, {54.58f, 96.76f}}, {{42.18f, 99.06f}, {47.23f, 104.11f}}}};
  static constexpr Mouth kMiddle{{53.78f, 0},
                                 {{{49.53f, 7.51f}, {54.79f, 4.47f}}, {{49.53f, -7.51f}, {54.79f, -4.47f}}}};
};
