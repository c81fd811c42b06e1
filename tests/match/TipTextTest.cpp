#include "match/TipText.h"

#include <gtest/gtest.h>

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
  constexpr int kUnknownTip = 55;
  EXPECT_EQ(TipText(kUnknownTip, "Ann"), "");
}
