#pragma once
#include <map>
#include <memory>
#include <string>

#include "server/Account.h"
#include "server/GameServer.h"

/// All players by their ids. They are forgotten when the server ends; a game that comes back with an account
/// from an earlier run gets a new record under its old id.
using Accounts = std::map<std::string, std::shared_ptr<Account>>;

void AnswerAll(GameServer& server, Accounts& accounts);

// What the server says to what. One file for each kind of request; a new feature adds its answers there.
void AnswerLogin(GameServer& server, Accounts& accounts);
void AnswerMatches(GameServer& server);
void AnswerShop(GameServer& server);
void AnswerRewards(GameServer& server);
void AnswerPlayers(GameServer& server, Accounts& accounts);

int64_t ServerTime();  ///< Unix ms

/// Calls `answer` only for clients that have logged in.
template <class M, class F>
void OnPlayer(GameServer& server, int code, F answer) {
  server.On<M>(code, [answer](GameServer::Client& client, const M& request) {
    if (client.account) answer(client, *client.account, request);
  });
}
