#pragma once

#include "pool/VSRule.h"

namespace pool {

/// 9-ball: the lowest ball must be hit first, the 9 potted on a clean shot wins. After the break there is a
/// push-out.
class NineBallVsRule : public VSRule {
 public:
  int getBallCount() const override { return 10; }
  void resetBalls(std::span<PoolBall> balls) override;
  bool isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const override;
  void onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) override;
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;

  /// This shot is a push-out.
  static bool IsValidPushOut(const RoundState& state) { return state.pushOutState == PUSH_OUT_RUNNING; }
  /// The last one was, and the turn may be handed back. Not after one whose time ran out: the ball in hand
  /// would go to whoever has fouled.
  static bool MayGiveUp(const RoundState& state) {
    return state.pushOutState == PUSH_OUT_GIVEUP && !state.isFreeBall;
  }

 private:
  bool JudgeBreak(RoundState& state, std::span<PoolBall> balls);
  void CheckFoul(RoundState& state, std::span<PoolBall> balls);
  bool CheckOver(RoundState& state, std::span<PoolBall> balls);
};

}  // namespace pool
