#pragma once

#include "proto/match.fwd.h"

namespace pool {
class PoolTable;
}

/// The game's own check: the last shot, played once more from its record, must come to what was reported.
struct VerifyTest {
  /// Keeps the shot that is about to be played on this table.
  static void TestClientStart(const pool::PoolTable& table, float aim_angle, float aim_px, float aim_py,
                              float strength, int vs_mode_id, bool is_first_shoot);
  /// False, with a line in the log, when the replay comes to something else.
  static bool TestClient(const CCRoundResultStatus& rrs);
  static bool CheckRrs(const CCRoundResultStatus& rrs1, const CCRoundResultStatus& rrs2);
};
