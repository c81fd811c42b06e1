#include "match/table/TableTextures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>
#include <glm/vec2.hpp>
#include <string>
#include <thread>

#include "engine/base/Math.h"

namespace {
constexpr float kPi = 3.14159265f;
Vec2 polar(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

/// Returns smooth noise from 0 to 1, which repeats after `period` cells.
float noise(Vec2 p, glm::ivec2 period, uint32_t seed) {
  // Returns the random number of a corner between cells. The same corner always has the same number.
  auto value = [&](int x, int y) {
    x = (x % period.x + period.x) % period.x;
    y = (y % period.y + period.y) % period.y;
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + seed * 2246822519u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffff) / 65535.0f;
  };
  const Vec2 i = glm::floor(p), f = p - i, s = f * f * (3.0f - 2.0f * f);
  const int x = int(i.x), y = int(i.y);
  return glm::mix(glm::mix(value(x, y), value(x + 1, y), s.x),
                  glm::mix(value(x, y + 1), value(x + 1, y + 1), s.x), s.y);
}

/// Adds `count` layers of noise: each layer is twice as fine and half as strong as the layer before.
float layeredNoise(Vec2 p, glm::ivec2 period, uint32_t seed, int count = 4) {
  float sum = 0, weight = 0.5f, all = 0;
  for (int i = 0; i < count; ++i, p *= 2.0f, period *= 2, weight *= 0.5f) {
    sum += weight * noise(p, period, seed + i);
    all += weight;
  }
  return sum / all;
}

/// Returns a square image. `texel`: returns the colour at a position from 0 to 1. Several threads compute the
/// rows, so that the match can start sooner.
Pixels paint(int size, const std::function<Vec4(Vec2)>& texel) {
  Pixels pixels{size, size, std::vector<uint8_t>(size_t(size) * size_t(size) * 4)};
  const auto rows = [&](int from, int to) {
    for (int y = from; y < to; ++y)
      for (int x = 0; x < size; ++x) {
        const Vec4 c = glm::clamp(texel((Vec2(x, y) + 0.5f) / float(size)), 0.0f, 1.0f) * 255.0f + 0.5f;
        for (int k = 0; k < 4; ++k)
          pixels.rgba[(size_t(y) * size_t(size) + size_t(x)) * 4 + size_t(k)] = uint8_t(c[k]);
      }
  };
  constexpr int kThreadCount = 4;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreadCount; ++i)
    threads.emplace_back(rows, size * i / kThreadCount, size * (i + 1) / kThreadCount);
  for (auto& thread : threads) thread.join();
  return pixels;
}
}  // namespace

// Twill: each thread passes over two threads and then under two, shifted by one thread in each row.
Pixels weavePixels() {
  constexpr int kThreads = 32;  // of the cloth, along each side of the image
  auto height = [](Vec2 uv) {
    const Vec2 t = uv * float(kThreads);
    const int x = int(std::floor(t.x)), y = int(std::floor(t.y));
    const Vec2 f = glm::fract(t) - 0.5f;
    const bool isAlongX = ((x + y) & 3) < 2;  // direction of the upper thread
    const float across = isAlongX ? f.y : f.x;
    const float fibre = noise(isAlongX ? Vec2(uv.x * 64, uv.y * 256) : Vec2(uv.x * 256, uv.y * 64),
                              isAlongX ? glm::ivec2(64, 256) : glm::ivec2(256, 64), /*seed=*/5);
    return std::sqrt(std::max(0.0f, 1 - 3.6f * across * across)) * 0.6f + 0.4f * fibre;
  };
  constexpr int kSize = 256;
  return paint(kSize, [&](Vec2 uv) {
    const float texel = 1.0f / kSize, h = height(uv);
    const float dx = height(glm::fract(uv + Vec2(texel, 0))) - h;
    const float dy = height(glm::fract(uv + Vec2(0, texel))) - h;
    const float fluff = layeredNoise(uv * Vec2(6, 64), {6, 64}, /*seed=*/40, /*count=*/2) +
                        layeredNoise(uv * Vec2(64, 6), {64, 6}, /*seed=*/50, /*count=*/2);
    return Vec4(0.5f - dx * 0.8f, 0.5f - dy * 0.8f, h, 0.5f * fluff);
  });
}

