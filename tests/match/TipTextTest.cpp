/*
 * Checks the sentence that TipText builds from a tip code and a player's name, and that the result
 * can be drawn when the name is in Latin, Arabic or Hebrew script.
 */
#include "match/TipText.h"

#include <gtest/gtest.h>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "engine/play/Stage.h"
#include "engine/ui/ShapedText.h"
#include "pool/VSRule.h"

using pool::VSRule;

TEST(TipText, AddressesThePlayerAsYou) {
  EXPECT_EQ(TipText(VSRule::TIP_FREEBALL, "You"), "You have the ball in hand");
  EXPECT_EQ(TipText(VSRule::TIP_FREEBALL, "Ann"), "Ann has the ball in hand");
  EXPECT_EQ(TipText(VSRule::TIP_TURN, "You"), "Your turn");
  EXPECT_EQ(TipText(VSRule::TIP_TURN, "Ann"), "Ann's turn");
  EXPECT_EQ(TipText(VSRule::TIP_FOUL_TIMEOVER, "Ann"), "Time's up");
  EXPECT_EQ(TipText(VSRule::TIP_GIVEUP_STRICK, "Ann"), "Ann passes");
  EXPECT_EQ(TipText(VSRule::TIP_GIVEUP_STRICK, "You"), "You pass");
  // A code without a text gives an empty string rather than a sentence with only the name in it.
  constexpr int kUnknownTip = 55;
  EXPECT_EQ(TipText(kUnknownTip, "Ann"), "");
}

TEST(TipText, BeginsWithTheOpponentsNameInEveryScript) {
  Stage stage;
  PoolData& match = GameData::Instance().poolData;
  match.isNetVs = true;
  for (const char* name : {"Ann", "سارة", "שרה"}) {
    match.opponentData.name = name;
    // The name comes first, so a direction taken from the first letter would turn the English
    // sentence right to left for the Arabic and Hebrew names.
    const ShapedText tip(TipText(VSRule::TIP_FREEBALL, match.GetCurPlayerDspName(1)), {.literal = true});
    EXPECT_FALSE(tip.rightToLeft()) << name;
    std::vector<ShapedText::PlacedGlyph> glyphs;
    tip.placeGlyphs(tip.lines().front(), glyphs);
    // Glyph 0 is a font's sign for a missing character.
    for (const auto& glyph : glyphs) EXPECT_NE(glyph.glyph, 0u) << name;
  }
}

/// The break itself was legal, so the text must not blame the player for it.
TEST(TipText, SaysWhyTheBallsAreRackedAgain) {
  EXPECT_EQ(TipText(VSRule::TIP_BREAKING_RESTART, "Ann"), "New rack: the 8 was potted on the break");
}
