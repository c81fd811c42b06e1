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
/// The object exists as long as the table. It works between Begin and Stop.
class OnlineMatch : public Alive {
 public:
  explicit OnlineMatch(Match& match);

  void Begin();  ///< call when the balls are racked
  void Stop();   ///< call when the player leaves the table: ends everything that still runs
  /// Continues the match from the server's record, NetData::resume_SyncData, and from the messages that have
  /// arrived since then.
  void ContinueFromRecord();
  /// Ends a match that was decided while the player was away. `isWin` counts only if the server's result
  /// hasn't arrived.
  void EndMissedMatch(bool isWin);

  // ---- the states
  void EnterPrepare();
  void StepPrepare(float dt);
  void EnterAim();
  /// Returns false if the player in turn can't aim any more: the match was interrupted, or the opponent has
  /// shot.
  bool StepAim(float dt);
  void EnterWait();  ///< sends this game's result of the shot; the server compares it with the opponent's
  void StepWait();
  void EnterGameEnd();
  void StepGameEnd();
  /// Call when the turn is over: a shot was judged, the time is up, or the turn was given up.
  void RoundOver();

  /// Returns how many seconds a turn may exceed its time in this game. The opponent's game counts the time
  /// too, and a shot from the last moment may still be on its way.
  float OppoGraceTime() const;
  /// Returns the result of the last shot that this game has sent to the server. For tests.
  const std::shared_ptr<const CCRoundResultStatus>& ReportedResult() const { return reportedResult; }

  PvpSender sender;
  OpponentMirror mirror;
  MatchRelogin relogin;

 private:
  template <class M>
  void AddMessageHandler(void (OnlineMatch::*handler)(const M&));
  /// Runs the handler of a message about the match. If the player is still on the way to the table, or back
  /// to it, keeps the handler until the player is there.
  void Receive(std::function<void()> handler);
  void ReceiveKeptMessages();
  void NewShootResponse(const CCNewShootResponse& answer);
  void PvpNewShootResponse(const CCPvpNewShootResponse& push);
  void RoundPrepareResponse(const CCRoundPrepareResponse& answer);
  void RoundResultResponse(const CCRoundResultResponse& answer);
  void FreeBallMoveResponse(const CCFreeballMoveResponse& answer);
  void WaitOppoResponse(const CCWaitOppoResponse& push);
  void ForceGameOver(const CCEnforceGameOverResponse& push);
  void PvpResponse(const CCPVPResponse& movement) { mirror.Receive(movement); }

  bool HandleInterruption();
  void RestartServerTimeout();
  void EnterRecordedState();
  void ApplyAgreedTable(const CCSyncData& sync);
  void UpdateRoomStatus();
  void SetPoolBalls(std::span<const pool::BallPlace> balls);
  void PlayShot(const ShootData& shot);
  void ReportResult();

  // ---- the end
  bool HandleNetResponse_Win();
  void EndWithoutServerResult(bool isWin);
  void OnNetResponse_Win(bool isWin, bool isChampion, int gameOverReason);

  // ---- the opponent's connection
  void ShowOppoOffline();  ///< shows that the game waits for the opponent, if they are away
  void HideOppoOffline();
  /// `remainingWait`: how many seconds the match still waits for the opponent; 0 or less: they are connected.
  void ShowOppoConnection(float remainingWait);

  Match& match;
  // The server's result of a shot that still rolls at this table. It is applied when the balls are at rest.
  std::shared_ptr<const CCSyncData> pendingRoundResult;
  std::shared_ptr<const CCRoundResultStatus> reportedResult;  // see ReportedResult
  // The result that was reported before the connection was lost. It must be sent again without a change.
  std::shared_ptr<const CCRoundResultStatus> resultToResend;
  std::vector<std::function<void()>> keptMessages;  // handlers that run when the player reaches the table
  bool isResultShown = false;                       // the texts about the end of the match have appeared
  bool isWaitingShown = false;                      // the HUD shows that the game waits for the opponent
  bool isReconnectingShown = false;                 // the HUD shows that the opponent reconnects
  Tween reconnectingTimer, endTimer, serverTimeout;
};
