#pragma once
#include <google/protobuf/message.h>

#include <map>

#include "core/values/Var.h"
#include "server/core/TestServer.h"

constexpr auto kIgnored = "x";  ///< for required fields that the server doesn't read

/// A client for tests: sends requests like a game, and stores what it receives.
class TestClient : public Client {
 public:
  explicit TestClient(TestServer& server) : server_(server) {}

  void Send(int code, const google::protobuf::Message& message) override {
    received[code].push_back(message.SerializeAsString());
  }
  void Close() override { server_.OnDisconnected(*this); }

  template <class M>
  void SendToServer(const M& message) {
    SendToServer(CodeOf<M>, message);
  }
  /// With an explicit code, for the few messages that have several.
  void SendToServer(int code, const google::protobuf::Message& message) {
    server_.Receive(*this, code, message.SerializeAsString());
  }
  /// Returns the last received message of this type, or an empty message.
  template <class M>
  M Last() {
    M message;
    if (const auto& all = received[CodeOf<M>]; !all.empty()) message.ParseFromString(all.back());
    return message;
  }
  /// Returns how many messages of this type have been received.
  template <class M>
  size_t Count() {
    return received[CodeOf<M>].size();
  }
  /// Logs in as a new player, or as the player in an earlier login's answer.
  CCLoginResponse LogIn(const CCLoginResponse& earlierLogin = {}) {
    constexpr int kKnownPlayer = 0, kNewPlayer = 1;
    const bool isKnown = earlierLogin.has_player();
    CCLoginRequest request;
    request.set_type(isKnown ? kKnownPlayer : kNewPlayer);
    request.set_user_id(isKnown ? earlierLogin.player().id() : Var::INVALID_UID);
    request.set_token(isKnown ? earlierLogin.token() : Var::INVALID_TOKEN);
    SendToServer(request);
    return Last<CCLoginResponse>();
  }

  std::map<int, std::vector<std::string>> received;  ///< serialized messages, by code

 private:
  TestServer& server_;
};
