#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"

class Atlas;
class Texture;
struct hb_font_t;

enum class Weight { Regular, SemiBold, Bold, ExtraBold };

/// One drawn character in a page of the glyph atlas. Lengths are parts of the font size, from the pen on the
/// baseline.
struct Glyph {
  const Texture* texture = nullptr;  ///< null: nothing to draw
  Rect place;
  Rect uv;
  bool colored = false;  ///< an emoji: a picture in its own colours, not distances
};

/// The typefaces: Open Sans for the game's own texts, and what it takes to show a player's name in any
/// script. Glyphs are kept as distances to their edge, so one picture serves every size and outline. An emoji
/// that the atlas "signs" has, by its code point in hex, is drawn from there.
class Fonts {
 public:
  /// Distance range of a glyph picture as a part of the font size: what `Painter::glyph` needs for sharp
  /// edges.
  static constexpr float kRange = 16.0f / 48;
  static constexpr float kCapHeight = 0.714f;

  /// The font that shows this character; one that lacks it when none does. `picture`: rather as an emoji.
  int find(char32_t character, Weight weight, bool italic, bool picture);
  bool has(int font, char32_t character);
  hb_font_t* shaper(int font);  ///< its lengths are 1/1024 of the font size
  /// How much thicker the edge is drawn, as a part of the font size: for fonts that have no bold cut.
  float thicken(int font, Weight weight) const;
  /// `large`: an emoji is drawn larger than some 60 pixels.
  const Glyph& glyph(int font, uint32_t id, bool large = false);
  /// A spot of a page that is all inside: for lines under a text.
  const Glyph& solid();

 private:
  struct Face;
  struct Page {
    std::shared_ptr<Texture> texture;
    int x = 1, y = 1, row = 0;
  };
  int load(const std::string& name);
  Glyph draw(Face& face, uint32_t id, bool large);
  /// The game's own picture for a glyph of the emoji font, if it has one.
  bool sign(uint32_t id, Glyph& glyph);
  bool place(std::vector<Page>& pages, bool colored, int width, int height, const uint8_t* bytes,
             Glyph& glyph);
  void checkDevice();  // a new one has none of the pages
  void forgetGlyphs();

  std::vector<std::unique_ptr<Face>> faces_;
  std::unordered_map<std::string, int> byName_;
  std::unordered_map<uint64_t, int> found_;       // character, weight, italic, picture -> font
  std::unordered_map<uint64_t, Glyph> glyphs_;    // font, id
  std::unordered_map<uint32_t, char32_t> emoji_;  // glyph of the emoji font -> character
  std::shared_ptr<Atlas> signs_;
  std::vector<Page> distances_, pictures_, old_;
  Glyph solid_;
  int device_ = 0;  // the graphics device that holds the pages
};
Fonts& fonts();
