/*
 * Gives the server all its groups of answers in one call, and reads the system clock as Unix time.
 */
#include "server/Answers.h"

#include <chrono>

int64_t ServerTime() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void AnswerAll(GameServer& server, Accounts& accounts) {
  AnswerLogin(server, accounts);
  AnswerMatches(server);
  AnswerShop(server);
  AnswerRewards(server);
  AnswerPlayers(server, accounts);
  AnswerSocial(server, accounts);
}
