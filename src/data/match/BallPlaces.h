#pragma once
#include <span>
#include <vector>

#include "data/match/ShootData.h"
#include "pool/PoolBall.h"

/// Converts the balls of a table to the form in which messages contain them.
inline std::vector<BallState> ballStates(std::span<const pool::PoolBall> balls) {
  std::vector<BallState> states;
  states.reserve(balls.size());
  for (const pool::PoolBall& ball : balls)
    states.push_back({ball.id, ball.visible, ball.x, ball.y, ball.isAvailable});
  return states;
}
/// Converts balls from a message to positions for the table and the rules. Leaves out `is_visible`.
inline std::vector<pool::BallPlace> ballPlaces(std::span<const BallState> states) {
  std::vector<pool::BallPlace> places;
  places.reserve(states.size());
  for (const BallState& ball : states)
    places.push_back({ball.ball_id, ball.pos_x, ball.pos_y, ball.is_available});
  return places;
}
