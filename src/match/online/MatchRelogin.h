#pragma once
#include <string>

#include "engine/base/Ref.h"

class Match;
class OnlineMatch;
struct PlayGameStateData;

/// Brings the player back into an online match after the connection was lost, or after the game was in the
/// background. The match is paused while the game logs in again. The login's answer says how the match
/// continues.
class MatchRelogin : public Alive {
 public:
  MatchRelogin(Match& match, OnlineMatch& online);

  void Begin();  ///< call when a match begins
  /// Pauses the match and logs in again. Does nothing if the match is over, if it is already paused, or while
  /// the player is asked whether to try again.
  void Start();
  void Stop();  ///< call when the player leaves the match

 private:
  void OnReloginSuccess();
  void OnFailed();
  void OnCancle();
  void LeaveAbandonedMatch();
  // `offered`: the match that the login's answer offers. It may be another match, or none.
  void EnterNextRound(const PlayGameStateData& offered);
  void EndMatch(const PlayGameStateData& offered);

  Match& match;
  OnlineMatch& online;
  // Id of the opponent in the match that the player has left. Empty when the server knows that the player has
  // left.
  std::string abandonedOppoId;
};
