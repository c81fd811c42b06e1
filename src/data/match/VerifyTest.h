#pragma once

#include "proto/match.fwd.h"

namespace pool {
class PoolTable;
}

/// Checks the game's own simulation: replays the last shot, and compares the result with the reported result.
struct VerifyTest {
  /// Stores a shot. Call before it is played on this table.
  static void TestClientStart(const pool::PoolTable& table, float aim_angle, float aim_px, float aim_py,
                              float strength, int vs_mode_id, bool is_first_shoot);
  /// Returns false and logs a warning if the replay has another result than `rrs`.
  static bool TestClient(const CCRoundResultStatus& rrs);
  /// Returns whether both results are the same. Logs a warning if they differ.
  static bool CheckRrs(const CCRoundResultStatus& replayed, const CCRoundResultStatus& reported);
};
