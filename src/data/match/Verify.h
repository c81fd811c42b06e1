#pragma once
#include <span>
#include <string>

#include "data/match/ProtoHelper.h"
#include "proto/check.fwd.h"

/// Plays a shot once more, from its record alone, and says what comes of it. The same balls, round and stroke
/// give the same bits on every machine, so whoever doubts a reported result asks here.
struct Verify {
  static constexpr int CONTEST_8 = 0, CONTEST_9 = 1, CONTEST_T8 = 2;  ///< 2: 8-ball in a tournament
  static int ContestType(int modeId) {
    return modeId < 100 ? CONTEST_8 : modeId < 200 ? CONTEST_9 : CONTEST_T8;
  }

  /// The answer carries no result when there is none: a stroke that is no number, or balls that never rest.
  /// Player 0 of the answer is player 0 of the request. `rack`: how the balls stood at the start of the match
  /// and stand again when a break pots the 8; without it they stay where the shot found them.
  static com::halvorine::proto::CCVerifyResponseStatus HandleRequest(
      const com::halvorine::proto::CCVerifyRequestStatus& request, const ProtoHelper::CCBalls& rack = {});

  // For the log.
  static std::string BallsText(std::span<const pool::PoolBall> balls);
  static std::string FlagsText(const pool::RoundState& round);
};
