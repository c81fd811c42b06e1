#pragma once
#include <functional>
#include <string>
#include <vector>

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

  /// On the way to a match that was found, and while the player finds back to one, by way of the menu or
  /// without: the server has said how it stands, and what comes after that counts once the player is there.
  void Keep(std::function<void()> message);
  void HearKept();

 private:
  void OnReloginSuccess();
  void OnFailed();
  void OnCancle();
  void LeaveGivenUp();
  void ToNextRound(const PlayGameStateData& last);
  void GameOver(const PlayGameStateData& last);

  Match& match;
  OnlineMatch& online;
  std::vector<std::function<void()>> kept;
  std::string left;  // the opponent whose table was left, as long as the server may not know it
};
