/*
 * Scales and rounds images on the CPU, as RGBA data with four bytes per pixel, row by row. Both
 * functions leave their input unchanged and return a new image.
 */
#include "ui/avatar/AvatarPicture.h"

#include <algorithm>
#include <cmath>

Pixels ScaleTexture(const Pixels& image, int size) {
  // Returns a plain copy if the width already fits or a size isn't positive, which also rules out
  // a division by zero below.
  if (size == image.width || size <= 0 || image.width <= 0 || image.height <= 0) return image;
  const float factor = float(size) / float(image.width);
  Pixels scaled;
  scaled.width = size;
  // Rounds up and keeps at least one row: 240 x 101 scaled to 120 gives 50.5, so 51 rows.
  scaled.height = std::max(int(std::ceil(float(image.height) * factor)), 1);
  scaled.rgba.resize(size_t(scaled.width) * size_t(scaled.height) * 4);
  const auto at = [&](int x, int y, int channel) {
    return float(image.rgba[(size_t(y) * size_t(image.width) + size_t(x)) * 4 + size_t(channel)]);
  };
  // Bilinear interpolation between the four nearest pixels.
  uint8_t* output = scaled.rgba.data();
  for (int y = 0; y < scaled.height; ++y) {
    const float sourceY = float(y) / factor;
    const int y0 = std::min(int(sourceY), image.height - 1), y1 = std::min(y0 + 1, image.height - 1);
    const float fy = std::min(sourceY - float(y0), 1.0f);
    for (int x = 0; x < scaled.width; ++x) {
      const float sourceX = float(x) / factor;
      // At the right edge both neighbours are the last column: enlarging 60 to 120, x = 119 gives
      // 59.5, so `x0` and `x1` are both 59.
      const int x0 = std::min(int(sourceX), image.width - 1), x1 = std::min(x0 + 1, image.width - 1);
      const float fx = std::min(sourceX - float(x0), 1.0f);
      for (int channel = 0; channel < 4; ++channel) {
        const float upper = (1 - fx) * at(x0, y0, channel) + fx * at(x1, y0, channel);
        const float lower = (1 - fx) * at(x0, y1, channel) + fx * at(x1, y1, channel);
        *output++ = uint8_t((1 - fy) * upper + fy * lower + 0.5f);
      }
    }
  }
  return scaled;
}

Pixels CutTexture(const Pixels& image, int cutRadius) {
  Pixels cut = image;
  // At most half the shorter side, so the corners can't overlap.
  const int w = image.width, h = image.height, r = std::clamp(cutRadius, 0, std::min(w, h) / 2);
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) {
      // Distance from the centre of the corner's circle; 0 between the corners.
      const int dx = std::max({r - x, x - (w - r), 0}), dy = std::max({r - y, y - (h - r), 0});
      // With r = 18, pixel (5, 5) has the distances 13 and 13: 338 >= 324, so it becomes
      // transparent. Pixel (6, 6) gives 288 and stays.
      const bool isInCorner = dx > 0 && dy > 0, isOutsideCircle = dx * dx + dy * dy >= r * r;
      if (isInCorner && isOutsideCircle)
        std::fill_n(cut.rgba.begin() + (ptrdiff_t(y) * w + x) * 4, 4, uint8_t(0));
    }
  return cut;
}
