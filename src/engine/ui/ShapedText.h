#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Fonts.h"

/// A text turned into glyphs, which can be broken into lines of any width. All lengths are relative to the
/// font size.
class ShapedText {
 public:
  struct Look {
    Weight weight = Weight::Bold;
    float spacing = 0;     ///< added after each character
    bool literal = false;  ///< shows codes such as [b] as text: for names and chat lines of players
    bool capitals = false;
    bool oneLine = false;  ///< line breaks become blanks
    friend bool operator==(const Look&, const Look&) = default;
  };
  ShapedText() = default;
  ShapedText(std::string_view utf8, const Look& look);

  struct Line {
    size_t from = 0, to = 0;  ///< first character, and the one after the last; without blanks at the end
    float width = 0;
  };
  /// Breaks the text into lines no wider than `width`. 0: only at the text's own line breaks.
  std::vector<Line> lines(float width = 0) const;
  /// Returns the smallest width at which no word has to be broken.
  float widestWord() const;
  /// Returns the beginning of a line, as far as it fits in `width`.
  Line cut(const Line& line, float width) const;

  struct PlacedGlyph {
    int font;
    uint32_t glyph;
    Vec2 at;           ///< pen, from the left end of the baseline
    float boldOffset;  ///< see Fonts::boldOffset
    int color;         ///< index in `colors`; -1: the label's own colour
  };
  struct LineEnd {
    float x = 0;          ///< from the left end of the line
    bool toLeft = false;  ///< the text runs to the left
  };
  /// Adds the glyphs of a line to `into`, from left to right in every script. Returns where the last letter
  /// ends: in Arabic, at its left side.
  LineEnd placeGlyphs(const Line& line, std::vector<PlacedGlyph>& into) const;
  const std::vector<Color>& colors() const { return colors_; }
  /// Returns whether the text begins in a script that runs from right to left.
  bool rightToLeft() const { return rightToLeft_; }

 private:
  struct Char {
    char32_t code;
    int color;
    Weight weight;
    bool italic;
    int font = 0;
    uint8_t bidiLevel = 0;  ///< embedding level: odd when the text runs from right to left
    /// Begins a cluster: characters that are drawn as a unit, such as a letter and its accents. A line may be
    /// cut only before a cluster.
    bool startsCluster = false;
    float advance = 0;  ///< width of the cluster that starts here; 0 inside a cluster
  };
  struct ShapedGlyph {
    uint32_t id;         ///< in its font
    uint32_t character;  ///< index of the first character of its cluster
    float advance;       ///< from its pen position to the next glyph's
    float dx, dy;        ///< from the pen position to where the glyph is drawn
  };
  /// Characters that have the same font, script and direction.
  struct Run {
    size_t from, to;  ///< first character, and the one after the last
    size_t firstGlyph, glyphCount;
  };
  void read(std::string_view utf8, const Look& look);
  void chooseFonts();
  void findDirections();
  void shape(float spacing);
  bool mayBreakAfter(size_t character) const;

  std::vector<Char> chars_;
  std::vector<Run> runs_;
  std::vector<ShapedGlyph> glyphs_;
  std::vector<Color> colors_;
  bool rightToLeft_ = false;
};
