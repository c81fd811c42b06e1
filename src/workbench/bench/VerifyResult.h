#pragma once
#include <vector>

namespace pool {
class PoolBall;
}

/// Simulates a shot of 8-ball. Takes and returns plain structs, whose fields mean the same as in the network
/// messages (CCShootStatus and others). Angles are in degrees, positions in mm, and the strength is in mm/s.
///   const auto after = VerifyResult::compute({.aim_angle = 90, .strength = 3000, .balls = table});
struct VerifyResult {
  struct BallStatus {
    int ball_id = 0;
    bool is_visible = true;
    float pos_x = 0, pos_y = 0;
    bool is_available = true;
    void updateByPoolBall(const pool::PoolBall& ball);
    friend bool operator==(const BallStatus&, const BallStatus&) = default;
  };
  struct ShootStatus {
    int cue_id = 0;
    bool has_shooted = true;
    float aim_angle = 0, aim_px = 0, aim_py = 0, strength = 0;
    std::vector<BallStatus> balls;
    int target_pocket_id = -1;
  };
  struct PotStatus {
    int pot = 0, comb = 0, n_in_one = 0;
    bool has_combintion_shooted = false, has_bank_shooted = false;
  };
  struct VerifyRequestStatus {
    ShootStatus shoot_status;
    int camp = 0, turn = 1, comb = 0, rule = 0, pushout_state = 0;
  };
  struct VerifyResultStatus {
    std::vector<BallStatus> balls;
    bool fouled = false;
    PotStatus pot_status;
    int camp = 0, turn = 1, free_ball_state = -1;
    bool reset_balls = false;
    int win = 0, confirm_state = 0, pushout_state = 0;
  };

  /// Returns the result of a shot. If a match is running, the player has the same group of balls (solids or
  /// stripes) as in the match, and the shot is a break if the match is at its break.
  static VerifyResultStatus compute(const ShootStatus& shot);
  /// Simulates a shot twice. Returns whether both results are equal and match `result_balls`. The log names
  /// each ball that differs from `result_balls`.
  static bool test(float aim_angle, float aim_px, float aim_py, float strength,
                   const std::vector<BallStatus>& balls, const std::vector<BallStatus>& result_balls);
};
