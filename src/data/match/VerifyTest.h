#pragma once

#include "proto/match.fwd.h"

namespace pool {
class PoolTable;
}

/// Checks the game itself: replays the last shot and compares the result with the report.
struct VerifyTest {
  /// Stores the shot that is about to be played on this table.
  static void TestClientStart(const pool::PoolTable& table, float aim_angle, float aim_px, float aim_py,
                              float strength, int vs_mode_id, bool is_first_shoot);
  /// Returns false, and logs a line, if the replay has another result.
  static bool TestClient(const CCRoundResultStatus& rrs);
  static bool CheckRrs(const CCRoundResultStatus& rrs1, const CCRoundResultStatus& rrs2);
};
