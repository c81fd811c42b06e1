/*
 * Swaps the login answer of a running GameServer for a faulty one, or schedules an outage on its
 * timer. A login fault replaces the handler that AnswerLogin registers, so it has to be set
 * afterwards.
 */
#include "server/Faults.h"

#include <cstdlib>

#include "net/ApiCode.h"
#include "proto/poolproto.pb.h"

using namespace com::halvorine::proto;

bool Misbehave(GameServer& server, const std::vector<std::string>& words) {
  if (words.empty()) return true;
  const std::string& fault = words[0];
  const auto login = [&](std::function<void(GameServer::Client&)> answer) {
    server.On<CCLoginRequest>(
        ApiCode::API_LOGIN_REQUEST,
        [answer](GameServer::Client& client, const CCLoginRequest&) { answer(client); });
  };
  if (fault == "silent") return server.Off(ApiCode::API_LOGIN_REQUEST), true;
  if (fault == "close") return login([](auto& client) { client.Close(); }), true;
  if (fault == "rubbish") return login([](auto& client) { client.SendBytes(std::string(64, '\xA5')); }), true;
  // The explicit length 8 keeps the zero bytes, at which a plain C string would end.
  if (fault == "huge")
    return login([](auto& client) { client.SendBytes(std::string("\x7F\xFF\xFF\xFF\0\0\0\x65", 8)); }), true;
  if (fault == "refuse") {
    login([](auto& client) {
      CCLoginResponse no;
      no.mutable_status()->set_status(0);
      no.set_old_user(false);
      client.Send(ApiCode::API_LOGIN_RESPONSE, no);
    });
    return true;
  }
  // Both delays count from this call: "cut 5 10" goes away after 5 s and is back after 15.
  if (fault == "cut" && words.size() == 3) {
    const double from = std::atof(words[1].c_str()), length = std::atof(words[2].c_str());
    server.After(from, [&server] { server.SetAway(true); });
    server.After(from + length, [&server] { server.SetAway(false); });
    return true;
  }
  return false;
}
