/*
 * Checks how a label measures, shapes and fits its text, from colour codes and foreign scripts to
 * wrapping and shrinking. Many expected widths are measured with a second label instead of being
 * written as numbers, so these comparisons don't depend on the metrics of the font. Where a width
 * can't show which glyphs were chosen, a test builds a `ShapedText` directly and places the glyphs
 * of its first line. The fixture keeps a stage alive during each test and puts each label on a new
 * node.
 */
#include "engine/ui/Label.h"

#include <gtest/gtest.h>

#include "engine/play/Stage.h"
#include "engine/scene/Node.h"

namespace {
class LabelTest : public testing::Test {
 protected:
  /// `literal`: colour codes have no effect, as in texts of players.
  Label& label(std::string_view text, bool literal = false) {
    Label& created = Node::create("text").add<Label>();
    // This must be set before the text, because `setText` can measure the text at once, as
    // `TheSizeIsUpdatedImmediately` shows.
    created.literal = literal;
    created.setText(text);
    return created;
  }
  float width(std::string_view text, bool literal = false) { return label(text, literal).textSize().x; }
  Stage stage;
};

TEST_F(LabelTest, ColourCodesTakeNoWidthExceptInPlayersTexts) {
  const struct {
    const char *text, *plainText;
  } cases[] = {{"[ff0000]Red[-] and [00FF00]green[-]", "Red and green"},
               {"Rank [7] of [abc]", "Rank [7] of [abc]"},
               {"[ff000]five digits", "[ff000]five digits"},
               {"50 [%]", "50 [%]"},
               {"open [", "open ["}};
  // The second width is that of the letters that should remain visible. "[7]", "[abc]" and a code
  // with five digits are no colours, so their brackets count.
  for (auto [text, plain] : cases) EXPECT_FLOAT_EQ(width(text), width(plain, /*literal=*/true)) << text;
  EXPECT_GT(width("[b]bold"), width("bold"));  // the code has no width, but bold letters are wider
  // As a literal, the 8 characters of the code stay visible: 11 characters against 3.
  EXPECT_GT(width("[ff0000]Ann", /*literal=*/true), width("Ann") * 2);
  EXPECT_FLOAT_EQ(width("Ann\nBo", /*literal=*/true), width("Ann Bo"))
      << "a player's name must stay on one line";
}

TEST_F(LabelTest, EveryScriptHasItsGlyphs) {
  // The width says nothing here: a text without a font is as wide as its empty boxes.
  const char* names[] = {"سلام", "Ангел", "您好", "こんにちは", "สวัสดี", "שלום", "😀"};
  for (const char* name : names) {
    const ShapedText shaped(name, {.literal = true});
    std::vector<ShapedText::PlacedGlyph> glyphs;
    shaped.placeGlyphs(shaped.lines().front(), glyphs);
    // Index 0 is the glyph that fonts reserve for characters they lack.
    for (auto& glyph : glyphs) EXPECT_NE(glyph.glyph, 0u) << name;
  }
  // The family consists of three emoji and two invisible joiners. Without the joining it would be
  // about three times as wide.
  EXPECT_FLOAT_EQ(width("👨‍👩‍👧"), width("😀")) << "a family must be one glyph";
  EXPECT_FLOAT_EQ(width("🇩🇪"), width("😀")) << "the two letters of a flag must be one glyph";
}

TEST_F(LabelTest, ALetterWithManyAccentsStaysOnItsLine) {
  const auto glyphCount = [](const std::string& text) {
    const ShapedText shaped(text, {.literal = true});
    std::vector<ShapedText::PlacedGlyph> glyphs;
    shaped.placeGlyphs(shaped.lines().front(), glyphs);
    return glyphs.size();
  };
  constexpr size_t kRepeats = 50, kMost = 5;  // the letter and four accents
  std::string latin = "x", thai = "ก", withJoiners = "x";
  for (size_t i = 0; i < kRepeats; ++i) {
    latin += "\u0321";
    thai += "\u0E47";
    // A joiner follows each accent, so a count of accents that begins again at a joiner would let
    // all 50 pass.
    withJoiners += "\u0321\u200D";
  }
  EXPECT_LE(glyphCount(latin), kMost);
  EXPECT_LE(glyphCount(thai), kMost);
  // The joiners may keep glyphs of their own: at most 5 + 50 = 55. Without a limit there would be
  // 1 + 50 + 50 = 101.
  EXPECT_LE(glyphCount(withJoiners), kMost + kRepeats) << "invisible joiners must not allow more accents";
  EXPECT_EQ(glyphCount("x\u0321\u0323"), 3u);
}

TEST_F(LabelTest, ArabicRunsToTheLeftInsideEnglish) {
  // Both texts use the same weight, because glyph indexes can only be compared within one font.
  const ShapedText shaped("ab سل cd", {.weight = Weight::Regular, .literal = true});
  std::vector<ShapedText::PlacedGlyph> glyphs;
  shaped.placeGlyphs(shaped.lines().front(), glyphs);
  const ShapedText alone("سل", {.weight = Weight::Regular, .literal = true});
  std::vector<ShapedText::PlacedGlyph> arabic;
  alone.placeGlyphs(alone.lines().front(), arabic);
  // Three for "ab ", two Arabic letters and three for " cd".
  ASSERT_GE(glyphs.size(), 8u);
  constexpr size_t kArabicStart = 3;  // after "ab "
  for (size_t i = 0; i < arabic.size(); ++i) EXPECT_EQ(glyphs[kArabicStart + i].glyph, arabic[i].glyph);
  // The glyphs come in the order in which they are seen, from left to right, even where the text
  // is read to the left.
  for (size_t i = 1; i < glyphs.size(); ++i) EXPECT_GE(glyphs[i].at.x, glyphs[i - 1].at.x);
}

TEST_F(LabelTest, TheCaretIsBehindTheLastLetterInBothDirections) {
  EXPECT_GT(label("Hello").caretPosition().x, 0);
  EXPECT_LT(label("سلام").caretPosition().x, 0);
  // The last line decides, not the direction in which the text begins.
  EXPECT_GT(label("سلام\nHello").caretPosition().x, 0);
  const auto end = [this](const char* text) {
    Label& created = label(text);
    // With this pivot, x counts from the left edge, so texts of different widths can be compared.
    created.pivot = Pivot::Left;
    return created.caretPosition().x;
  };
  EXPECT_NEAR(end("Hi שלום"), end("Hi ש"), 0.5f)
      << "the caret must stay between the two words while the second grows";
  // This text begins in Arabic, so "abc" is at its left end.
  EXPECT_NEAR(end("سلام abc"), end("abc"), 0.5f);
}

TEST_F(LabelTest, LinesStayWithinTheirWidth) {
  const struct {
    const char* text;
    float width;
    int lines;
  } cases[] = {{"one", 0, 1},
               {"one\ntwo", 0, 2},
               {"", 100, 0},
               {"a few words that wrap", 120, 2},
               {"Donaudampfschifffahrt", 80, 3},
               {"漢字漢字漢字漢字", 70, 2},
               {"trailing blank      ", 100, 2},
               {"a\n\nb", 100, 3}};
  for (auto [text, maxWidth, lines] : cases) {
    const Vec2 size = label(text).textSize(maxWidth);
    // Dividing by the height of a single line gives the number of lines; rounding absorbs small
    // errors. An empty text has no height, so it has 0 lines. A `maxWidth` of 0 means that there
    // is no limit.
    EXPECT_EQ(std::lround(size.y / label("x").textSize().y), lines) << text;
    if (maxWidth > 0) {
      EXPECT_LE(size.x, maxWidth + 0.01f) << text;
    }
  }
}

TEST_F(LabelTest, ShrinksThenWrapsAndReportsTextThatDoesNotFit) {
  Label& text = label("Twenty letters long.");
  const float fullWidth = text.textSize().x;
  const struct {
    Vec2 size;
    float smallestScale, largestScale;
    bool fits;
  } cases[] = {// high enough for one line
               {{fullWidth + 1, 22}, 1, 1, true},
               {{fullWidth * 0.9f, 22}, 0.89f, 0.91f, true},
               {{fullWidth * 0.5f, 20}, 0.5f, 0.7f, false},
               // high enough for two lines
               {{fullWidth * 0.6f, 50}, 0.8f, 1, true}};
  for (auto [size, smallestScale, largestScale, fits] : cases) {
    text.size = size;
    EXPECT_GE(text.textScale(), smallestScale) << size.x;
    EXPECT_LE(text.textScale(), largestScale) << size.x;
    EXPECT_EQ(text.fits(), fits) << size.x;
  }
}

TEST_F(LabelTest, ShrinksAWordInsteadOfBreakingIt) {
  for (const char* word : {"1.23M", "Alexandria_990"}) {
    Label& text = label(word);
    constexpr float kScale = 0.7f;
    // Two lines would have room for the word at full size if it were broken. The scale must
    // therefore be near 0.7, which shows that the word stayed whole.
    text.size = {text.textSize().x * kScale, 50};  // high enough for two lines
    EXPECT_LE(text.textScale(), kScale + 0.01f) << word << " is wider than its label";
    EXPECT_GE(text.textScale(), kScale - 0.05f) << word;
  }
}

TEST_F(LabelTest, TheSizeIsUpdatedImmediately) {
  Label& text = label("short");
  text.overflow = Overflow::Fit;
  text.setText("a longer text");
  EXPECT_FLOAT_EQ(text.size.x, text.textSize().x);
  text.overflow = Overflow::Wrap;
  // With `Wrap` the width is given and the height follows the text; with `Fit`, the width follows
  // it. No frame passes before either check.
  text.size.x = 40;
  text.setText("a longer text that needs some lines");
  EXPECT_FLOAT_EQ(text.size.y, text.textSize(40).y);
}
}  // namespace
