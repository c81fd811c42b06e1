#pragma once

#include <array>
#include <vector>

#include "pool/PoolRule.h"

namespace pool {

/// The base class of 8-ball and 9-ball, for matches of two players. Contains what they share, and the turns,
/// fouls and groups of 8-ball.
class VSRule : public PoolRule {
 public:
  using GameRoundState = RoundState;

  /// The messages for the players. The match has their texts.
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
  /// Passes a tip to the listener. Ignores negative ids.
  void OnTip(int tipId, int playId) const;

  /// true: resetBalls places the balls as in the server's list, instead of racking them.
  bool isBallPosFromNet = false;
  /// Sets the server's list, for this and all later racks. Balls that are not in the list, or whose position
  /// is not finite, stay off the table.
  void SetCCBalls(std::span<const BallPlace> places);

  // --- The mode's flags ----------------------------------------------------------------------------------

  static bool IsCallPocketBall(int rule) { return rule & POCKET8BALL; }
  static bool IsOnlyIn3dView(int rule) { return rule & ONLY_IN_3D; }
  /// Returns whether the mode has guide lines. `NOGUIDELINE` means the opposite of its name.
  static bool IsHasGuidLine(int rule) { return rule & NOGUIDELINE; }
  static bool IsCallPocketBall(const RoundState& state) { return IsCallPocketBall(state.rule); }
  static bool IsOnlyIn3dView(const RoundState& state) { return IsOnlyIn3dView(state.rule); }
  static bool IsHasGuidLine(const RoundState& state) { return IsHasGuidLine(state.rule); }

  // --- Called by the match, or by the rule itself --------------------------------------------------------

  /// Clears the facts of the last shot. In an online match, the match calls this before the next shot.
  void SetStateToNextRound(RoundState& state) const { state.ResetShot(); }
  /// Call when the player to shoot declares a push-out.
  void onPushOut(RoundState& state);
  /// Call when the player to shoot hands the turn back after the opponent's push-out.
  virtual void giveUpStrick(RoundState& state, std::span<PoolBall> balls);
  void onTimeOver(RoundState& state, std::span<PoolBall> balls) override;
  void newMatch(RoundState& state) override { state.Reset(); }
  void setWin(RoundState& state) override;
  void setLose(RoundState& state) override;

  /// Returns whether ball in hand is limited to the area behind the head string.
  bool isUnderlineFreeball(const RoundState& state) const { return state.campstate == CAMP_STATE_BREAKOFF; }
  /// Returns whether the groups are decided.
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

  /// Puts the cue ball on the head spot, or beside it if another ball is there.
  void PutOnHeadSpot(std::span<PoolBall> balls) const;

 protected:
  struct Spot {
    float x, y;
  };
  /// Returns a position in the rack. Columns 0 to 4 count from the apex; column n has the rows 0 to n.
  static Spot RackSpot(int column, int row);
  /// Places the balls as in the server's list.
  void PlaceFromNet(std::span<PoolBall> balls) const;
  /// Records that the cue ball has touched a ball. Returns whether this is the first contact of the shot.
  static bool RecordCueBallHit(RoundState& state, int ballid1, int ballid2);
  /// Records a potted ball and notifies the listener. `valid`: the pot counts for the player to shoot.
  void RecordPot(RoundState& state, int ballid, std::span<PoolBall> balls, bool valid);
  void Foul(RoundState& state, int tipId);

  /// Marks an illegal break as a foul, and puts the cue ball back on the head spot.
  void HandleIllegalBreak(RoundState& state, std::span<PoolBall> balls);
  /// Puts the cue ball in the table's middle if it was potted, or if it is outside the allowed area after a
  /// foul.
  void RespotCueBall(RoundState& state, std::span<PoolBall> balls);
  /// After a foul: shows the tips for it, and gives the next player the ball in hand. A push-out has no such
  /// penalty.
  void AnnounceFoul(RoundState& state);
  /// Ends a shot that hasn't decided the match: passes the turn, or lets the same player continue.
  void EndRound(RoundState& state, bool passTurn);

 private:
  void JudgeBreak(RoundState& state, std::span<PoolBall> balls);
  /// Racks the balls again, because the break has potted the 8. The opponent breaks next.
  void Restart(RoundState& state, std::span<PoolBall> balls);
  bool CheckOver(RoundState& state, std::span<const PoolBall> balls);
  void CheckFoul(RoundState& state, std::span<PoolBall> balls);
  /// Decides who plays solids and who plays stripes, if the shot has potted a ball without a foul.
  void CheckCamp(RoundState& state);
  void switchPlayer(RoundState& state);
  void EndMatch(RoundState& state, int winner);

  std::vector<BallPlace> ccballs;
  int foulTipId = -1;  // the tip for the last foul of this shot; -1: none
};

}  // namespace pool
