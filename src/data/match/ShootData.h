#pragma once
#include <cstdint>
#include <vector>

#include "proto/match.fwd.h"
#include "proto/opponent.fwd.h"
#include "proto/shared.fwd.h"

/// A ball with the fields of the message CCBall. Positions are in mm, as on the table.
struct BallState {
  int ball_id = 0;
  bool is_visible = true;
  float pos_x = 0, pos_y = 0;
  bool is_available = true;

  void CopyTo(CCBall& ball) const;
};

/// The opponent's shot.
struct ShootData {
  bool valid = false;
  float strength = 0, spx = 0, spy = 0, aimAngle = 0;  ///< as in CCShootStatus; spx, spy: its aim_px, aim_py
  std::vector<BallState> ccballs;                      ///< before the shot
  int targetPocketId = -1;                             ///< the called pocket; -1: none

  void Init() { valid = false; }
  void Update(const CCGameData& gameData);
  void Update(const CCShootStatus& shootStatus);
};

/// The last shot at the table, by either player. The match can repeat it.
struct RecordShootData {
  float strength = 0, spx = 0, spy = 0, aimAngle = 0;
  std::vector<BallState> poolBalls;  ///< before the shot
  int comb = 0;                      ///< legal pots in a row before the shot
  bool isFirstShoot = false;
  int64_t shootTime = 0;  ///< ms, device clock

  void Update(float newStrength, float newSpx, float newSpy, float newAimAngle, std::vector<BallState> balls);
};
