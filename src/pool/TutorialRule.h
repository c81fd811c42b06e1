#pragma once

#include "pool/EightBallVsRule.h"

namespace pool {

/// The tutorial's table: the cue ball and ball 1. Nothing is a foul, and the lesson ends when ball 1 drops.
class TutorialRule : public EightBallVsRule {
 public:
  int getBallCount() const override { return 2; }
  void resetBalls(std::span<PoolBall> balls) override;
  void resetRoundState(RoundState& state) override;
  bool isAvailableTarget(const RoundState&, std::span<const PoolBall>, int) const override { return true; }
  void onHitBall(RoundState&, int, int, std::span<PoolBall>) override {}
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;
  void onTimeOver(RoundState&, std::span<PoolBall>) override {}

  /// Puts the ball in front of the pocket of the lesson, whichever is named.
  void SetPosAtPocket(PoolBall& ball, int id) const;

 private:
  bool pooledBall1 = false;
};

}  // namespace pool
