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
void AnswerSocial(GameServer& server, Accounts& accounts);

int64_t ServerTime();  ///< Unix ms

/// A new player finds mails and a friend.
void MeetTheHouse(Account& account, Accounts& accounts);

// ---- matches, for each other
/// Puts the player at a table. Without another player's account the opponent is a computer, whose shots the
/// game plays.
void StartMatch(Account& account, int mode, const com::halvorine::proto::CCPlayer& opponent, bool breaks,
                const std::shared_ptr<Account>& human = nullptr);
void MeetEachOther(const std::shared_ptr<Account>& one, const std::shared_ptr<Account>& other, int mode);
com::halvorine::proto::CCPlayer Computer(const Account& likeWhom);
void EnterTournament(GameServer& server, const std::shared_ptr<Account>& account, int mode);
bool IsChampion(const Account& account);  ///< the match that is being won is the final
void GoOnInTournament(GameServer& server, const std::shared_ptr<Account>& account);
/// Tells the opponent that the player's line is cut and until when it waits; -1: the player is back.
void TellOffline(const Account& account, int64_t until);

/// Calls `answer` only for clients that have logged in.
template <class M, class F>
void OnPlayer(GameServer& server, int code, F answer) {
  server.On<M>(code, [answer](GameServer::Client& client, const M& request) {
    if (client.account) answer(client, *client.account, request);
  });
}
