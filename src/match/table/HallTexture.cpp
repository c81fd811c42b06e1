#include "match/table/HallTexture.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/vec2.hpp>

#include "engine/base/Math.h"

namespace {
// The size of the walls in scene units. In hall.frag, `WALL` is half of kWallLength, and `TOP` is
// kWallHeight. All positions and sizes below are in these units: x along the walls, y from the floor.
constexpr float kWallLength = 920, kWallHeight = 240, kAllWalls = 4 * kWallLength;
constexpr int kWidth = 1024, kHeight = 256;  // of the image, pixels

// Colours, as linear light.
constexpr Vec3 kPlum{0.026f, 0.009f, 0.024f}, kNight{0.007f, 0.003f, 0.009f};
constexpr Vec3 kWood{0.040f, 0.013f, 0.006f}, kPanel{0.022f, 0.007f, 0.004f}, kBrass{0.34f, 0.17f, 0.05f};
constexpr Vec3 kLamp{1.0f, 0.50f, 0.17f}, kBulb{1.0f, 0.86f, 0.55f};

/// Paints coloured light with soft edges. `half`: half the size of a shape. `soft`: half the width of its
/// edge.
class Painter {
 public:
  /// Paints a box over what is there.
  void box(Vec2 middle, Vec2 half, Vec3 light, float soft = 2) {
    brush(middle, half + soft, [&](Vec3& pixel, Vec2 p) {
      const Vec2 coverage = glm::smoothstep(Vec2(-soft), Vec2(soft), half - glm::abs(p));
      pixel = glm::mix(pixel, light, std::min(coverage.x, coverage.y));
    });
  }
  /// Paints a horizontal band around the whole hall.
  void band(float y, float half, Vec3 light, float soft = 2) {
    box({kAllWalls / 2, y}, {kAllWalls / 2, half}, light, soft);
  }
  /// Paints the upper half of an ellipse. `foot`: the middle of its lower edge.
  void dome(Vec2 foot, Vec2 radius, Vec3 light, float soft = 3) {
    brush(foot, radius + soft, [&](Vec3& pixel, Vec2 p) {
      // Here, `coverage` is roughly the distance from the curved edge, positive inside; `p.y` is the distance
      // from the lower edge. `* 2`: the curved edge is only half as soft as the lower edge.
      const float coverage = (1 - glm::length(p / radius)) * radius.y;
      pixel = glm::mix(pixel, light, glm::smoothstep(-soft, soft, std::min(coverage * 2, p.y)));
    });
  }
  /// Adds an ellipse of light to what is there, brightest in the middle.
  void glow(Vec2 middle, Vec2 reach, Vec3 light) {
    brush(middle, reach, [&](Vec3& pixel, Vec2 p) {
      const float coverage = std::max(1 - glm::dot(p / reach, p / reach), 0.0f);
      pixel += light * coverage * coverage * coverage;
    });
  }

  /// Returns the image. It contains the square root of the light, which hall.frag squares again.
  Pixels finish() const {
    Pixels pixels{kWidth, kHeight, {}};
    pixels.rgba.reserve(light_.size() * 4);
    for (const Vec3& light : light_) {
      for (int k = 0; k < 3; ++k)
        pixels.rgba.push_back(uint8_t(std::sqrt(std::clamp(light[k], 0.0f, 1.0f)) * 255 + 0.5f));
      pixels.rgba.push_back(255);
    }
    return pixels;
  }

