#include "engine/ui/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <fmt/format.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/base/Log.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Resources.h"

namespace {
constexpr int kFieldFontSize = 48;  // font size at which the distance fields are made
constexpr int kSpread = 8;          // pixels around a glyph in which distances are measured
static_assert(Fonts::kDistanceRange == 2.0f * kSpread / kFieldFontSize);
constexpr int kPageSize = 2048, kEmojiPageSize = 1024;  // width and height, pixels
constexpr size_t kMaxPages = 4;  // of each kind; if they are full, all glyphs are removed

constexpr const char* kOpenSans[] = {"OpenSans-Regular", "OpenSans-Semibold", "OpenSans-Bold",
                                     "OpenSans-ExtraBold"};
constexpr const char* kOpenSansItalic[] = {"OpenSans-Italic", "OpenSans-SemiboldItalic",
                                           "OpenSans-BoldItalic", "OpenSans-ExtraBoldItalic"};
constexpr const char* kEmoji = "NotoColorEmoji";
constexpr const char* kChinese = "DroidSansFallbackFull";  // also for Japanese

bool isKorean(char32_t c) {
  return (c >= 0x1100 && c <= 0x11FF) || (c >= 0x3130 && c <= 0x318F) || (c >= 0xAC00 && c <= 0xD7A3);
}
/// Fonts for other scripts. The search for a character opens them in this order, until one has the character.
constexpr const char* kOtherScripts[] = {
    "Arabic",   "Hebrew",   "Thai",     "Devanagari", "Bengali",   "Tamil",
    "Telugu",   "Georgian", "Armenian", "Khmer",      "Myanmar",   "Sinhala",
    "Lao",      "Gujarati", "Gurmukhi", "Kannada",    "Malayalam", "Oriya",
    "Ethiopic", "Cherokee", "Thaana",   "Mongolian",  "Syriac",    "CanadianAboriginal",
    "Symbols",  "Symbols2", "Math"};

/// Returns the distance in pixels from the centre of a pixel to the glyph's edge; negative when the centre is
/// inside. `inwards` is the direction across the edge, with length 1. `covered` is the fraction of the pixel
/// that is inside.
float distanceToEdge(Vec2 inwards, float covered) {
  const float longer = std::max(std::abs(inwards.x), std::abs(inwards.y)),
              shorter = std::min(std::abs(inwards.x), std::abs(inwards.y));
  // Up to this value, the covered area is a triangle in a corner of the pixel. From 1 minus this value on,
  // the area that isn't covered is a triangle. Between these values, the edge runs through opposite sides.
  const float largestTriangle = 0.5f * shorter / longer;
  if (covered < largestTriangle) return 0.5f * (longer + shorter) - std::sqrt(2 * longer * shorter * covered);
  if (covered > 1 - largestTriangle)
    return std::sqrt(2 * longer * shorter * (1 - covered)) - 0.5f * (longer + shorter);
  return (0.5f - covered) * longer;
}

/// Turns the image of a glyph into a distance field, bottom row first, with a border of kSpread pixels. The
/// edge is at 128, half of the range. FreeType can do this too, but takes a millisecond for each glyph.
std::vector<uint8_t> distancesOf(const FT_Bitmap& from) {
  const int width = int(from.width) + 2 * kSpread, height = int(from.rows) + 2 * kSpread;
  std::vector<float> covered(size_t(width * height));
  for (int y = 0; y < int(from.rows); ++y)
    for (int x = 0; x < int(from.width); ++x)
      covered[size_t((height - 1 - kSpread - y) * width + kSpread + x)] =
          float(from.buffer[y * from.pitch + x]) / 255;

  std::vector<Vec2> toEdge(covered.size(), Vec2(1e4f));  // from each pixel to the nearest point of the edge
  for (int y = 1; y < height - 1; ++y)
    for (int x = 1; x < width - 1; ++x) {
      const int i = y * width + x;
      const float* c = &covered[size_t(i)];
      const bool onEdge = *c > 0 && (*c < 1 || c[-1] == 0 || c[1] == 0 || c[-width] == 0 || c[width] == 0);
      if (!onEdge) continue;
      // Returns the weighted difference between the pixels on both sides. The arguments are distances in
      // `covered`: 1 is the next column, `width` the next row.
      const auto slope = [&](int along, int across) {
        return c[along + across] + c[along - across] - c[-along + across] - c[-along - across] +
               1.4142f * (c[along] - c[-along]);
      };
      const Vec2 gradient{slope(1, width), slope(width, 1)};  // points into the glyph
      const float steepness = std::hypot(gradient.x, gradient.y);
      Vec2& nearest = toEdge[size_t(i)];
      if (steepness > 1e-4f)
        nearest = gradient / steepness * distanceToEdge(gradient / steepness, *c);
      else
        nearest = Vec2(0.5f - *c, 0);  // in the middle of a thin line, any direction is right
    }

  // A neighbour's nearest point of the edge may also be the nearest for this pixel. After a pass upwards and
  // a pass downwards, the points have reached all pixels.
  const auto compareWithNeighbour = [&](int x, int y, int dx, int dy) {
    if (x + dx < 0 || x + dx >= width || y + dy < 0 || y + dy >= height) return;
    const Vec2 candidate = toEdge[size_t((y + dy) * width + x + dx)] + Vec2(dx, dy);
    Vec2& nearest = toEdge[size_t(y * width + x)];
    if (glm::dot(candidate, candidate) < glm::dot(nearest, nearest)) nearest = candidate;
  };
  for (const int up : {1, -1})
    for (int row = 0; row < height; ++row) {
      const int y = up > 0 ? row : height - 1 - row;
      for (int x = 0; x < width; ++x)
        for (const auto& [dx, dy] : {std::pair{-1, 0}, {-1, -up}, {0, -up}, {1, -up}})
          compareWithNeighbour(x, y, dx, dy);
      for (int x = width - 1; x >= 0; --x) compareWithNeighbour(x, y, 1, 0);
    }

  std::vector<uint8_t> distances(covered.size());
  for (size_t i = 0; i < distances.size(); ++i) {
    const float distance = std::hypot(toEdge[i].x, toEdge[i].y) / (2 * kSpread);
    distances[i] =
        uint8_t(std::clamp(0.5f + (covered[i] >= 0.5f ? distance : -distance), 0.0f, 1.0f) * 255 + 0.5f);
  }
  return distances;
}

FT_Library freetype() {
  static const FT_Library library = [] {
    FT_Library created = nullptr;
    FT_Init_FreeType(&created);
    return created;
  }();
  return library;
}
}  // namespace

