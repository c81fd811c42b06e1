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

/// The one record that carries a match through table and rules: whose turn it is, what the running shot has
/// done so far, who won. Player 0 is the one at this device.
struct RoundState {
  int state = 0;  // PoolRule::STATE_...
  int currentPlayer = 0;
  int winner = -1;
  int lastFouledPlayer = -1;    // who lost the match by a foul on the 8
  bool isFreeBall = false;      // the player to shoot has the ball in hand
  bool isSwitchPlayer = false;  // the last shot passed the turn
  bool needResetBalls = false;  // sent along with round results; always false
  int combo = 0;                // valid pots in a row

  // Special shots, by SpecStat.
  int nInOne = 0;  // balls potted by the last shot when there were several
  bool combineShot = false;
  bool bankShot = false;

  int campstate = 0;  // PoolRule::CAMP_STATE_...

  // The current shot.
  bool fouled = false;
  int firsthit = -1;    // first ball that the cue ball touched
  int firstpot = -1;    // first object ball that fell
  int validPotCnt = 0;  // object balls that were legal targets when they fell
  int potCnt = 0;       // object balls that fell
  int blockcount = 0;   // contacts of any ball with any cushion
  bool pooledball8 = false;
  bool pooledball9 = false;
  std::array<BallRoundState, 16> ballRoundStates;  // by ball id

  int pushOutState = 0;          // PoolRule::PUSH_OUT_...
  int rule = 0;                  // the mode's flags: PoolRule::POCKET8BALL and others
  int callPocket_HoleId = -1;    // pocket called for the deciding ball
  int targetPocket_HoleId = -1;  // pocket that the deciding ball fell into
  std::array<int, 2> foulCount{};

  // Play against the clock.
  std::array<int, 2> playerScore{};
  int restTime = 0;  // ms of play left
  bool counttime = false;
  int totalGameTime = 0;  // ms
  int roundTime = 0;      // ms spent on this rack
  int roundCount = 0;
  int matchCount = 0;  // racks started
  int potInOneBreak = 0;

  bool IsSelfRound() const { return currentPlayer == 0; }
  /// Whether the last shot earns praise.
  bool IsSpecial() const { return nInOne >= 2 || combineShot || bankShot || combo > 1; }
  /// -1 without ball in hand, 0 when it is limited to the break area, else 1.
  int FreeBallState() const { return !isFreeBall ? -1 : campstate == 0 ? 0 : 1; }

  /// Hands the table to the other player. The rule's listener does this when it hears of the switch.
  void SwitchPlayer() { currentPlayer = 1 - currentPlayer, combo = 0; }

  /// Back to the break. Mode flags, player and combo stay.
  void Reset();
  /// Forgets the shot before the next one begins.
  void ResetShot();
  void ResetBallRoundStates() { ballRoundStates.fill({}); }
};

}  // namespace pool
