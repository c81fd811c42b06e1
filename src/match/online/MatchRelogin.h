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
  void Start();  ///< pauses the match and logs in again, unless the match is over or a login runs already
  void Stop();   ///< call when the player leaves the match

 private:
  void OnReloginSuccess();
  void OnFailed();
  void OnCancle();
  void LeaveAbandonedMatch();
  void EnterNextRound(const PlayGameStateData& offered);
  void EndMatch(const PlayGameStateData& offered);

  Match& match;
  OnlineMatch& online;
  std::string abandonedOppoId;  // the opponent of a match that the player has left, until the server knows it
};