struct Fonts::Face {
  std::string file;
  bool bold = false;
  hb_font_t* shaper = nullptr;
  FT_Face drawer = nullptr;  // opened when the first glyph is drawn
};

Fonts& fonts() {
  static Fonts& instance = *new Fonts;
  return instance;
}

/// Returns the index of the font; -1 when it has no file.
int Fonts::load(const std::string& name) {
  const auto known = byName_.find(name);
  if (known != byName_.end()) return known->second;
  int& index = byName_[name];
  index = -1;
  const std::string file = assetRoot() + "/fonts/" + name + ".ttf";
  hb_blob_t* blob = hb_blob_create_from_file_or_fail(file.c_str());
  if (!blob) return -1;
  hb_face_t* face = hb_face_create(blob, /*index=*/0);
  hb_font_t* font = hb_font_create(face);
  hb_font_set_scale(font, kShaperUnits, kShaperUnits);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  fonts_.push_back(std::make_unique<Face>(Face{file, name.find("Bold") != name.npos, font, nullptr}));
  return index = int(fonts_.size()) - 1;
}

bool Fonts::has(int font, char32_t character) {
  hb_codepoint_t glyph;
  return font >= 0 && hb_font_get_nominal_glyph(fonts_[size_t(font)]->shaper, character, &glyph);
}

