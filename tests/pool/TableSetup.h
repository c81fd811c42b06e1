#pragma once

#include <cstdint>
#include <cstring>
#include <vector>

#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "pool/PoolTable.h"

/// The simplest listener for a match: it passes the turn. It also records the calls.
class TurnListener : public pool::RuleListener {
 public:
  explicit TurnListener(pool::PoolTable& table) : table_(table) {}

  void SwitchPlayer() override {
    table_.roundstate.SwitchPlayer();
    switches++;
  }
  void OnContinueTurn() override { continues++; }
  void OnWin(int playId) override { winner = playId; }
  void Tip(int tipId, int playId) override { tips.push_back({tipId, playId}); }
  void OnPotBall(pool::PoolBall& ball) override { pots.push_back(ball.id); }
  void ConfirmCamp() override { groupDecisions++; }

  int switches = 0, continues = 0, groupDecisions = 0, winner = -1;
  std::vector<std::pair<int, int>> tips;
  std::vector<int> pots;

 private:
  pool::PoolTable& table_;
};

/// A table with its rule and a rack, ready for the break. The same seed gives the same racks.
template <class Rule>
struct Match {
  Rule rule;
  pool::PoolTable table;
  TurnListener listener{table};

  explicit Match(uint64_t seed = 1) {
    if constexpr (requires { rule.random; }) rule.random = pool::PoolRandom(seed);
    rule.SetListener(&listener);
    table.setRule(&rule);
    table.reset();
  }

  /// Leaves only these balls on the table. The next shot is no break, and the groups are not decided.
  void KeepOnly(const std::vector<pool::BallPlace>& places) {
    for (auto& ball : table.balls) ball.isAvailable = ball.visible = false;
    table.SetBalls(places);
    table.isFirstShoot = false;
    table.roundstate.campstate = pool::PoolRule::CAMP_STATE_OPEN;
  }
};

/// Returns a hash (FNV-1a) of the balls' positions and speeds, and of which balls are still on the table.
inline uint64_t HashBalls(const pool::PoolTable& table) {
  uint64_t hash = 14695981039346656037u;
  for (const auto& b : table.balls) {
    const float values[] = {b.x, b.y, b.z, b.vx, b.vy, b.vz, b.rvx, b.rvy, b.w, b.isAvailable ? 1.0f : 0.0f};
    unsigned char bytes[sizeof values];
    std::memcpy(bytes, values, sizeof values);
    for (const unsigned char byte : bytes) hash = (hash ^ byte) * 1099511628211u;
  }
  return hash;
}
