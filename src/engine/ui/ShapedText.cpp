#include "engine/ui/ShapedText.h"

#include <fribidi.h>
#include <hb.h>

#include <algorithm>
#include <optional>

#include "engine/base/Utf8.h"

namespace {
constexpr char32_t kZeroWidthSpace = 0x200B, kEnDash = 0x2013, kEmDash = 0x2014;
constexpr char32_t kJoiner = 0x200D;                     // joins several emojis into one
constexpr char32_t kAsText = 0xFE0E, kAsEmoji = 0xFE0F;  // say how to draw the sign before them
constexpr char32_t kKeycap = 0x20E3;                     // draws the digit before it as a key
bool isAccent(char32_t c) { return c >= 0x300 && c <= 0x36F; }

/// Counts the accents, points and tone marks of each letter in a text.
class MarkCounter {
 public:
  /// Returns whether the letter already has as many marks as any language needs. More of them would be drawn
  /// over the lines above and below.
  bool isOneTooMany(char32_t c) {
    constexpr int kMaxMarks = 4;
    const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    if (kind == HB_UNICODE_GENERAL_CATEGORY_FORMAT) return false;  // invisible, and may stand between marks
    const bool isMark = kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
                        kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
    count_ = isMark ? count_ + 1 : 0;
    return count_ > kMaxMarks;
  }

 private:
  int count_ = 0;
};

/// Returns the capital letter for most Latin, Greek and Cyrillic letters. All other characters stay
/// unchanged, also some letters with accents, such as ź and ά.
char32_t capital(char32_t c) {
  const bool isLatin = (c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7);
  const bool isGreek = c >= 0x3B1 && c <= 0x3C9 && c != 0x3C2;
  const bool isCyrillic = c >= 0x430 && c <= 0x44F;
  if (isLatin || isGreek || isCyrillic) return c - 32;
  if (c >= 0x450 && c <= 0x45F) return c - 80;  // further Cyrillic letters
  // Further Latin letters: each capital letter has an even code, and its small letter the next code.
  if ((c >= 0x100 && c <= 0x137) || (c >= 0x14A && c <= 0x177)) return c & ~1u;
  return c;
}

bool isBlank(char32_t c) {
  return c == ' ' || c == '\t' || c == 0x3000 || (c >= 0x2000 && c <= 0x200A) || c == '\n';
}
/// Returns whether a line may break between any two characters of this script.
bool isIdeograph(char32_t c) {
  return (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7A3) || (c >= 0xF900 && c <= 0xFAFF) ||
         (c >= 0xFF00 && c <= 0xFFEF) || (c >= 0x20000 && c <= 0x3FFFF);
}
bool isEmoji(char32_t c) { return c >= 0x1F000 && c <= 0x1FAFF; }
bool mustNotStartLine(char32_t c) {
  static constexpr std::u32string_view kClosing = U"、。，．：；！？）］｝〉》」』】〕…ー々’”!?.,:;)]}%";
  return kClosing.find(c) != kClosing.npos;
}
bool mustNotEndLine(char32_t c) {
  static constexpr std::u32string_view kOpening = U"（［｛〈《「『【〔‘“([{";
  return kOpening.find(c) != kOpening.npos;
}

/// Returns the colour if the text begins with a code such as "[ffcc33]".
std::optional<Color> parseColorCode(std::string_view text) {
  if (text.size() < 8 || text[7] != ']') return {};
  int value = 0;
  for (char c : text.substr(1, 6)) {
    const int digit = c >= '0' && c <= '9'   ? c - '0'
                      : c >= 'a' && c <= 'f' ? c - 'a' + 10
                      : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                             : -1;
    if (digit < 0) return {};
    value = value * 16 + digit;
  }
  return Color{float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255, 1};
}
}  // namespace

ShapedText::ShapedText(std::string_view utf8, const Look& look) {
  read(utf8, look);
  if (chars_.empty()) return;
  chooseFonts();
  findDirections();
  shape(look.spacing);
}

void ShapedText::read(std::string_view text, const Look& look) {
  Weight weight = look.weight;
  bool italic = false;
  std::vector<int> colors{-1};
  MarkCounter marks;
  while (!text.empty()) {
    if (text[0] == '[' && !look.literal) {
      if (const auto color = parseColorCode(text)) {
        colors.push_back(int(colors_.size()));
        colors_.push_back(*color);
        text.remove_prefix(8);
        continue;
      }
      const auto code = text.substr(0, 3);
      if (code == "[-]" || code == "[b]" || code == "[i]") {
        if (code[1] == '-' && colors.size() > 1) colors.pop_back();
        if (code[1] == 'b') weight = look.weight >= Weight::Bold ? Weight::ExtraBold : Weight::Bold;
        if (code[1] == 'i') italic = true;
        text.remove_prefix(3);
        continue;
      }
    }
    char32_t c = takeCharacter(text);
    if (c == '\r' || marks.isOneTooMany(c)) continue;
    if (c < ' ' && (c != '\n' || look.oneLine)) c = ' ';
    chars_.push_back({look.capitals ? capital(c) : c, colors.back(), weight, italic});
  }
}