int Fonts::find(char32_t character, Weight weight, bool italic, bool preferEmoji) {
  const uint64_t key =
      uint64_t(character) << 8 | uint64_t(weight) << 2 | uint64_t(italic) << 1 | uint64_t(preferEmoji);
  const auto known = fontOfCharacter_.find(key);
  if (known != fontOfCharacter_.end()) return known->second;

  int found = -1;
  const auto tryFont = [&](const std::string& name) {
    if (found >= 0) return;
    const int font = load(name);
    if (has(font, character)) found = font;
  };
  const std::string style = weight >= Weight::Bold ? "-Bold" : "-Regular";
  if (preferEmoji) tryFont(kEmoji);
  tryFont((italic ? kOpenSansItalic : kOpenSans)[int(weight)]);
  tryFont("NotoSans" + style);
  if (isKorean(character)) tryFont(weight >= Weight::Bold ? "NanumGothicBold" : "NanumGothic");
  tryFont(kChinese);
  tryFont(kEmoji);
  for (const char* script : kOtherScripts) {
    tryFont("NotoSans" + std::string(script) + style);
    tryFont("NotoSans" + std::string(script) + "-Regular");
  }
  if (found < 0) found = load(kOpenSans[int(weight)]);
  if (found < 0) throw std::runtime_error("no fonts in " + assetRoot() + "/fonts");
  // useEmojiSprite needs the character that belongs to a glyph.
  const auto emoji = byName_.find(kEmoji);
  hb_codepoint_t glyph;
  if (emoji != byName_.end() && emoji->second == found &&
      hb_font_get_nominal_glyph(shaper(found), character, &glyph))
    emojiCharacters_[glyph] = character;
  return fontOfCharacter_[key] = found;
}

hb_font_t* Fonts::shaper(int font) { return fonts_[size_t(font)]->shaper; }

float Fonts::boldOffset(int font, Weight weight) const {
  return weight >= Weight::Bold && !fonts_[size_t(font)]->bold ? 0.018f : 0;
}

const Glyph& Fonts::glyph(int font, uint32_t id, bool isLarge) {
  checkDevice();
  const uint64_t key = uint64_t(isLarge) << 63 | uint64_t(font) << 32 | id;
  const auto known = glyphs_.find(key);
  if (known != glyphs_.end()) return known->second;
  const Glyph drawn = draw(*fonts_[size_t(font)], id, isLarge);
  return glyphs_[key] = drawn;  // `draw` may have cleared the map
}

const Glyph& Fonts::solid() {
  checkDevice();
  if (!solid_.texture) {
    const std::vector<uint8_t> inside(16, 255);
    solid_ = {};
    addToPage(fieldPages_, /*colored=*/false, /*width=*/4, /*height=*/4, inside.data(), solid_);
    solid_.uv = {solid_.uv.x + solid_.uv.w / 2, solid_.uv.y + solid_.uv.h / 2, 0, 0};
  }
  return solid_;
}

