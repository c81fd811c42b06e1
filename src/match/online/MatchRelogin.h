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
  void Start();
  void Stop();  ///< call when the player leaves the match

 private:
  void OnReloginSuccess();
  void OnFailed();
  void OnCancle();
  void LeaveGivenUp();
  void ToNextRound(const PlayGameStateData& last);
  void GameOver(const PlayGameStateData& last);

  Match& match;
  OnlineMatch& online;
  std::string left;  // id of the opponent whose match was given up, until the server knows it
};
