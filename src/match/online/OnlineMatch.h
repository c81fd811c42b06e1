#pragma once
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "data/match/ShootData.h"
#include "engine/tween/Tween.h"
#include "match/online/MatchRelogin.h"
#include "match/online/OpponentMirror.h"
#include "match/online/PvpSender.h"
#include "pool/PoolBall.h"
#include "proto/match.fwd.h"
#include "proto/opponent.fwd.h"

class Match;

/// A match against a player at another device. Both games simulate every shot. The server says whose turn it
/// is, compares the two results, and decides what counts:
///
///   prepare (ready for the round) -> aim -> running -> wait for the result -> prepare ... -> game end
///
/// It exists as long as the table, and works between Begin and Stop.
class OnlineMatch : public Alive {
 public:
  explicit OnlineMatch(Match& match);

  void Begin();  ///< call when the balls are racked
  void Stop();   ///< call when the player leaves the table: ends everything that still runs
  /// Continues the match from the server's record, NetData::resume_SyncData, and from the messages that came
  /// after it.
  void GoOn();
  /// Ends a match that was decided while the player was away. `isWin` counts only if the server's result
  /// hasn't arrived.
  void EndMeanwhile(bool isWin);

  // ---- the states
  void EnterPrepare();
  void StepPrepare(float dt);
  void EnterAim();
  /// Returns false if the player in turn can't aim any more: the match was interrupted, or the opponent has
  /// shot.
  bool StepAim(float dt);
  void EnterWait();
  void StepWait();
  void EnterGameEnd();
  void StepGameEnd();
  void RoundOver();  ///< call when the rule has judged the shot

  /// Returns how many seconds a turn may exceed its time in this game. The opponent's game counts the time
  /// too, and a shot from its last moment is still on its way.
  float OppoGraceTime() const;
  /// Returns the result that was last reported, for tests.
  const std::shared_ptr<const CCRoundResultStatus>& Reported() const { return reported; }

  PvpSender events;
  OpponentMirror mirror;
  MatchRelogin relogin;

 private:
  template <class M>
  void Take(void (OnlineMatch::*handler)(const M&));
  /// Handles a message about the match. If the player is still on the way to the table, or back to it, keeps
  /// the message until then.
  void Receive(std::function<void()> message);
  void ReceiveKept();
  void NewShootResponse(const CCNewShootResponse& answer);
  void PvpNewShootResponse(const CCPvpNewShootResponse& push);
  void RoundPrepareResponse(const CCRoundPrepareResponse& answer);
  void RoundResultResponse(const CCRoundResultResponse& answer);
  void FreeBallMoveResponse(const CCFreeballMoveResponse& answer);
  void WaitOppoResponse(const CCWaitOppoResponse& push);
  void ForceGameOver(const CCEnforceGameOverResponse& push);
  void PvpResponse(const CCPVPResponse& movement) { mirror.Receive(movement); }

  bool Interrupted();
  void Await();
  void Resume();
  void ApplyAgreedTable(const CCSyncData& sync);
  void UpdateRoomStatus();
  void SetPoolBalls(std::span<const pool::BallPlace> balls);
  void Play(const ShootData& shot);
  void Report();

  // ---- the end
  bool HandleNetResponse_Win();
  void Decide(bool isWin);
  void OnNetResponse_Win(bool isWin, bool isChampion, int gameOverReason);

  // ---- the opponent's connection
  void ShowOppoOffline();
  void HideOppoOffline();
  void ShowOppoConnection(float awayTime);  ///< s; 0 if the opponent is connected

  Match& match;
  std::shared_ptr<const CCSyncData> settled;         // the round's result; its balls still roll here
  std::shared_ptr<const CCRoundResultStatus> again;  // a result to report again, unchanged
  std::shared_ptr<const CCRoundResultStatus> reported;
  std::vector<std::function<void()>> kept;  // messages for a table that the player hasn't reached yet
  bool isOver = false;                      // the result has been shown
  bool isOppoOffline = false, isOfflineShown = false;
  Tween offlineTimer, endTimer, silence;
};
