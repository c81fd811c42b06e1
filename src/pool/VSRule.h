#pragma once

#include <array>
#include <vector>

#include "pool/PoolRule.h"

namespace pool {

/// A match of two players: what 8-ball and 9-ball share, with the turns, fouls and groups of 8-ball.
class VSRule : public PoolRule {
 public:
  using GameRoundState = RoundState;

  /// What a tip tells the player; the match has the words.
  enum {
    TIP_FREEBALL = 0,
    TIP_BREAKING = 1,
    TIP_BREAKING_ILLEGEN = 2,
    TIP_BREAKING_RESTART = 3,
    TIP_FOUL_BADHIT_STRIP = 4,
    TIP_FOUL_BADHIT_SLOID = 5,
    TIP_FOUL_CUE_POT = 6,
    TIP_FOUL_CUE_NOHIT = 7,
    TIP_FOUL_BADSTROCKE = 8,
    TIP_FOUL_TIMEOVER = 9,
    TIP_TURN = 100,
    TIP_GIVEUP_STRICK = 101,
    TIP_PUSHOUT = 102,
  };
  /// Passes a tip to the listener. A negative id is no tip.
  void OnTip(int tipId, int playId) const;

  /// Place the balls from the server's list in place of a rack of our own.
  bool isBallPosFromNet = false;
  /// The server's list, for this and all later racks. Balls that it doesn't name, or names with a position
  /// that is no number, stay off the table.
  void SetCCBalls(std::span<const BallPlace> places);

  // --- The mode's flags ----------------------------------------------------------------------------------

  static bool IsCallPocketBall(int rule) { return rule & POCKET8BALL; }
  static bool IsOnlyIn3dView(int rule) { return rule & ONLY_IN_3D; }
  static bool IsHasGuidLine(int rule) { return rule & NOGUIDELINE; }
  static bool IsCallPocketBall(const RoundState& state) { return IsCallPocketBall(state.rule); }
  static bool IsOnlyIn3dView(const RoundState& state) { return IsOnlyIn3dView(state.rule); }
  static bool IsHasGuidLine(const RoundState& state) { return IsHasGuidLine(state.rule); }

  // --- Called by the match -------------------------------------------------------------------------------

  /// Forgets the last shot's facts. In a networked match the match does this before the next shot.
  void SetStateToNextRound(RoundState& state) const { state.ResetShot(); }
  /// The player to shoot declares a push-out.
  void onPushOut(RoundState& state);
  /// The player to shoot hands the turn back after the other's push-out.
  virtual void giveUpStrick(RoundState& state, std::span<PoolBall> balls);
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;
  void newMatch(RoundState& state) override { state.Reset(); }
  void setWin(RoundState& state) override;
  void setLose(RoundState& state) override;

  /// Ball in hand is limited to the area behind the head string.
  bool isUnderlineFreeball(const RoundState& state) const { return state.campstate == CAMP_STATE_BREAKOFF; }
  /// The groups are decided.
  bool showTargetSign(const RoundState& state) const { return state.campstate >= CAMP_STATE_SOLIDE_COLOR; }

  // --- PoolRule ------------------------------------------------------------------------------------------

  int getBallCount() const override { return 16; }
  void resetRoundState(RoundState& state) override;
  bool isAvailableTarget(const RoundState& state, std::span<const PoolBall> balls, int id) const override;
  bool checkFreeballArea(const RoundState& state, PoolBall& cueBall) const override;
  void onClick(RoundState& state, std::span<PoolBall> balls) override;
  void onHitBall(RoundState& state, int ballid1, int ballid2, std::span<PoolBall> balls) override;
  void onHitBlocker(RoundState& state, int ballid, int blockerid) override;
  bool onPotBall(RoundState& state, int ballid, std::span<PoolBall> balls, const PoolHole& hole) override;
  void checkBallPosition(PoolBall& ball) const override;
  void onRoundOver(RoundState& state, std::span<PoolBall> balls) override;

  /// Puts the cue ball on the head spot or, when a ball lies there, beside it.
  void PutOnHeadSpot(std::span<PoolBall> balls) const;

 protected:
  static constexpr float kHeadSpotX = -705;  // where the cue ball stands for the break

  struct Spot {
    float x, y;
  };
  /// A place in the rack: columns 0 to 4 from the apex, and in each the rows 0 to column.
  static Spot RackSpot(int column, int row);
  /// The rack that the server has sent.
  void PlaceFromNet(std::span<PoolBall> balls) const;
  /// Notes a ball that the cue ball touches. True for the first one of the shot.
  static bool IsFirstHit(RoundState& state, int ballid1, int ballid2);
  /// Books a fallen ball. `valid`: it counts as a pot of the player to shoot.
  void RecordPot(RoundState& state, int ballid, std::span<PoolBall> balls, bool valid);
  void Foul(RoundState& state, int tipId);

  /// An illegal break: the cue ball goes back to the head spot.
  void IllegalBreak(RoundState& state, std::span<PoolBall> balls);
  /// Brings the cue ball back to the table's middle when it fell or when a foul left it where it may not be
  /// placed.
  void RespotCueBall(RoundState& state, std::span<PoolBall> balls);
  /// Tells the players about the shot's foul and gives the ball in hand.
  void AnnounceFoul(RoundState& state);
  /// The last words about a round that didn't decide the match.
  void EndRound(RoundState& state, bool passTurn);

 private:
  void JudgeBreak(RoundState& state, std::span<PoolBall> balls);
  void Restart(RoundState& state, std::span<PoolBall> balls);
  bool CheckOver(RoundState& state, std::span<const PoolBall> balls);
  void CheckFoul(RoundState& state, std::span<PoolBall> balls);
  void CheckCamp(RoundState& state);
  void switchPlayer(RoundState& state);
  void EndMatch(RoundState& state, int winner);

  std::vector<BallPlace> ccballs;
  int foulTipId = -1;  // the foul found so far in this shot
};

}  // namespace pool
