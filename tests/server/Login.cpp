/*
 * Registers the answers to login and heartbeat. A login finds or creates the Account in the shared
 * map and, when the token fits, ties connection and account to each other, which the match
 * handlers rely on.
 */
#include <random>

#include "core/values/Var.h"
#include "net/ApiCode.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

namespace {

std::string NewToken() {
  std::random_device chance;
  return std::to_string(chance()) + std::to_string(chance());
}

}  // namespace

void AnswerLogin(GameServer& server, Accounts& accounts) {
  // Shared, because the handler outlives this call and its captured copies are const; ids run
  // 10001, 10002 and so on.
  const auto nextId = std::make_shared<int>(10001);
  server.On<CCLoginRequest>(
      ApiCode::API_LOGIN_REQUEST, [=, &accounts](auto& client, const CCLoginRequest& request) {
        const bool isNew = request.type() == 1;
        const std::string id = isNew ? std::to_string((*nextId)++) : request.user_id();
        // A reference into the map: an unknown id gets an empty slot, filled below. A returning
        // player unknown here brings the token along, so the check below passes.
        auto& account = accounts[id];
        if (!account) {
          account = std::make_shared<Account>(Account::Fresh(id, isNew ? NewToken() : request.token()));
          MeetTheHouse(*account, accounts);
        }

        CCLoginResponse answer;
        answer.mutable_status()->set_status(Var::STATUS_OK);
        answer.set_old_user(!isNew);
        answer.set_curr_timestamp(ServerTime());
        answer.set_version_state(Var::VERSION_STATE_VALID);
        answer.set_server_version("2.2.5");
        answer.mutable_other()->set_check_file_result(0);
        *answer.mutable_other()->mutable_cur_play_game_state() = account->match;
        if (account->token != request.token() && !isNew) {
          answer.set_token_state(Var::TOKEN_STATE_INVALID);
        } else {
          client.account = account;
          // Weak, so the account does not keep a dead connection alive; a later login simply takes
          // its place.
          account->client = client.weak_from_this();
          TellOffline(*account, -1);
          *answer.mutable_player() = account->player;
          answer.set_token_state(isNew ? Var::TOKEN_STATE_NEW_CHECK : Var::TOKEN_STATE_VALID);
          answer.set_token(account->token);
        }
        client.Send(ApiCode::API_LOGIN_RESPONSE, answer);
      });

  server.On<CCHeartbeatRequest>(ApiCode::API_HEART_BEAT_REQUEST, [](auto& client, auto& request) {
    CCHeartbeatResponse answer;
    answer.set_request_time(request.request_time());
    client.Send(ApiCode::API_HEART_BEAT_RESPONSE, answer);
  });
}
