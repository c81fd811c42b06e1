#pragma once
#include <google/protobuf/message.h>

#include <map>

#include "server/house/TestServer.h"

/// A client for tests: sends requests like a game, and stores what it receives.
class Guest : public Client {
 public:
  explicit Guest(TestServer& server) : server_(server) {}

  void Send(int code, const google::protobuf::Message& message) override {
    heard[code].push_back(message.SerializeAsString());
  }
  void Close() override { server_.Leave(*this); }

  template <class M>
  void SendToServer(const M& message) {
    SendToServer(CodeOf<M>, message);
  }
  /// With an explicit code, for the few messages that have several.
  void SendToServer(int code, const google::protobuf::Message& message) {
    server_.Receive(*this, code, message.SerializeAsString());
  }
  /// The last answer of this type, or an empty message.
  template <class M>
  M Last() {
    M message;
    if (const auto& all = heard[CodeOf<M>]; !all.empty()) message.ParseFromString(all.back());
    return message;
  }
  /// Logs in as a new player, or as the player in an earlier login's answer.
  CCLoginResponse LogIn(const CCLoginResponse& as = {}) {
    CCLoginRequest request;
    request.set_type(as.has_player() ? 0 : 1);
    request.set_user_id(as.has_player() ? as.player().id() : "1234");
    request.set_token(as.has_player() ? as.token() : "1234");
    SendToServer(request);
    return Last<CCLoginResponse>();
  }

  std::map<int, std::vector<std::string>> heard;  ///< serialized messages, by code

 private:
  TestServer& server_;
};