 private:
  /// Calls `paint` for each pixel near `middle`, with the pixel's position relative to `middle`.
  template <class Paint>
  void brush(Vec2 middle, Vec2 reach, Paint paint) {
    constexpr Vec2 kTexel{kAllWalls / kWidth, kWallHeight / kHeight};
    const glm::ivec2 from(glm::floor((middle - reach) / kTexel)), to(glm::ceil((middle + reach) / kTexel));
    for (int y = std::max(from.y, 0); y < std::min(to.y, kHeight); ++y)
      for (int x = from.x; x < to.x; ++x)  // a shape at the last wall's end continues on the first wall
        paint(light_[size_t(y * kWidth + (x + kWidth) % kWidth)], (Vec2(x, y) + 0.5f) * kTexel - middle);
  }
  std::vector<Vec3> light_ = std::vector<Vec3>(size_t(kWidth) * kHeight);
};

/// Mahogany panels below, plum wallpaper above, a brass line between them.
void paintWalls(Painter& paint) {
  constexpr float kPanelWidth = 92, kPanelTop = 94;
  paint.band(kWallHeight / 2, kWallHeight, kNight);
  paint.band(kPanelTop, 75, kPlum, /*soft=*/70);
  paint.band(45, 48, kWood);
  for (float x = kPanelWidth / 2; x < kAllWalls; x += kPanelWidth) paint.box({x, 46}, {34, 32}, kPanel);
  paint.band(kPanelTop, 1.6f, kBrass * 0.5f);
}

/// Paints a picture in a brass frame, with a lamp above it.
void paintPicture(Painter& paint, Vec2 at, Vec2 half, Vec3 light) {
  paint.glow(at + Vec2(0, half.y), half * 2.2f, kLamp * 0.07f);
  paint.box(at, half + 3.0f, kBrass * 0.45f);
  paint.box(at, half, light * 0.5f);
  paint.glow(at + Vec2(0, half.y * 0.3f), half * 1.1f, light * 2.0f);
  paint.box(at + Vec2(0, half.y + 8), {half.x * 0.4f, 1.5f}, kLamp * 0.8f);
}

/// Paints a rack with eight cues.
void paintCues(Painter& paint, Vec2 at) {
  constexpr Vec3 kMaple{0.42f, 0.25f, 0.11f}, kEbony{0.03f, 0.01f, 0.01f}, kRed{0.16f, 0.02f, 0.03f};
  paint.glow(at, {110, 95}, kLamp * 0.08f);
  paint.box(at, {62, 52}, kWood * 1.6f);
  for (int i = 0; i < 8; ++i) {
    const float x = at.x - 49 + 14 * float(i);
    paint.box({x, at.y + 12}, {1.8f, 36}, kMaple, 1.5f);
    paint.box({x, at.y - 32}, {2.4f, 16}, i % 3 ? kEbony : kRed, 1.5f);  // every third butt is red
  }
  for (const float y : {-30.0f, 36.0f}) paint.box(at + Vec2(0, y), {62, 2}, kBrass * 0.7f);
}

/// Paints three shelves with bottles, and a counter below them.
void paintBar(Painter& paint, float x) {
  constexpr Vec3 kDrinks[] = {{0.80f, 0.30f, 0.05f},  // whisky, absinthe, sherry, Campari, white wine
                              {0.05f, 0.26f, 0.10f},
                              {0.75f, 0.50f, 0.20f},
                              {0.50f, 0.05f, 0.03f},
                              {0.90f, 0.60f, 0.25f}};
  paint.glow({x, 145}, {260, 130}, kLamp * 0.16f);
  paint.box({x, 150}, {176, 54}, kWood * 0.6f);
  uint32_t random = 7;  // always the same numbers, so that the bar never changes
  for (const float shelf : {100.0f, 134.0f, 168.0f}) {
    paint.glow({x, shelf + 4}, {185, 30}, kLamp * 0.28f);  // lit from below
    for (float bottle = x - 156; bottle < x + 160; bottle += 13) {
      random = random * 1664525u + 1013904223u;
      if ((random >> 16 & 7) == 0) continue;  // a gap on the shelf
      const float halfHeight = 6 + float(random >> 29);
      const Vec3 glass =
          kDrinks[(random >> 20) % std::size(kDrinks)] * (0.25f + float(random >> 24 & 15) * 0.05f);
      paint.box({bottle, shelf + halfHeight}, {2.6f, halfHeight}, glass);
      paint.box({bottle, shelf + 2 * halfHeight + 3}, {0.8f, 4}, glass * 0.6f, 1.5f);  // the neck
      paint.glow({bottle - 1, shelf + halfHeight}, {4, 7}, glass);
    }
    paint.box({x, shelf - 1}, {172, 1.4f}, kBrass * 0.8f, 1.5f);
  }
  paint.box({x, 46}, {200, 48}, kWood * 1.5f);  // the counter
  for (int i = -2; i <= 2; ++i) paint.box({x + 70 * float(i), 42}, {27, 30}, kPanel * 1.4f);
  paint.box({x, 95}, {206, 3}, kBrass * 1.3f);
  paint.box({x, 12}, {200, 1.5f}, kBrass * 0.9f);
}

/// Paints a lamp with a green shade, which hangs from the ceiling. `foot`: the middle of the lower edge.
void paintLamp(Painter& paint, Vec2 foot) {
  paint.glow(foot, {230, 150}, kLamp * 0.11f);
  paint.glow(foot - Vec2(0, 10), {95, 62}, kLamp * 0.22f);
  paint.box(foot + Vec2(0, 48), {1.2f, 30}, kNight, 1.5f);  // the cord
  paint.dome(foot, {54, 30}, {0.010f, 0.085f, 0.055f});
  paint.dome(foot + Vec2(-12, 12), {24, 8}, {0.05f, 0.20f, 0.13f}, 5);
  paint.box(foot, {54, 2.6f}, kBulb);
  paint.glow(foot - Vec2(0, 3), {80, 16}, kLamp * 0.4f);
}
}  // namespace

Pixels hallPixels() {
  Painter paint;
  paintWalls(paint);
  // The walls at +z, +x, -z and -x.
  const float wallMiddles[] = {kWallLength * 0.5f, kWallLength * 1.5f, kWallLength * 2.5f,
                               kWallLength * 3.5f};
  paintCues(paint, {wallMiddles[0], 150});
  paintPicture(paint, {wallMiddles[0] - 128, 150}, {26, 20}, {0.05f, 0.10f, 0.07f});
  paintPicture(paint, {wallMiddles[0] + 128, 150}, {26, 20}, {0.12f, 0.05f, 0.03f});
  paintBar(paint, wallMiddles[1]);
  paintPicture(paint, {wallMiddles[2] - 60, 148}, {34, 26}, {0.03f, 0.08f, 0.10f});
  paintPicture(paint, {wallMiddles[2] + 60, 148}, {34, 26}, {0.13f, 0.07f, 0.02f});
  paintCues(paint, {wallMiddles[3] - 90, 150});
  paintCues(paint, {wallMiddles[3] + 90, 150});
  for (const float middle : wallMiddles)
    for (const float side : {-kWallLength / 4, kWallLength / 4}) paintLamp(paint, {middle + side, 172});
  return paint.finish();
}
