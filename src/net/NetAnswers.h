#pragma once
#include <memory>
#include <string_view>

#include "engine/base/Ref.h"
#include "proto/match.fwd.h"
#include "proto/matching.fwd.h"
#include "proto/player.fwd.h"

class NetMessage;
class NetMgr;

/// What the server's messages change in the game's data, whichever screen shows them: these handlers come
/// first. Screens register their own for the same codes and find the records up to date.
class NetAnswers : public Alive {
 public:
  explicit NetAnswers(NetMgr& netMgr);
  void TakeMatch(const CCNewMatchResponse& answer);

 private:
  void Connection();
  void Matches();
  void Players();
  void Possessions();
  void Modules();
  void Account();

  void HandleNewMatchResponse(const CCNewMatchResponse& answer);
  void HandleWin(const std::shared_ptr<const CCWinResponse>& answer);
  void HandleGetPlayerData(const NetMessage& message);
  void HandleCheckFreeze(std::string_view notice);

  NetMgr& net_;
};
