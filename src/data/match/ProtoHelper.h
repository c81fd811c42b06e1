#pragma once
#include <span>
#include <vector>

#include "pool/PoolBall.h"
#include "pool/RoundState.h"
#include "proto/check.h"
#include "proto/match.h"
#include "proto/shared.h"

/// Converts the data of a table to messages, and back.
struct ProtoHelper {
  using CCBalls = google::protobuf::RepeatedPtrField<com::halvorine::proto::CCBall>;

  /// Returns an entry for each ball, in order. Potted balls are included.
  static CCBalls CreateCCBalls(std::span<const pool::PoolBall> balls);
  /// For PoolTable::SetBalls and VSRule::SetCCBalls.
  static std::vector<pool::BallPlace> BallPlaces(const CCBalls& balls);

  /// A shot, with the balls before it: angle in degrees, strength in mm/s, the tip's position as for
  /// PoolTable::click.
  static com::halvorine::proto::CCShootStatus CreateCCShootStatus(int cue_id, bool has_shooted,
                                                                  float aim_angle, float aim_px, float aim_py,
                                                                  float strength,
                                                                  std::span<const pool::PoolBall> balls,
                                                                  int target_pocket_id);
  /// A shot, with the state of the match before it. `contest_type`: see Verify::ContestType.
  static com::halvorine::proto::CCVerifyRequestStatus CreateCCVerifyRequestStatus(
      com::halvorine::proto::CCShootStatus shot, const pool::RoundState& round, int contest_type,
      bool is_first_shoot);

  static com::halvorine::proto::CCPotStatus CreateCCPotStatus(const pool::RoundState& round);
  /// The result of a shot, with the player at this device as player 0. Call SpecStat::stat first, which
  /// finds the special shots. The server replaces `confirm_state` when it sends the state of the match.
  static com::halvorine::proto::CCRoundResultStatus CreateCCRoundResultStatus(
      std::span<const pool::PoolBall> balls, const pool::RoundState& round, int confirm_state);
};
