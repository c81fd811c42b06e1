#pragma once

#include <array>

namespace pool {

/// What happened to one ball in the current shot.
struct BallRoundState {
  bool hitByCueball = false;
  bool blocked = false;  // touched one of the six rails
  bool potted = false;

  void Reset() { *this = {}; }
};

/// The state of a match for the table and the rules: whose turn it is, the facts of the current shot, and who
/// has won. Player 0 is the player at this device.
struct RoundState {
  int state = 0;  // PoolRule::STATE_...
  int currentPlayer = 0;
  int winner = -1;              // -1: the match isn't decided
  int lastFouledPlayer = -1;    // player who lost by potting the 8 illegally; -1: none
  bool isFreeBall = false;      // the player to shoot has the ball in hand
  bool isSwitchPlayer = false;  // the last shot passed the turn
  bool needResetBalls = false;  // always false; sent with each shot's result
  int combo = 0;                // valid pots in a row

  // Special shots, set by SpecStat.
  int nInOne = 0;  // balls potted by the last shot; 0 if less than two
  bool combineShot = false;
  bool bankShot = false;

  int campstate = 0;  // who plays solids and who plays stripes: PoolRule::CAMP_STATE_...

  // The current shot.
  bool fouled = false;
  int firsthit = -1;    // first ball that the cue ball touched; -1: none
  int firstpot = -1;    // first potted object ball; -1: none
  int validPotCnt = 0;  // potted object balls that count: all in 9-ball, only legal targets in 8-ball
  int potCnt = 0;       // potted object balls
  int blockcount = 0;   // contacts of any ball with any cushion
  bool pooledball8 = false;
  bool pooledball9 = false;
  std::array<BallRoundState, 16> ballRoundStates;  // by ball id

  int pushOutState = 0;            // PoolRule::PUSH_OUT_...
  int rule = 0;                    // the mode's flags: PoolRule::POCKET8BALL and others
  int callPocket_HoleId = -1;      // pocket called for the 8 or 9
  int targetPocket_HoleId = -1;    // pocket into which the 8 or 9 was potted
  std::array<int, 2> foulCount{};  // unused

  // Only for TimeRule.
  std::array<int, 2> playerScore{};
  int restTime = 0;        // remaining time: ms
  bool counttime = false;  // the clock runs
  int totalGameTime = 0;   // unused
  int roundTime = 0;       // ms spent on this rack
  int roundCount = 0;      // unused
  int matchCount = 0;      // racks started
  int potInOneBreak = 0;   // balls potted by the current shot

  bool IsSelfRound() const { return currentPlayer == 0; }
  /// Returns whether the match praises the last shot.
  bool IsSpecial() const { return nInOne >= 2 || combineShot || bankShot || combo > 1; }
  /// Returns -1: no ball in hand, 0: ball in hand behind the head string, 1: ball in hand on the whole table.
  int FreeBallState() const;

  /// Passes the turn to the other player. The rule doesn't call this: its listener does, in
  /// RuleListener::SwitchPlayer.
  void SwitchPlayer() { currentPlayer = 1 - currentPlayer, combo = 0; }

  /// Resets the groups, the push-out, the called pocket and the last shot for a new break. The rest stays,
  /// for example the current player and the combo.
  void Reset();
  /// Clears the facts of the last shot.
  void ResetShot();
  void ResetBallRoundStates() { ballRoundStates.fill({}); }
};

}  // namespace pool
