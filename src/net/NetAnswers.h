#pragma once
#include <memory>
#include <string_view>

#include "engine/base/Ref.h"
#include "proto/match.fwd.h"
#include "proto/matching.fwd.h"
#include "proto/player.fwd.h"

class NetMessage;
class NetMgr;

/// Stores the server's messages in the game's data: most of them in every scene, a few only in the menu or in
/// a match. These handlers run before those of the screens, so a screen finds the data up to date.
class NetAnswers : public Alive {
 public:
  explicit NetAnswers(NetMgr& netMgr);
  /// Stores a match that the server has found or resumed, and notifies the menu.
  void StoreMatch(const CCNewMatchResponse& answer);

 private:
  void HandleConnection();
  void HandleMatches();
  void HandlePlayers();
  void HandlePossessions();
  void HandleModules();
  void HandleAccount();

  void HandleNewMatchResponse(const CCNewMatchResponse& answer);
  void HandleWin(const std::shared_ptr<const CCWinResponse>& answer);
  void HandleGetPlayerData(const NetMessage& message);
  /// `notice`: tells the player that the account is frozen; empty: it isn't.
  void HandleCheckFreeze(std::string_view notice);

  NetMgr& net_;
};