void ShapedText::chooseFonts() {
  for (size_t i = 0; i < chars_.size(); ++i) {
    Char& c = chars_[i];
    // An accent or a joined emoji takes the font of the character before it if possible, because only
    // characters of the same font can be drawn as a unit.
    if (i > 0 && (extendsCharacter(c.code) || chars_[i - 1].code == kJoiner) &&
        fonts().has(chars_[i - 1].font, c.code)) {
      c.font = chars_[i - 1].font;
      continue;
    }
    // Characters such as joiners need no glyph, so any font will do.
    if (i > 0 && extendsCharacter(c.code) && c.code != kKeycap && !isAccent(c.code)) {
      c.font = chars_[i - 1].font;
      continue;
    }
    const char32_t after = i + 1 < chars_.size() ? chars_[i + 1].code : 0;
    const bool isSymbol = (c.code >= 0x2600 && c.code <= 0x27BF) || c.code == U'⭐';
    const bool preferEmoji =
        after != kAsText && (isEmoji(c.code) || isSymbol || after == kAsEmoji || after == kKeycap);
    c.font = fonts().find(c.code, c.weight, c.italic, preferEmoji);
  }
}

void ShapedText::findDirections() {
  const bool runsToRight =
      std::all_of(chars_.begin(), chars_.end(), [](const Char& c) { return c.code < 0x590; });
  if (runsToRight) return;  // Hebrew, at 0x590, is the first script that runs from right to left
  std::vector<FriBidiChar> codes;
  std::vector<FriBidiCharType> kinds;
  std::vector<FriBidiBracketType> brackets;
  std::vector<FriBidiLevel> levels;
  for (size_t from = 0; from < chars_.size();) {  // by paragraph
    size_t to = from;
    codes.clear();
    while (to < chars_.size() && chars_[to].code != '\n') codes.push_back(chars_[to++].code);
    if (!codes.empty()) {
      const auto count = FriBidiStrIndex(codes.size());
      kinds.resize(codes.size());
      brackets.resize(codes.size());
      levels.resize(codes.size());
      fribidi_get_bidi_types(codes.data(), count, kinds.data());
      fribidi_get_bracket_types(codes.data(), count, kinds.data(), brackets.data());
      FriBidiParType direction = FRIBIDI_PAR_ON;
      if (fribidi_get_par_embedding_levels_ex(kinds.data(), brackets.data(), count, &direction,
                                              levels.data()))
        for (size_t i = 0; i < codes.size(); ++i) chars_[from + i].bidiLevel = uint8_t(levels[i]);
      if (from == 0) rightToLeft_ = direction == FRIBIDI_PAR_RTL;
    }
    from = to + 1;
  }
}

void ShapedText::shape(float spacing) {
  hb_buffer_t* buffer = hb_buffer_create();
  std::vector<uint32_t> codes(chars_.size());
  for (size_t i = 0; i < chars_.size(); ++i) codes[i] = chars_[i].code == '\n' ? ' ' : chars_[i].code;
  hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
  const auto script = [&](size_t i) { return hb_unicode_script(unicode, codes[i]); };
  const auto isRealScript = [](hb_script_t s) {  // false for blanks, digits and marks
    return s != HB_SCRIPT_COMMON && s != HB_SCRIPT_INHERITED && s != HB_SCRIPT_UNKNOWN;
  };
  for (size_t from = 0; from < chars_.size();) {
    hb_script_t runScript = script(from);
    size_t to = from + 1;
    for (; to < chars_.size(); ++to) {
      if (chars_[to].font != chars_[from].font || chars_[to].bidiLevel != chars_[from].bidiLevel) break;
      if (chars_[to].code == '\n' || chars_[to - 1].code == '\n') break;
      const hb_script_t s = script(to);
      if (isRealScript(s) && isRealScript(runScript) && s != runScript) break;
      if (!isRealScript(runScript)) runScript = s;
    }
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, codes.data(), int(codes.size()), unsigned(from), int(to - from));
    hb_buffer_set_direction(buffer, chars_[from].bidiLevel & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, isRealScript(runScript) ? runScript : HB_SCRIPT_COMMON);
    hb_shape(fonts().shaper(chars_[from].font), buffer, /*features=*/nullptr, /*num_features=*/0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    runs_.push_back({from, to, glyphs_.size(), count});
    for (unsigned i = 0; i < count; ++i) {
      Char& c = chars_[infos[i].cluster];
      float advance = float(positions[i].x_advance) / Fonts::kShaperUnits;
      // Each cluster gets the spacing once: its first glyph sets `startsCluster` below.
      if (!c.startsCluster) advance += spacing;
      if (c.code == '\n') advance = 0;
      c.startsCluster = true;
      c.advance += advance;
      glyphs_.push_back({infos[i].codepoint, infos[i].cluster, advance,
                         float(positions[i].x_offset) / Fonts::kShaperUnits,
                         float(positions[i].y_offset) / Fonts::kShaperUnits});
    }
    from = to;
  }
  hb_buffer_destroy(buffer);
}

