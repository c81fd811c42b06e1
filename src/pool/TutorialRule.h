#pragma once

#include "pool/EightBallVsRule.h"

namespace pool {

/// The rule of the tutorial, with the cue ball and ball 1. There are no fouls, and the lesson ends when ball
/// 1 is potted.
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

  /// Puts the ball in front of the lesson's pocket; ignores `id`.
  void SetPosAtPocket(PoolBall& ball, int id) const;

 private:
  bool pooledBall1 = false;
};

}  // namespace pool
