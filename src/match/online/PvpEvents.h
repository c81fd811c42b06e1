#pragma once
#include <array>

#include "match/MatchPeer.h"

class Match;

/// Shows the other side what is done at this table. A movement goes out when it begins, then about once a
/// second, and once more when it ends; everything else at once.
class PvpEvents : public MatchPeer {
 public:
  explicit PvpEvents(Match& match) : match(match) {}

  void Update(float dt);  ///< each step
  /// The ball is struck, or the turn is over: movements end without a last word.
  void Stop();
  /// The turn begins: both sides start with the same aim.
  void ShowAim();
  /// The own turn begins anew, after a lost line: the other side may still see what was held before.
  void LetGo();
  /// Cue or ball have been touched since `Stop`.
  bool Touched() const { return touched; }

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
    bool running = false;
    float next = 0;  // s
  };

  void Start(Movement movement);
  void End(Movement movement);
  void Send(Movement movement) const;
  void SendAim(int type, float strength) const;
  void Tell(int type) const;
  void Tell(int type, int value) const;

  Match& match;
  std::array<Stream, kMovements> streams;
  bool touched = false;
  Vec2 spin{0};
  float force = 0;
};
