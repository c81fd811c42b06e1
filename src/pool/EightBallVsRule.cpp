#include "pool/EightBallVsRule.h"

#include <utility>

namespace pool {

void EightBallVsRule::resetBalls(std::span<PoolBall> balls) {
  if (isBallPosFromNet) return PlaceFromNet(balls);

  std::array<Spot, 16> spots;
  spots[0] = {kHeadSpotX, 0};
  int ball = 1;
  for (int column = 0; column < 5; column++) {
    for (int row = 0; row <= column; row++) {
      Spot& spot = spots[ball++] = RackSpot(column, row);
      if (IsRandomPos) {  // move each ball by up to 1 mm
        spot.x += random.value();
        spot.y += random.value();
      }
    }
  }

  const auto swap = [&](int a, int b) { std::swap(spots[a], spots[b]); };
  const auto mirror = [&] {
    for (int i = 1; i < 16; i++) spots[i].y = -spots[i].y;
  };
  swap(5, 8);  // the 8 belongs in the middle
  if (IsRandomPos) {
    // Mix solids and stripes, so that the two corners at the back are a solid and a stripe.
    swap(2, 10);
    swap(6, 11);
    swap(7, 14);
    mirror();  // the chances stay equal, but without this line, a seed would give another rack
    if (random.Range(0, 2) == 1) {  // each solid changes places with a stripe
      for (int i = 1; i < 8; i++) swap(i, i + 8);
    }
    for (int i = 1; i < 8; i++) {  // shuffle the solids, and the stripes
      swap(i, 1 + random.Range(0, i));
      swap(i + 8, 9 + random.Range(0, i));
    }
    if (random.Range(0, 2) == 1) mirror();
  }
  for (size_t i = 0; i < balls.size() && i < spots.size(); i++) PlaceBall(balls[i], spots[i].x, spots[i].y);
}

}  // namespace pool
