#include "match/BallsLeft.h"

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "match/Match.h"

using pool::PoolRule;

namespace {
/// Sets of balls: bit 1 for ball 1, and so on.
constexpr unsigned kSolids = 0xfe, kBlack = 1 << 8, kStripes = 0xfe00;

bool Is9Ball() { return GameData::Instance().poolData.Is9BallMode(); }
}  // namespace

unsigned BallsLeft::OfPlayer(int player) const {
  if (match.IsTutorial()) return 0;
  unsigned left = 0;
  for (const pool::PoolBall& ball : match.M_PoolTable().balls)
    if (ball.id != 0 && ball.isAvailable) left |= 1u << ball.id;
  if (Is9Ball() || !match.IsCampConfirmed()) return left;
  const bool player0HasSolids = match.GameRoundState().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR;
  const bool hasSolids = player == 0 ? player0HasSolids : !player0HasSolids;
  return left & ((hasSolids ? kSolids : kStripes) | kBlack);
}

void BallsLeft::ShowBallLight() {
  const unsigned left = OfPlayer(match.CurPlayId());
  if (Is9Ball()) {
    // A push-out may hit any ball. Otherwise, only the lowest ball may be hit first.
    const bool isPushOut = match.GameRoundState().pushOutState == PoolRule::PUSH_OUT_RUNNING;
    const unsigned lowestBall = left & -left;
    match.display.LightBalls(isPushOut ? 0 : lowestBall);
  } else if (match.IsCampConfirmed()) {
    match.display.LightBalls(left == kBlack ? kBlack : left & ~kBlack);
  } else {
    match.display.LightBalls(/*balls=*/0);
  }
}

void BallsLeft::UpdateBallSlot() {
  if (match.IsTutorial()) return;
  constexpr int kSlots = 7;  // of each player; in 9-ball, for the seven lowest balls
  const bool nineBall = Is9Ball();
  MatchHud& hud = match.Hud();
  hud.ClearBallSlots();
  if (!nineBall && !match.IsCampConfirmed()) return;
  for (const int player : {0, 1}) {
    unsigned left = OfPlayer(player);
    if (!nineBall && left != kBlack) left &= ~kBlack;
    int slot = 0;
    for (int id = 1; id < 16 && slot < kSlots; ++id)
      if (left >> id & 1) hud.FillBall(player * kSlots + slot++, id);
  }
  const int slotOfLowestBall = match.CurPlayId() * kSlots;  // the shooter's first slot
  nineBall ? hud.UpdateUI_LightColor(slotOfLowestBall) : hud.UpdateUI_FillBallColor(match.CurPlayId());
}
