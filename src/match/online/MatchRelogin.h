#pragma once
#include <string>

#include "engine/base/Ref.h"

class Match;
class OnlineMatch;
struct PlayGameStateData;

/// The way back into a match whose line was lost, or that was in the background: the table stands still, the
/// player logs in again, and the answer says how the match goes on.
class MatchRelogin : public Alive {
 public:
  MatchRelogin(Match& match, OnlineMatch& online);

  void Begin();  ///< a new match
  void Start();
  void Stop();  ///< the match is left

 private:
  void OnReloginSuccess();
  void OnFailed();
  void OnCancle();
  void LeaveGivenUp();
  void ToNextRound(const PlayGameStateData& last);
  void GameOver(const PlayGameStateData& last);

  Match& match;
  OnlineMatch& online;
  std::string left;  // id of the opponent whose match was given up, until the server has surely heard it
};
