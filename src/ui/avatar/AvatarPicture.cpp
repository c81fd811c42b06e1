#include "ui/avatar/AvatarPicture.h"

#include <algorithm>
#include <cmath>

Pixels ScaleTexture(const Pixels& picture, int size) {
  if (size == picture.width || size <= 0 || picture.width <= 0 || picture.height <= 0) return picture;
  const float factor = float(size) / float(picture.width);
  Pixels scaled;
  scaled.width = size;
  scaled.height = std::max(int(std::ceil(float(picture.height) * factor)), 1);
  scaled.rgba.resize(size_t(scaled.width) * size_t(scaled.height) * 4);
  const auto at = [&](int x, int y, int channel) {
    return float(picture.rgba[(size_t(y) * size_t(picture.width) + size_t(x)) * 4 + size_t(channel)]);
  };
  uint8_t* to = scaled.rgba.data();
  for (int y = 0; y < scaled.height; ++y) {
    const float sy = float(y) / factor;
    const int y0 = std::min(int(sy), picture.height - 1), y1 = std::min(y0 + 1, picture.height - 1);
    const float fy = std::min(sy - float(y0), 1.0f);
    for (int x = 0; x < scaled.width; ++x) {
      const float sx = float(x) / factor;
      const int x0 = std::min(int(sx), picture.width - 1), x1 = std::min(x0 + 1, picture.width - 1);
      const float fx = std::min(sx - float(x0), 1.0f);
      for (int c = 0; c < 4; ++c)
        *to++ = uint8_t((1 - fy) * ((1 - fx) * at(x0, y0, c) + fx * at(x1, y0, c)) +
                        fy * ((1 - fx) * at(x0, y1, c) + fx * at(x1, y1, c)) + 0.5f);
    }
  }
  return scaled;
}

Pixels CutTexture(const Pixels& picture, int cutRadius) {
  Pixels cut = picture;
  const int w = picture.width, h = picture.height, r = std::clamp(cutRadius, 0, std::min(w, h) / 2);
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) {
      // Distance from the centre of the corner's circle; 0 between the corners.
      const int dx = std::max({r - x, x - (w - r), 0}), dy = std::max({r - y, y - (h - r), 0});
      if (dx * dx + dy * dy >= r * r && dx > 0 && dy > 0)
        std::fill_n(cut.rgba.begin() + (ptrdiff_t(y) * w + x) * 4, 4, uint8_t(0));
    }
  return cut;
}