Glyph Fonts::draw(Face& face, uint32_t id, bool isLarge) {
  Glyph glyph;
  if (!face.drawer && FT_New_Face(freetype(), face.file.c_str(), /*face_index=*/0, &face.drawer) != 0)
    return glyph;
  const FT_Face ft = face.drawer;

  // The emoji font has images of a single size. Texts use them at half that size, large emojis at the full
  // size.
  if (FT_HAS_COLOR(ft) && ft->num_fixed_sizes > 0) {
    if (useEmojiSprite(id, glyph)) return glyph;
    if (FT_Select_Size(ft, /*strike_index=*/0) != 0 || FT_Load_Glyph(ft, id, FT_LOAD_COLOR) != 0)
      return glyph;
    const FT_Bitmap& from = ft->glyph->bitmap;
    if (from.pixel_mode != FT_PIXEL_MODE_BGRA) return glyph;
    const int reduction = isLarge ? 1 : 2;
    const int width = (int(from.width) + reduction - 1) / reduction,
              height = (int(from.rows) + reduction - 1) / reduction;
    std::vector<uint8_t> rgba(size_t(width * height) * 4);
    constexpr int kFromBgr[] = {2, 1, 0, 3};
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        for (int c = 0; c < 4; ++c) {
          int sum = 0;
          for (int fy = y * reduction; fy < (y + 1) * reduction; ++fy)
            for (int fx = x * reduction; fx < (x + 1) * reduction; ++fx)
              if (fx < int(from.width) && fy < int(from.rows))
                sum += from.buffer[fy * from.pitch + fx * 4 + kFromBgr[c]];
          rgba[size_t(((height - 1 - y) * width + x) * 4 + c)] = uint8_t(sum / (reduction * reduction));
        }
    const float em = float(ft->available_sizes[0].y_ppem) / 64;  // pixels; FreeType counts in 1/64
    glyph.colored = true;
    glyph.rect = {float(ft->glyph->bitmap_left) / em, float(ft->glyph->bitmap_top - height * reduction) / em,
                  float(width * reduction) / em, float(height * reduction) / em};
    addToPage(emojiPages_, /*colored=*/true, width, height, rgba.data(), glyph);
    return glyph;
  }

  FT_Set_Pixel_Sizes(ft, /*pixel_width=*/0, kFieldFontSize);  // 0: as the height
  if (FT_Load_Glyph(ft, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 || ft->glyph->outline.n_points == 0)
    return glyph;
  // Measure distances in the rendered image, not from the outline: outlines may overlap themselves.
  if (FT_Render_Glyph(ft->glyph, FT_RENDER_MODE_NORMAL) != 0) return glyph;
  const FT_Bitmap& from = ft->glyph->bitmap;
  const int width = int(from.width) + 2 * kSpread, height = int(from.rows) + 2 * kSpread;
  const std::vector<uint8_t> bytes = distancesOf(from);
  glyph.rect = {float(ft->glyph->bitmap_left - kSpread) / kFieldFontSize,
                float(ft->glyph->bitmap_top + kSpread - height) / kFieldFontSize,
                float(width) / kFieldFontSize, float(height) / kFieldFontSize};
  addToPage(fieldPages_, /*colored=*/false, width, height, bytes.data(), glyph);
  return glyph;
}

bool Fonts::useEmojiSprite(uint32_t id, Glyph& glyph) {
  const auto character = emojiCharacters_.find(id);
  if (character == emojiCharacters_.end()) return false;
  const auto [atlas, sprite] = atlases().find(fmt::format("signs:{:x}", uint32_t(character->second)));
  if (!sprite) return false;
  emojiSprites_ = atlas;
  constexpr Rect kEmojiRect{0.04f, -0.25f, 1.17f, 1.17f};  // where the emoji font places its own glyphs
  const Vec2 unit{kEmojiRect.w / sprite->size.x, kEmojiRect.h / sprite->size.y};
  const Rect& trimmed = sprite->trimmed;
  glyph.colored = true;
  glyph.texture = atlas->page(sprite->page).get();
  glyph.uv = sprite->uv;
  glyph.rect = {kEmojiRect.x + trimmed.x * unit.x, kEmojiRect.y + trimmed.y * unit.y, trimmed.w * unit.x,
                trimmed.h * unit.y};
  return true;
}

bool Fonts::addToPage(std::vector<Page>& pages, bool colored, int width, int height, const uint8_t* bytes,
                      Glyph& glyph) {
  const int side = colored ? kEmojiPageSize : kPageSize;
  if (width + 2 > side || height + 2 > side) return false;
  const auto fits = [&](Page& page) {
    if (page.x + width + 1 > side) {
      page.x = 1;
      page.y += page.rowHeight + 1;
      page.rowHeight = 0;
    }
    return page.y + height + 1 <= side;
  };
  if (pages.empty() || !fits(pages.back())) {
    if (pages.size() >= kMaxPages) clearGlyphs();
    const std::vector<uint8_t> blank(size_t(side * side) * (colored ? 4 : 1));
    pages.push_back({Texture::make(side, side, colored ? Texture::Format::RGBA : Texture::Format::Alpha,
                                   blank.data(), /*options=*/{})});
  }
  Page& page = pages.back();
  page.texture->update(page.x, page.y, width, height, bytes);
  const float uvPerPixel = 1.0f / float(side);
  glyph.texture = page.texture.get();
  glyph.uv = {float(page.x) * uvPerPixel, float(page.y) * uvPerPixel, float(width) * uvPerPixel,
              float(height) * uvPerPixel};
  page.x += width + 1;
  page.rowHeight = std::max(page.rowHeight, height);
  return true;
}

void Fonts::checkDevice() {
  if (device_ == graphicsDevice()) return;
  clearGlyphs();
  device_ = graphicsDevice();
}

/// Starts with empty pages. Keeps the old pages until the next call, because the current frame may still draw
/// from them.
void Fonts::clearGlyphs() {
  previousPages_.clear();
  std::move(fieldPages_.begin(), fieldPages_.end(), std::back_inserter(previousPages_));
  std::move(emojiPages_.begin(), emojiPages_.end(), std::back_inserter(previousPages_));
  fieldPages_.clear();
  emojiPages_.clear();
  glyphs_.clear();
  solid_ = {};
}
