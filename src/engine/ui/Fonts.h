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

/// A drawn glyph in a page of the atlas. Lengths are relative to the font size, and start at the pen on the
/// baseline.
struct Glyph {
  const Texture* texture = nullptr;  ///< null: nothing to draw
  Rect rect;
  Rect uv;
  bool colored = false;  ///< an emoji: an image in its own colours, not a distance field
};

/// All fonts: Open Sans for the game's own texts, and others that show players' names in any script. Glyphs
/// are kept as distance fields, so that a single image serves every size and outline. If the atlas "signs"
/// has a sprite for an emoji, named by its code point in hex, that sprite is drawn instead.
class Fonts {
 public:
  /// Range of the distances in a glyph's image, relative to the font size: 16 pixels at a size of 48.
  /// `Painter::glyph` needs it for sharp edges.
  static constexpr float kDistanceRange = 16.0f / 48;
  static constexpr float kMinSharpness = 1.2f;  ///< for `Painter::glyph`; with less, a small glyph is blurred
  static constexpr float kCapHeight = 0.714f;   ///< height of capital letters, relative to the font size
  static constexpr int kShaperUnits = 1024;     ///< the font size, in the length units of `shaper`

  /// Returns the index of the font for a character. If no font has the character, it is Open Sans, which
  /// draws a placeholder.
  int find(char32_t character, Weight weight, bool italic, bool preferEmoji);
  bool has(int font, char32_t character);
  hb_font_t* shaper(int font);  ///< the font for HarfBuzz
  /// Returns how far the edge of a glyph is moved outwards to make it bold, relative to the font size. 0 if
  /// the font is bold itself.
  float boldOffset(int font, Weight weight) const;
  /// `isLarge`: for an emoji that is drawn larger than about 60 pixels.
  const Glyph& glyph(int font, uint32_t id, bool isLarge = false);
  /// Returns a point of the atlas that is completely inside a glyph, to draw lines and boxes with.
  const Glyph& solid();

 private:
  struct Face;
  struct Page {
    std::shared_ptr<Texture> texture;
    int x = 1, y = 1;   // position of the next image
    int rowHeight = 0;  // height of the current row
  };
  int load(const std::string& name);
  Glyph draw(Face& face, uint32_t id, bool isLarge);
  /// Uses a sprite for a glyph of the emoji font. Returns false if there is none.
  bool useEmojiSprite(uint32_t id, Glyph& glyph);
  /// Copies the image of a glyph into a page. Returns false if the image is larger than a page.
  bool addToPage(std::vector<Page>& pages, bool colored, int width, int height, const uint8_t* bytes,
                 Glyph& glyph);
  void checkDevice();  // removes all glyphs if the graphics device is new, because it has none of the pages
  void clearGlyphs();

  std::vector<std::unique_ptr<Face>> fonts_;
  std::unordered_map<std::string, int> byName_;
  std::unordered_map<uint64_t, int> fontOfCharacter_;       // character, weight, italic, preferEmoji -> font
  std::unordered_map<uint64_t, Glyph> glyphs_;              // isLarge, font, id -> glyph
  std::unordered_map<uint32_t, char32_t> emojiCharacters_;  // glyph of the emoji font -> character
  std::shared_ptr<Atlas> emojiSprites_;                     // the glyphs refer to its textures
  std::vector<Page> fieldPages_, emojiPages_;               // distance fields; emojis
  std::vector<Page> previousPages_;                         // the current frame may still draw from them
  Glyph solid_;
  int device_ = 0;  // the graphics device that holds the pages
};
Fonts& fonts();
