#pragma once
#include "engine/base/Math.h"

/// The table's measures as it is seen: what is drawn, where lines end and where marks lie. Points are (x, z)
/// in the quarter of pocket 2, in scene units; the rest mirrors them.
struct TableShape {
  static constexpr Vec2 kNose{49.53f, 99.06f};  ///< the cushions' edges
  /// Where a cushion ends at a pocket: its edge turns away from the play.
  struct Jaw {
    Vec2 nose, back;
  };
  struct Mouth {
    Vec2 pocket;  ///< its middle
    Jaw jaws[2];
  };
  static constexpr Mouth kCorner{
      {53.03f, 102.56f}, {{{49.53f, 91.71f}, {54.58f, 96.76f}}, {{42.18f, 99.06f}, {47.23f, 104.11f}}}};
  static constexpr Mouth kMiddle{{53.78f, 0},
                                 {{{49.53f, 7.51f}, {54.79f, 4.47f}}, {{49.53f, -7.51f}, {54.79f, -4.47f}}}};
};
