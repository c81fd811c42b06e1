#pragma once
#include <span>
#include <string>

#include "core/values/Var.h"
#include "data/match/ProtoHelper.h"
#include "proto/check.fwd.h"

/// Replays a shot from its record and returns the result. The same balls, round and stroke give exactly the
/// same result on every machine, so this can check a result that was reported.
struct Verify {
  static constexpr int CONTEST_8 = 0, CONTEST_9 = 1, CONTEST_T8 = 2;  ///< T8: 8-ball in a tournament
  static int ContestType(int modeId) {
    return modeId < Var::TYPE_9BALL_START_ID        ? CONTEST_8
           : modeId < Var::TYPE_8BALL_TOUR_START_ID ? CONTEST_9
                                                    : CONTEST_T8;
  }

  /// Replays a shot. The response is empty if the shot has no result, because a value isn't finite or the
  /// balls never come to rest. Player numbers mean the same players in the request and in the response.
  /// `rack`: the balls' positions at the start of the match, to which they return when a break pots the
  /// 8-ball. Without `rack`, they return to their positions before the shot.
  static com::halvorine::proto::CCVerifyResponseStatus HandleRequest(
      const com::halvorine::proto::CCVerifyRequestStatus& request, const ProtoHelper::CCBalls& rack = {});

  // For the log.
  static std::string BallsText(std::span<const pool::PoolBall> balls);
  static std::string FlagsText(const pool::RoundState& round);
};
