#include "engine/ui/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <fmt/format.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/draw/Atlas.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Resources.h"

namespace {
constexpr int kPixels = 48;  // font size at which the distance fields are made
constexpr int kSpread = 8;   // pixels around a glyph in which distances are measured
static_assert(Fonts::kRange == 2.0f * kSpread / kPixels);
constexpr int kPageSize = 2048, kPicturePageSize = 1024;
constexpr size_t kMostPages = 4;

constexpr const char* kOwn[] = {"OpenSans-Regular", "OpenSans-Semibold", "OpenSans-Bold",
                                "OpenSans-ExtraBold"};
constexpr const char* kOwnItalic[] = {"OpenSans-Italic", "OpenSans-SemiboldItalic", "OpenSans-BoldItalic",
                                      "OpenSans-ExtraBoldItalic"};
constexpr const char* kEmoji = "NotoColorEmoji";
constexpr const char* kChinese = "DroidSansFallbackFull";  // also for Japanese

bool isKorean(char32_t c) {
  return (c >= 0x1100 && c <= 0x11FF) || (c >= 0x3130 && c <= 0x318F) || (c >= 0xAC00 && c <= 0xD7A3);
}
/// Fonts for other scripts. The search for a character opens them in this order, until one has the character.
constexpr const char* kScripts[] = {"Arabic",   "Hebrew",    "Thai",     "Devanagari",         "Bengali",
                                    "Tamil",    "Telugu",    "Georgian", "Armenian",           "Khmer",
                                    "Myanmar",  "Sinhala",   "Lao",      "Gujarati",           "Gurmukhi",
                                    "Kannada",  "Malayalam", "Oriya",    "Ethiopic",           "Cherokee",
                                    "Thaana",   "Mongolian", "Syriac",   "CanadianAboriginal", "Symbols",
                                    "Symbols2", "Math"};

/// Returns the distance in pixels from the centre of a pixel to the glyph's edge; negative when the centre is
/// inside. `toInside` is the direction across the edge, `covered` the part of the pixel that is inside.
float toEdge(Vec2 toInside, float covered) {
  const float a = std::max(std::abs(toInside.x), std::abs(toInside.y)),
              b = std::min(std::abs(toInside.x), std::abs(toInside.y));
  const float corner = 0.5f * b / a;  // covered part when the edge passes the pixel's second corner
  if (covered < corner) return 0.5f * (a + b) - std::sqrt(2 * a * b * covered);
  if (covered > 1 - corner) return std::sqrt(2 * a * b * (1 - covered)) - 0.5f * (a + b);
  return (0.5f - covered) * a;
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

  std::vector<Vec2> ways(covered.size(), Vec2(1e4f));  // from each pixel to the nearest point of the edge
  for (int y = 1; y < height - 1; ++y)
    for (int x = 1; x < width - 1; ++x) {
      const int i = y * width + x;
      const float* c = &covered[size_t(i)];
      const bool onEdge = *c > 0 && (*c < 1 || c[-1] == 0 || c[1] == 0 || c[-width] == 0 || c[width] == 0);
      if (!onEdge) continue;
      const auto slope = [&](int along, int across) {
        return c[along + across] + c[along - across] - c[-along + across] - c[-along - across] +
               1.4142f * (c[along] - c[-along]);
      };
      const Vec2 rise{slope(1, width), slope(width, 1)};
      const float steep = std::hypot(rise.x, rise.y);
      ways[size_t(i)] = steep > 1e-4f ? rise / steep * toEdge(rise / steep, *c) : Vec2(0.5f - *c, 0);
    }

  const auto ask = [&](int x, int y, int dx, int dy) {
    if (x + dx < 0 || x + dx >= width || y + dy < 0 || y + dy >= height) return;
    const Vec2 way = ways[size_t((y + dy) * width + x + dx)] + Vec2(dx, dy);
    Vec2& own = ways[size_t(y * width + x)];
    if (way.x * way.x + way.y * way.y < own.x * own.x + own.y * own.y) own = way;
  };
  for (const int up : {1, -1})
    for (int row = 0; row < height; ++row) {
      const int y = up > 0 ? row : height - 1 - row;
      for (int x = 0; x < width; ++x)
        for (const auto& [dx, dy] : {std::pair{-1, 0}, {-1, -up}, {0, -up}, {1, -up}}) ask(x, y, dx, dy);
      for (int x = width - 1; x >= 0; --x) ask(x, y, 1, 0);
    }

  std::vector<uint8_t> distances(covered.size());
  for (size_t i = 0; i < distances.size(); ++i) {
    const float distance = std::hypot(ways[i].x, ways[i].y) / (2 * kSpread);
    distances[i] =
        uint8_t(std::clamp(0.5f + (covered[i] >= 0.5f ? distance : -distance), 0.0f, 1.0f) * 255 + 0.5f);
  }
  return distances;
}

FT_Library freetype() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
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
  hb_face_t* face = hb_face_create(blob, 0);
  hb_font_t* font = hb_font_create(face);
  hb_font_set_scale(font, 1024, 1024);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  faces_.push_back(std::make_unique<Face>(Face{file, name.find("Bold") != name.npos, font, nullptr}));
  return index = int(faces_.size()) - 1;
}

