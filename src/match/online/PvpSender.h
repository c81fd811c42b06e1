#pragma once
#include <array>

#include "match/MatchListener.h"

class Match;

/// Sends to the opponent's game what happens at this table. A movement is sent when it begins, then about
/// once a second, and once more when it ends. Everything else is sent at once.
class PvpSender : public MatchListener {
 public:
  explicit PvpSender(Match& match) : match(match) {}

  void Update(float dt);  ///< call in each step
  /// Call when the ball is struck or the turn is over. Ends all movements without sending their last state.
  void Stop();
  /// Sends the angle of the cue, or the 3D view. Call when a turn begins, so that both games start with the
  /// same aim.
  void SendFirstAim();
  /// Call when this player's turn begins again after the connection was lost. The opponent's game may still
  /// show controls that were held before: releases them.
  void ReleaseControls();
  /// Returns whether the player has touched the cue or the ball since the turn began.
  bool WasTouched() const { return wasTouched; }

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
  enum Movement { Aim, FineAim, View, FineView, Spin, Power, Ball, kMovements };
  struct Stream {
    bool isRunning = false;
    float timeToNext = 0;  // s until the movement is sent again
  };

  void Start(Movement movement);
  void End(Movement movement);
  void Send(Movement movement) const;
  void SendAim(int type, float strength) const;
  void SendEvent(int type) const;
  void SendEvent(int type, int value) const;

  Match& match;
  std::array<Stream, kMovements> streams;
  bool wasTouched = false;
  Vec2 spinPoint{0};
  float pullForce = 0;  // fraction of full power
};