bool ShapedText::mayBreakAfter(size_t i) const {
  if (i + 1 >= chars_.size() || !chars_[i + 1].startsCluster) return false;
  const char32_t c = chars_[i].code, after = chars_[i + 1].code;
  if (isBlank(after)) return false;  // blanks stay at the end of their line
  if (isBlank(c) || c == kZeroWidthSpace) return true;
  if (mustNotStartLine(after) || mustNotEndLine(c)) return false;
  // A line may break behind a hyphen, but not behind a minus sign.
  if (c == '-' || c == kEnDash || c == kEmDash)
    return i > 0 && !isBlank(chars_[i - 1].code) && (after < '0' || after > '9');
  return isIdeograph(c) || isIdeograph(after) || isEmoji(c) || isEmoji(after);
}

std::vector<ShapedText::Line> ShapedText::lines(float width) const {
  std::vector<Line> lines;
  size_t lineStart = 0;
  const auto widthUntil = [&](size_t end) {
    float sum = 0;
    for (size_t i = lineStart; i < end; ++i) sum += chars_[i].advance;
    return sum;
  };
  const auto endLine = [&](size_t nextStart) {
    size_t end = nextStart;
    while (end > lineStart && isBlank(chars_[end - 1].code)) --end;
    lines.push_back({lineStart, end, widthUntil(end)});
    lineStart = nextStart;
  };
  float lineWidth = 0;
  size_t lastBreak = 0;  // last position so far where this line may break
  for (size_t i = 0; i < chars_.size(); ++i) {
    const Char& c = chars_[i];
    if (c.code == '\n') {
      endLine(i);
      lineStart = lastBreak = i + 1;
      lineWidth = 0;
      continue;
    }
    const bool mustFit = width > 0 && c.startsCluster && !isBlank(c.code);
    while (mustFit && lineWidth + c.advance > width + 0.001f && i > lineStart) {
      endLine(lastBreak > lineStart ? lastBreak : i);
      lastBreak = lineStart;
      lineWidth = widthUntil(i);
    }
    lineWidth += c.advance;
    if (mayBreakAfter(i)) lastBreak = i + 1;
  }
  endLine(chars_.size());
  return lines;
}

float ShapedText::widestWord() const {
  float widest = 0, wordWidth = 0;
  for (size_t i = 0; i < chars_.size(); ++i) {
    const bool blank = isBlank(chars_[i].code);
    if (!blank) wordWidth += chars_[i].advance;
    widest = std::max(widest, wordWidth);
    if (blank || mayBreakAfter(i)) wordWidth = 0;
  }
  return widest;
}

ShapedText::Line ShapedText::cut(const Line& line, float width) const {
  Line part{line.from, line.from, 0};
  for (size_t i = line.from; i < line.to; ++i) {
    if (chars_[i].startsCluster) {
      if (part.width + chars_[i].advance > width) break;
      part.width += chars_[i].advance;
    }
    part.to = i + 1;
  }
  while (part.to > part.from && isBlank(chars_[part.to - 1].code)) {
    --part.to;
    part.width -= chars_[part.to].advance;
  }
  return part;
}

ShapedText::LineEnd ShapedText::placeGlyphs(const Line& line, std::vector<PlacedGlyph>& into) const {
  // Sort the runs of the line from left to right: collect them in reading order. Then, for each level from
  // the deepest down to 1, reverse every sequence of runs that have at least this level.
  struct Piece {
    const Run* run;
    uint8_t bidiLevel;
  };
  std::vector<Piece> pieces;
  uint8_t deepest = 0;
  for (const Run& run : runs_)
    if (run.from < line.to && run.to > line.from) {
      pieces.push_back({&run, chars_[run.from].bidiLevel});
      deepest = std::max(deepest, pieces.back().bidiLevel);
    }
  for (uint8_t level = deepest; level > 0; --level)
    for (size_t i = 0; i < pieces.size();) {
      size_t end = i;
      while (end < pieces.size() && pieces[end].bidiLevel >= level) ++end;
      if (end > i) std::reverse(pieces.begin() + long(i), pieces.begin() + long(end));
      i = std::max(end, i + 1);
    }
  float x = 0;
  LineEnd end;
  for (const Piece& piece : pieces) {
    const float left = x;
    for (size_t i = 0; i < piece.run->glyphCount; ++i) {
      const ShapedGlyph& g = glyphs_[piece.run->firstGlyph + i];
      if (g.character < line.from || g.character >= line.to) continue;
      const Char& c = chars_[g.character];
      into.push_back({c.font, g.id, {x + g.dx, g.dy}, fonts().boldOffset(c.font, c.weight), c.color});
      x += g.advance;
    }
    const bool toLeft = piece.bidiLevel % 2;
    // This run contains the line's last character.
    if (piece.run->to >= line.to) end = {toLeft ? left : x, toLeft};
  }
  return end;
}
