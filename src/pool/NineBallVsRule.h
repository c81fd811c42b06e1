#pragma once

#include "pool/VSRule.h"

namespace pool {

/// 9-ball: the lowest ball must be hit first. Potting the 9 without a foul wins. In modes with called
/// pockets, potting the 9 in another pocket loses, except on the break. After the break, the player to shoot
/// may push out: this shot may hit any ball or none, and then the turn passes to the opponent.
class NineBallVsRule : public VSRule {
 public:
  int getBallCount() const override { return 10; }
  void resetBalls(std::span<PoolBall> balls) override;
  bool isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const override;
  void onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) override;
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;

  /// Returns whether this shot is a push-out.
  static bool IsValidPushOut(const RoundState& state) { return state.pushOutState == PUSH_OUT_RUNNING; }
  /// Returns whether the player may hand the turn back after the opponent's push-out. Not if the opponent's
  /// time ran out before the push-out was played: the player then has the ball in hand, which would pass to
  /// the opponent with the turn.
  static bool MayGiveUp(const RoundState& state) {
    return state.pushOutState == PUSH_OUT_GIVEUP && !state.isFreeBall;
  }

 private:
  // Returns whether the break has decided the match.
  bool JudgeBreak(RoundState& state, std::span<PoolBall> balls);
  void CheckFoul(RoundState& state, std::span<PoolBall> balls);
  bool CheckOver(RoundState& state, std::span<PoolBall> balls);
};

}  // namespace pool