bool Fonts::has(int font, char32_t character) {
  hb_codepoint_t glyph;
  return font >= 0 && hb_font_get_nominal_glyph(faces_[size_t(font)]->shaper, character, &glyph);
}

int Fonts::find(char32_t character, Weight weight, bool italic, bool picture) {
  const uint64_t key =
      uint64_t(character) << 8 | uint64_t(weight) << 2 | uint64_t(italic) << 1 | uint64_t(picture);
  const auto known = found_.find(key);
  if (known != found_.end()) return known->second;

  int found = -1;
  const auto ask = [&](const std::string& name) {
    if (found >= 0) return;
    const int font = load(name);
    if (has(font, character)) found = font;
  };
  const std::string cut = weight >= Weight::Bold ? "-Bold" : "-Regular";
  if (picture) ask(kEmoji);
  ask((italic ? kOwnItalic : kOwn)[int(weight)]);
  ask("NotoSans" + cut);
  if (isKorean(character)) ask(weight >= Weight::Bold ? "NanumGothicBold" : "NanumGothic");
  ask(kChinese);
  ask(kEmoji);
  for (const char* script : kScripts) {
    ask("NotoSans" + std::string(script) + cut);
    ask("NotoSans" + std::string(script) + "-Regular");
  }
  if (found < 0) found = load(kOwn[int(weight)]);
  if (found < 0) throw std::runtime_error("no fonts in " + assetRoot() + "/fonts");
  const auto emoji = byName_.find(kEmoji);
  hb_codepoint_t glyph;
  if (emoji != byName_.end() && emoji->second == found &&
      hb_font_get_nominal_glyph(shaper(found), character, &glyph))
    emoji_[glyph] = character;
  return found_[key] = found;
}

hb_font_t* Fonts::shaper(int font) { return faces_[size_t(font)]->shaper; }

float Fonts::thicken(int font, Weight weight) const {
  return weight >= Weight::Bold && !faces_[size_t(font)]->bold ? 0.018f : 0;
}

const Glyph& Fonts::glyph(int font, uint32_t id, bool large) {
  checkDevice();
  const uint64_t key = uint64_t(large) << 63 | uint64_t(font) << 32 | id;
  const auto known = glyphs_.find(key);
  if (known != glyphs_.end()) return known->second;
  const Glyph made = draw(*faces_[size_t(font)], id, large);
  return glyphs_[key] = made;  // `draw` may have cleared the map
}

const Glyph& Fonts::solid() {
  checkDevice();
  if (!solid_.texture) {
    const std::vector<uint8_t> inside(16, 255);
    solid_ = {};
    place(distances_, false, 4, 4, inside.data(), solid_);
    solid_.uv = {solid_.uv.x + solid_.uv.w / 2, solid_.uv.y + solid_.uv.h / 2, 0, 0};
  }
  return solid_;
}

