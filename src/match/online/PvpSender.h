#pragma once
#include <array>

#include "match/MatchListener.h"

class Match;

/// Sends to the opponent's game what happens at this table. A movement is sent when it begins, then once or
/// twice a second, and once more when it ends. Everything else is sent at once.
class PvpSender : public MatchListener {
 public:
  explicit PvpSender(Match& match) : match(match) {}

  void Update(float dt);  ///< call in each step
  /// Ends all movements without sending their last state. Call when a turn begins or ends.
  void Stop();
  /// Sends the aim: the angle of the cue or, if this player uses the 3D view, the direction of the view. Call
  /// when a turn begins, so that both games start with the same aim.
  void SendFirstAim();
  /// Releases all controls in the opponent's game, which may still show them as the player held them before
  /// the connection was lost. Call when this player's turn begins again after that.
  void ReleaseControls();
  /// Returns whether the player has aimed, set the spin, pulled the cue or moved the ball in this turn.
  bool HasPlayerActed() const { return hasPlayerActed; }

  void AimTurned(bool fine) override;
  void AimSet() override;
  void TableReleased() override;
  void WheelReleased() override;
  void ViewSwitched() override;
  void SpinOpened() override;
  void SpinSet(Vec2 point) override;
  void SpinClosed(Vec2 point) override;
  void Pulled(float force) override;
  void PullReleased() override;
  void Struck(const CueAim::Shot& shot) override;
  void BallTaken() override;
  void BallMoved() override;
  void BallDropped() override;
  void BreakAreaShown() override;
  void PocketCalled(int pocket) override;
  void PushedOut() override;
  void GaveUp() override;
  void GroupsDecided(int camp) override;

 private:
  /// In the 3D view, the player aims with the view. "Fine": with the fine-aim wheel.
  enum Movement { Aim, FineAim, View, FineView, Spin, Power, Ball, kMovements };
  /// Whether a movement is going on, and when it is sent next.
  struct Stream {
    bool isRunning = false;
    float timeToNext = 0;  // s until the movement is sent again
  };

  void Start(Movement movement);
  void End(Movement movement);
  void Send(Movement movement) const;
  /// The opponent's game uses `strength` only for TYPE_ADJUST_STRENGTH.
  void SendAim(int type, float strength) const;
  void SendEvent(int type) const;
  void SendCall(int type, int pocket = -1) const;

  Match& match;
  std::array<Stream, kMovements> streams;
  bool hasPlayerActed = false;
  Vec2 spinPoint{0};
  float pullForce = 0;  // fraction of full power
};
