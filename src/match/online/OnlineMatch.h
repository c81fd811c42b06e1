#pragma once
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "data/match/ShootData.h"
#include "engine/tween/Tween.h"
#include "match/online/MatchRelogin.h"
#include "match/online/OpponentMirror.h"
#include "match/online/PvpEvents.h"
#include "pool/PoolBall.h"
#include "proto/match.fwd.h"
#include "proto/opponent.fwd.h"

class Match;

/// A match against somebody at another device. Each side plays every shot on its own table; the server says
/// who shoots, compares what came of it, and settles what holds:
///
///   prepare (ready for the round) -> aim -> running -> wait for the result -> prepare ... -> game end
///
/// It lives as long as the table and is at work between Begin and Stop.
class OnlineMatch : public Alive {
 public:
  explicit OnlineMatch(Match& match);

  void Begin();  ///< the balls are racked
  void Stop();   ///< the table is left: nothing of this match comes any more
  /// Goes on from the server's record of the match, NetData::resume_SyncData, and from what came after it.
  void GoOn();
  /// It has ended while its player was away. The server's own word counts, if it has come.
  void EndMeanwhile(bool isWin);

  // ---- the states
  void EnterPrepare();
  void StepPrepare(float dt);
  void EnterAim();
  /// False: something else has begun in place of this turn.
  bool StepAim(float dt);
  void EnterWait();
  void StepWait();
  void EnterGameEnd();
  void StepGameEnd();
  void RoundOver();  ///< the rule has decided

  /// Seconds that a turn may run over here: the other side counts the time too, and its last shot is still on
  /// the way when it ends.
  float PatienceWithOppo() const;
  /// The result as it was last reported, for tests.
  const std::shared_ptr<const CCRoundResultStatus>& Reported() const { return reported; }

  PvpEvents events;
  OpponentMirror mirror;
  MatchRelogin relogin;

 private:
  template <class M>
  void Take(void (OnlineMatch::*handler)(const M&));
  /// Handles a message at the table, and keeps it while the player is on the way there or back.
  void Hear(std::function<void()> message);
  void HearKept();
  void NewShootResponse(const CCNewShootResponse& answer);
  void PvpNewShootResponse(const CCPvpNewShootResponse& push);
  void RoundPrepareResponse(const CCRoundPrepareResponse& answer);
  void RoundResultResponse(const CCRoundResultResponse& answer);
  void FreeBallMoveResponse(const CCFreeballMoveResponse& answer);
  void WaitOppoResponse(const CCWaitOppoResponse& push);
  void ForceGameOver(const CCEnforceGameOverResponse& push);
  void PvpResponse(const CCPVPResponse& movement) { mirror.Hear(movement); }

  bool Interrupted();
  void Await();
  void Resume();
  void Settle(const CCSyncData& sync);
  void UpdateRoomStatus();
  void SetPoolBalls(std::span<const pool::BallPlace> balls);
  void Play(const ShootData& shot);
  void Report();

  // ---- the end
  bool HandleNetResponse_Win();
  void Decide(bool isWin);
  void OnNetResponse_Win(bool isWin, bool isChampion, int gameOverReason);

  // ---- the opponent's line
  void ShowOppoOffline();
  void HideOppoOffline();
  void ShowOppoLine(float awayTime);  ///< s; none when it is well

  Match& match;
  std::shared_ptr<const CCSyncData> settled;         // how the round went, while its balls still run here
  std::shared_ptr<const CCRoundResultStatus> again;  // to be reported once more, as it was
  std::shared_ptr<const CCRoundResultStatus> reported;
  std::vector<std::function<void()>> kept;  // for the table that the player isn't at yet
  bool isOver = false;                      // the result has been told
  bool isOppoOffline = false, isOfflineShown = false;
  Tween offlineTimer, endTimer, silence;
};