// Wood: year rings bent by noise, pores as short dark streaks, and a broad pattern across the grain.
Pixels grainPixels() {
  constexpr int kSize = 512;
  return paint(kSize, [](Vec2 uv) {
    const float bend = layeredNoise(uv * Vec2(2, 5), {2, 5}, /*seed=*/3, /*count=*/4);
    const float ring = 0.5f + 0.5f * std::sin(2 * kPi * (uv.y * 12 + bend * 4));
    const float fine = layeredNoise(uv * Vec2(6, 96), {6, 96}, /*seed=*/11, /*count=*/3);
    const float pore = noise(uv * Vec2(24, 256), {24, 256}, /*seed=*/23);
    return Vec4(0.35f * ring + 0.8f * fine - 0.08f, 1 - 0.9f * glm::smoothstep(0.72f, 0.95f, pore),
                layeredNoise(uv * Vec2(10, 2), {10, 2}, /*seed=*/31, /*count=*/2), 1);
  });
}

// Digits from arcs and lines, stored as a distance field so that they stay sharp.
Pixels digitPixels() {
  using Path = std::vector<Vec2>;
  // Returns a part of an ellipse. `c`: middle, `r`: radii, `from` and `to`: degrees; 0 is right, 90 is up.
  auto arc = [](Vec2 c, Vec2 r, float from, float to) {
    Path p;
    for (int i = 0; i <= 24; ++i) p.push_back(c + r * polar(glm::mix(from, to, i / 24.0f)));
    return p;
  };
  auto join = [](Path a, const Path& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
  };
  // The lines of the digits 0 to 9. The middle of each digit is at (0, 0).
  const std::array<std::vector<Path>, 10> digits{{
      {arc({0, 0}, {0.26f, 0.44f}, 0, 360)},
      {{{-0.16f, 0.27f}, {0.05f, 0.44f}, {0.05f, -0.44f}}},
      {join(arc({0, 0.19f}, {0.25f, 0.25f}, 165, -38), {{-0.26f, -0.44f}, {0.27f, -0.44f}})},
      {arc({-0.01f, 0.215f}, {0.22f, 0.225f}, 150, -90), arc({-0.01f, -0.2f}, {0.26f, 0.24f}, 80, -150)},
      {{{0.28f, -0.2f}, {-0.28f, -0.2f}, {0.1f, 0.44f}, {0.1f, -0.44f}}},
      {join({{0.22f, 0.44f}, {-0.18f, 0.44f}, {-0.21f, 0.04f}}, arc({0, -0.16f}, {0.27f, 0.28f}, 128, -145))},
      {arc({0, -0.18f}, {0.26f, 0.26f}, 0, 360), arc({0.12f, -0.18f}, {0.38f, 0.64f}, 180, 95)},
      {{{-0.26f, 0.44f}, {0.26f, 0.44f}, {-0.06f, -0.44f}}},
      {arc({0, 0.22f}, {0.2f, 0.22f}, 0, 360), arc({0, -0.2f}, {0.26f, 0.24f}, 0, 360)},
      {arc({0, 0.18f}, {0.26f, 0.26f}, 0, 360), arc({-0.12f, 0.18f}, {0.38f, 0.64f}, 0, -85)},
  }};
  auto distance = [](Vec2 p, const Path& path) {
    float nearest = 9;  // farther than any line
    for (size_t i = 1; i < path.size(); ++i) {
      const Vec2 a = path[i - 1], d = path[i] - a;
      const float t = glm::clamp(glm::dot(p - a, d) / std::max(glm::dot(d, d), 1e-8f), 0.0f, 1.0f);
      nearest = std::min(nearest, glm::length(p - a - d * t));
    }
    return nearest;
  };
  constexpr int kSize = 512;
  constexpr float kCellSize = 1.75f;     // in the units of the digits above
  constexpr float kHalfStroke = 0.085f;  // half the thickness of the lines
  return paint(kSize, [&](Vec2 uv) {
    const glm::ivec2 cell(uv * 4.0f);  // 4 rows of 4 numbers
    const int number = cell.y * 4 + cell.x;
    const Vec2 p = (glm::fract(uv * 4.0f) - 0.5f) * kCellSize;
    float nearest = 9;  // distance to the nearest line
    const std::string text = std::to_string(number);
    for (size_t i = 0; i < text.size(); ++i) {
      // Two digits are narrower, and beside each other.
      const bool isSingle = text.size() == 1;
      const float middle = isSingle ? 0 : i ? 0.27f : -0.3f;
      const Vec2 q((p.x - middle) * (isSingle ? 1.0f : 1.25f), p.y);
      for (const Path& path : digits[text[i] - '0']) nearest = std::min(nearest, distance(q, path));
    }
    // 6 and 9 have a line below, so that they can be distinguished upside down. 0.03 makes this line thinner.
    if (number == 6 || number == 9)
      nearest = std::min(nearest, distance(p, {{-0.2f, -0.68f}, {0.2f, -0.68f}}) + 0.03f);
    // 0.5 is the edge of a line; inside the line, the value is higher.
    return Vec4(Vec3(0.5f + (kHalfStroke - nearest) * 2.5f), 1);
  });
}
