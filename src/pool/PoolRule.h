#pragma once

#include <span>

#include "pool/PoolBall.h"
#include "pool/PoolBlocker.h"
#include "pool/PoolContext.h"
#include "pool/PoolHole.h"
#include "pool/RoundState.h"
#include "pool/RuleListener.h"

namespace pool {

/// The rules of a game: its balls and their starting positions, which balls may be hit first, where the cue
/// ball may be placed, and how each shot is judged. PoolTable calls the rule during a shot. The rule reports
/// its decisions to a RuleListener, and reaches the match through a PoolContext. This base class is a table
/// without balls.
class PoolRule {
 public:
  // The table, mm.
  static constexpr float REAL_SIMULATOR_SCALE = 0.1f;  // scene units per mm
  static constexpr float BALL_S = 1;                   // size factor of the drawn balls
  static constexpr float TABLE_WIDTH = 2810;           // outer length
  static constexpr float TABLE_HEIGHT = 1530;          // outer width
  static constexpr float BALL_RADIUS = 28.575f;
  static constexpr float INNER_TABLE_WIDTH = 1981.2f;  // between the cushion noses
  static constexpr float INNER_TABLE_HEIGHT = 990.6f;

  // Friction.
  static constexpr float SLIDING_FORCE = 1000;  // mm/s^2
  static constexpr float ROLLING_FORCE = 70;    // mm/s^2
  static constexpr float SPIN_DECE_RATE = 10;   // rad/s^2
  static constexpr float HOLE_GRAVITY = 3600;   // mm/s^2; half of it pulls a caught ball into its pocket
  static constexpr float V2W = 2.0051017f;      // degrees that a ball turns per mm that it rolls
  static constexpr float MAX_STRENGTH = 12000;  // the hardest stroke of a player, mm/s

  /// A rectangle with sides parallel to those of the table, mm.
  struct Corners {
    float left, right, top, bottom;
  };
  /// From cushion nose to cushion nose.
  static constexpr Corners insideTableCorners = {-990.6f, 990.6f, 495.3f, -495.3f};
  /// The area behind the head string, where the cue ball is placed for the break.
  static constexpr Corners freeAreaCorners = {-990.6f, -495.3f, 495.3f, -495.3f};

  /// What happens at the table. WAITING: the next shot can be played, RUNNING: the balls move, FREEBALL: the
  /// cue ball must be placed (only in TimeRule's practice), END: the match is over.
  enum { STATE_WAITING = 1, STATE_RUNNING = 2, STATE_FREEBALL = 3, STATE_END = 4 };
  /// Who plays solids and who plays stripes. BREAKOFF: there was no legal break yet, OPEN: the groups are not
  /// decided. SOLIDE_COLOR and STRIP_COLOR are the group of player 0.
  enum { CAMP_STATE_BREAKOFF, CAMP_STATE_OPEN, CAMP_STATE_SOLIDE_COLOR, CAMP_STATE_STRIP_COLOR };
  /// The push-out after a 9-ball break. START: the player may push out, RUNNING: this shot is a push-out,
  /// GIVEUP: the opponent has pushed out, and the player to shoot may hand the turn back, END: no longer
  /// possible in this match.
  enum { PUSH_OUT_NONE, PUSH_OUT_START, PUSH_OUT_RUNNING, PUSH_OUT_GIVEUP, PUSH_OUT_END };
  /// The flags of a game mode. POCKET8BALL: players must call the pocket for the 8 or 9, ONLY_IN_3D: there is
  /// no view from above, NOGUIDELINE: against its name, there are guide lines.
  enum { STANDARD = 0, POCKET8BALL = 1, ONLY_IN_3D = 2, NOGUIDELINE = 4 };

  PoolRule();
  virtual ~PoolRule() = default;
  PoolRule(const PoolRule&) = delete;
  PoolRule& operator=(const PoolRule&) = delete;

