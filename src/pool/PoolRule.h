#pragma once

#include <span>

#include "pool/PoolBall.h"
#include "pool/PoolBlocker.h"
#include "pool/PoolContext.h"
#include "pool/PoolHole.h"
#include "pool/RoundState.h"
#include "pool/RuleListener.h"

namespace pool {

/// Everything about a match that is not physics: the balls and where they stand, which of them may be struck,
/// where the cue ball may be placed, and what each contact, pot and rest means. The table calls it; it
/// reports its decisions to a RuleListener and asks the match through a PoolContext. This base is a table
/// without balls.
class PoolRule {
 public:
  // The table, mm.
  static constexpr float REAL_SIMULATOR_SCALE = 0.1f;  // scene units per mm
  static constexpr float BALL_S = 1;                   // size factor of the drawn balls
  static constexpr float TABLE_WIDTH = 2810;
  static constexpr float TABLE_HEIGHT = 1530;
  static constexpr float BALL_RADIUS = 28.575f;
  static constexpr float INNER_TABLE_WIDTH = 1981.2f;  // between the cushion noses
  static constexpr float INNER_TABLE_HEIGHT = 990.6f;

  // Friction.
  static constexpr float SLIDING_FORCE = 1000;  // mm/s^2
  static constexpr float ROLLING_FORCE = 70;    // mm/s^2
  static constexpr float SPIN_DECE_RATE = 10;   // rad/s^2
  static constexpr float HOLE_GRAVITY = 3600;   // mm/s^2, the pull of a pocket on its ball
  static constexpr float V2W = 2.0051017f;      // degrees that a ball turns for each mm it rolls
  static constexpr float MAX_STRENGTH = 12000;  // the hardest stroke that a player has, mm/s

  /// An upright rectangle, mm.
  struct Corners {
    float left, right, top, bottom;
  };
  /// From cushion nose to cushion nose.
  static constexpr Corners insideTableCorners = {-990.6f, 990.6f, 495.3f, -495.3f};
  /// Behind the head string: where the cue ball is placed for the break.
  static constexpr Corners freeAreaCorners = {-990.6f, -495.3f, 495.3f, -495.3f};

  enum { STATE_WAITING = 1, STATE_RUNNING = 2, STATE_FREEBALL = 3, STATE_END = 4 };
  /// Who plays what. SOLIDE and STRIP say what player 0 has.
  enum { CAMP_STATE_BREAKOFF, CAMP_STATE_OPEN, CAMP_STATE_SOLIDE_COLOR, CAMP_STATE_STRIP_COLOR };
  /// 9-ball after the break: START may push out, RUNNING does, GIVEUP may hand the turn back.
  enum { PUSH_OUT_NONE, PUSH_OUT_START, PUSH_OUT_RUNNING, PUSH_OUT_GIVEUP, PUSH_OUT_END };
  /// A mode's flags. NOGUIDELINE says, against its name, that there are guide lines.
  enum { STANDARD = 0, POCKET8BALL = 1, ONLY_IN_3D = 2, NOGUIDELINE = 4 };

  PoolRule();
  virtual ~PoolRule() = default;
  PoolRule(const PoolRule&) = delete;
  PoolRule& operator=(const PoolRule&) = delete;

  /// Neither is owned; without one, reports go nowhere and the match counts as offline and silent.
  void SetListener(RuleListener* listener) { m_Listener = listener; }
  void SetContext(PoolContext* context);
  PoolContext& Context() const { return *context_; }

  // --- Setting up a table --------------------------------------------------------------------------------

  /// The tutorial has small pockets, all else (and each new rule) the big ones. Counts from the table's next
  /// reset.
  void SetBlockerAndHolePosition(bool useSmall) { smallPockets_ = useSmall; }

  int getBlockerCount() const { return 22; }
  int getHoleCount() const { return 6; }
  virtual int getBallCount() const { return 0; }
  void resetBlockers(std::span<PoolBlocker> blockers) const;
  void resetHoles(std::span<PoolHole> holes) const;
  /// Racks the balls.
  virtual void resetBalls(std::span<PoolBall> balls) {}
  /// A fresh match: player 0 is to break.
  virtual void resetRoundState(RoundState& state) {}

  /// A pocket's centre and, as z, its radius. All 0 for an id that the table doesn't have.
  Vec3 getHolePos(int id) const;

  // --- Before a shot -------------------------------------------------------------------------------------

  /// The ball that the cue strikes.
  virtual int getClickTarget(const RoundState& state) const { return 0; }
  /// Whether ball `id` may be struck first now.
  virtual bool isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const {
    return id != 0;
  }
  /// Whether ball `ind` fits at (x, y): inside the cushions, clear of the other balls and of the pockets.
  bool canPut(std::span<const PoolBall> balls, int ind, float x, float y) const;
  /// Whether the cue ball lies wholly in the area where it may be placed now; a rule may pull it back into
  /// it. Says nothing about other balls.
  virtual bool checkFreeballArea(const RoundState& state, PoolBall& cueBall) const { return false; }

  // --- During a shot, called by the table ----------------------------------------------------------------

  virtual void onClick(RoundState& state, std::span<PoolBall> balls) {}
  /// ballid1 is always the higher number, so that a contact of the cue ball has ballid2 0.
  virtual void onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) {}
  virtual void onHitBlocker(RoundState& state, int ballid, int blockerid) {}
  /// The ball has finished its fall. Answers whether it was a legal target.
  virtual bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) {
    return false;
  }
  /// May push a ball back that has got into a rail. Only asked for balls within 2 mm of one or beyond.
  virtual void checkBallPosition(PoolBall& ball) const {}
  /// All balls rest: judges the shot.
  virtual void onRoundOver(RoundState& state, std::span<PoolBall> balls) {}

  // --- Called by the match -------------------------------------------------------------------------------

  /// The shot clock ran out.
  virtual void onTimeOver(RoundState& state, std::span<PoolBall> balls) {}
  virtual void newMatch(RoundState& state) {}
  /// The player to shoot wins or loses the match.
  virtual void setWin(RoundState& state) {}
  virtual void setLose(RoundState& state) {}

 protected:
  /// Puts ball `ind` back into play at (basex, basey) or, unless other balls are ignored, at the free spot
  /// nearest to it on the line along the table. Without a free spot it lands there all the same.
  static void putBall(std::span<PoolBall> balls, int ind, float basex, float basey, bool ignoreOtherBalls);
  /// Puts ball `ind` at rest at (x, y), as in a rack.
  static void PlaceBall(PoolBall& ball, float x, float y);

  RuleListener* m_Listener = nullptr;

 private:
  PoolContext* context_;
  bool smallPockets_ = false;
};

}  // namespace pool