Glyph Fonts::draw(Face& face, uint32_t id, bool large) {
  Glyph glyph;
  if (!face.drawer && FT_New_Face(freetype(), face.file.c_str(), 0, &face.drawer) != 0) return glyph;
  const FT_Face ft = face.drawer;

  // The emoji font has images of a single size. Use half of it in texts, and the full size for large signs.
  if (FT_HAS_COLOR(ft) && ft->num_fixed_sizes > 0) {
    if (sign(id, glyph)) return glyph;
    if (FT_Select_Size(ft, 0) != 0 || FT_Load_Glyph(ft, id, FT_LOAD_COLOR) != 0) return glyph;
    const FT_Bitmap& from = ft->glyph->bitmap;
    if (from.pixel_mode != FT_PIXEL_MODE_BGRA) return glyph;
    const int part = large ? 1 : 2;
    const int width = (int(from.width) + part - 1) / part, height = (int(from.rows) + part - 1) / part;
    std::vector<uint8_t> rgba(size_t(width * height) * 4);
    constexpr int kFromBgr[] = {2, 1, 0, 3};
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        for (int c = 0; c < 4; ++c) {
          int sum = 0;
          for (int fy = y * part; fy < (y + 1) * part; ++fy)
            for (int fx = x * part; fx < (x + 1) * part; ++fx)
              if (fx < int(from.width) && fy < int(from.rows))
                sum += from.buffer[fy * from.pitch + fx * 4 + kFromBgr[c]];
          rgba[size_t(((height - 1 - y) * width + x) * 4 + c)] = uint8_t(sum / (part * part));
        }
    const float em = float(ft->available_sizes[0].y_ppem) / 64;
    glyph.colored = true;
    glyph.place = {float(ft->glyph->bitmap_left) / em, float(ft->glyph->bitmap_top - height * part) / em,
                   float(width * part) / em, float(height * part) / em};
    place(pictures_, true, width, height, rgba.data(), glyph);
    return glyph;
  }

  FT_Set_Pixel_Sizes(ft, 0, kPixels);
  if (FT_Load_Glyph(ft, id, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 || ft->glyph->outline.n_points == 0)
    return glyph;
  // Measure distances in the rendered image, not from the outline: outlines may overlap themselves.
  if (FT_Render_Glyph(ft->glyph, FT_RENDER_MODE_NORMAL) != 0) return glyph;
  const FT_Bitmap& from = ft->glyph->bitmap;
  const int width = int(from.width) + 2 * kSpread, height = int(from.rows) + 2 * kSpread;
  const std::vector<uint8_t> bytes = distancesOf(from);
  glyph.place = {float(ft->glyph->bitmap_left - kSpread) / kPixels,
                 float(ft->glyph->bitmap_top + kSpread - height) / kPixels, float(width) / kPixels,
                 float(height) / kPixels};
  place(distances_, false, width, height, bytes.data(), glyph);
  return glyph;
}

bool Fonts::sign(uint32_t id, Glyph& glyph) {
  const auto character = emoji_.find(id);
  if (character == emoji_.end()) return false;
  const auto [atlas, sprite] = atlases().find(fmt::format("signs:{:x}", uint32_t(character->second)));
  if (!sprite) return false;
  signs_ = atlas;
  constexpr Rect kPlace{0.04f, -0.25f, 1.17f, 1.17f};  // where the emoji font places its own glyphs
  const Vec2 unit{kPlace.w / sprite->size.x, kPlace.h / sprite->size.y};
  const Rect& part = sprite->trimmed;
  glyph.colored = true;
  glyph.texture = atlas->page(sprite->page).get();
  glyph.uv = sprite->uv;
  glyph.place = {kPlace.x + part.x * unit.x, kPlace.y + part.y * unit.y, part.w * unit.x, part.h * unit.y};
  return true;
}

bool Fonts::place(std::vector<Page>& pages, bool colored, int width, int height, const uint8_t* bytes,
                  Glyph& glyph) {
  const int side = colored ? kPicturePageSize : kPageSize;
  if (width + 2 > side || height + 2 > side) return false;
  const auto fits = [&](Page& page) {
    if (page.x + width + 1 > side) {
      page.x = 1;
      page.y += page.row + 1;
      page.row = 0;
    }
    return page.y + height + 1 <= side;
  };
  if (pages.empty() || !fits(pages.back())) {
    if (pages.size() >= kMostPages) forgetGlyphs();
    const std::vector<uint8_t> blank(size_t(side * side) * (colored ? 4 : 1));
    pages.push_back({Texture::make(side, side, colored ? Texture::Format::RGBA : Texture::Format::Alpha,
                                   blank.data(), {})});
  }
  Page& page = pages.back();
  page.texture->update(page.x, page.y, width, height, bytes);
  const float s = 1.0f / float(side);
  glyph.texture = page.texture.get();
  glyph.uv = {float(page.x) * s, float(page.y) * s, float(width) * s, float(height) * s};
  page.x += width + 1;
  page.row = std::max(page.row, height);
  return true;
}

void Fonts::checkDevice() {
  if (device_ == graphicsDevice()) return;
  forgetGlyphs();
  device_ = graphicsDevice();
}

/// Starts with empty pages. Keeps the old pages until the next call, because the current frame may still draw
/// from them.
void Fonts::forgetGlyphs() {
  old_.clear();
  std::move(distances_.begin(), distances_.end(), std::back_inserter(old_));
  std::move(pictures_.begin(), pictures_.end(), std::back_inserter(old_));
  distances_.clear();
  pictures_.clear();
  glyphs_.clear();
  solid_ = {};
}