  /// The rule doesn't own these objects. Both may be null: without a listener, no decisions are reported;
  /// without a context, the match counts as offline and has no sounds.
  void SetListener(RuleListener* listener) { m_Listener = listener; }
  void SetContext(PoolContext* context);
  PoolContext& Context() const { return *context_; }

  // --- Setting up a table --------------------------------------------------------------------------------

  /// Chooses the small pockets of the tutorial, or the big pockets of all other games, which are the default.
  /// Call PoolTable::reset afterwards.
  void SetBlockerAndHolePosition(bool useSmall) { smallPockets_ = useSmall; }

  int getBlockerCount() const { return 22; }
  int getHoleCount() const { return 6; }
  virtual int getBallCount() const { return 0; }
  void resetBlockers(std::span<PoolBlocker> blockers) const;
  void resetHoles(std::span<PoolHole> holes) const;
  /// Racks the balls.
  virtual void resetBalls(std::span<PoolBall> balls) {}
  /// Starts a new match: player 0 is to break.
  virtual void resetRoundState(RoundState& state) {}

  /// Returns a pocket's centre as x and y, and its radius as z. All are 0 for an unknown id.
  Vec3 getHolePos(int id) const;

  // --- Before a shot -------------------------------------------------------------------------------------

  /// Returns the ball that the cue strikes.
  virtual int getClickTarget(const RoundState& state) const { return 0; }
  /// Returns whether the cue ball may hit ball `id` first now.
  virtual bool isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const {
    return id != 0;
  }
  /// Returns whether ball `ind` can be placed at (x, y): inside the cushions, and without touching another
  /// ball or a pocket.
  bool canPut(std::span<const PoolBall> balls, int ind, float x, float y) const;
  /// Returns whether the whole cue ball is inside the area where it may be placed now. Doesn't check the
  /// other balls. TimeRule instead moves the cue ball back into the area, and always returns false.
  virtual bool checkFreeballArea(const RoundState& state, PoolBall& cueBall) const { return false; }

  // --- During a shot, called by the table ----------------------------------------------------------------

  /// Called when the cue strikes the cue ball.
  virtual void onClick(RoundState& state, std::span<PoolBall> balls) {}
  /// Called when two balls touch. ballid1 is always the higher number, so ballid2 is 0 if the cue ball is one
  /// of them.
  virtual void onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) {}
  virtual void onHitBlocker(RoundState& state, int ballid, int blockerid) {}
  /// Called when the fall of a ball into a pocket has ended. Returns whether the pot is valid; PoolTable
  /// doesn't use this.
  virtual bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) {
    return false;
  }
  /// May move a ball back that has got into a cushion. Called only for balls that are less than 2 mm from a
  /// cushion, or beyond it.
  virtual void checkBallPosition(PoolBall& ball) const {}
  /// Called when all balls are at rest. Judges the shot.
  virtual void onRoundOver(RoundState& state, std::span<PoolBall> balls) {}

  // --- Called by the match, or by the rule itself --------------------------------------------------------

  /// Called when the player's time for the shot is over.
  virtual void onTimeOver(RoundState& state, std::span<PoolBall> balls) {}
  /// Prepares the state for the next match or, in TimeRule, for the next rack.
  virtual void newMatch(RoundState& state) {}
  /// Ends the match: the player to shoot wins or loses.
  virtual void setWin(RoundState& state) {}
  virtual void setLose(RoundState& state) {}

 protected:
  static constexpr float kHeadSpotX = -705;  // the cue ball's position for the break

  /// Puts ball `ind` back into play at (basex, basey). If other balls are in the way, the ball moves along x
  /// to the nearest free position. Without a free position, or with ignoreOtherBalls, it stays at (basex,
  /// basey).
  static void putBall(std::span<PoolBall> balls, int ind, float basex, float basey, bool ignoreOtherBalls);
  /// Puts a ball into play at (x, y), at rest.
  static void PlaceBall(PoolBall& ball, float x, float y);

  RuleListener* m_Listener = nullptr;

 private:
  PoolContext* context_;
  bool smallPockets_ = false;
};

}  // namespace pool
