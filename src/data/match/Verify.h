#pragma once
#include <span>
#include <string>

#include "data/match/ProtoHelper.h"
#include "proto/check.fwd.h"

/// Replays a shot from its record and returns the result. The same balls, round and stroke give exactly the
/// same result on every machine, so this can check a result that was reported.
struct Verify {
  static constexpr int CONTEST_8 = 0, CONTEST_9 = 1, CONTEST_T8 = 2;  ///< 2: 8-ball in a tournament
  static int ContestType(int modeId) {
    return modeId < 100 ? CONTEST_8 : modeId < 200 ? CONTEST_9 : CONTEST_T8;
  }

  /// The response is empty if the shot has no result: a value is no finite number, or the balls never come to
  /// rest. Player 0 is the same player in request and response. `rack`: the balls at the start of the match,
  /// which are set up again when a break pots the 8. Without it they go back to where they were before the
  /// shot.
  static com::halvorine::proto::CCVerifyResponseStatus HandleRequest(
      const com::halvorine::proto::CCVerifyRequestStatus& request, const ProtoHelper::CCBalls& rack = {});

  // For the log.
  static std::string BallsText(std::span<const pool::PoolBall> balls);
  static std::string FlagsText(const pool::RoundState& round);
};
