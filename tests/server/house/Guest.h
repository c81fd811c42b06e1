#pragma once
#include <google/protobuf/message.h>

#include <map>

#include "server/house/House.h"

/// A player without a game, for tests: asks, and keeps what it hears.
class Guest : public Client {
 public:
  explicit Guest(House& house) : house_(house) {}

  void Send(int code, const google::protobuf::Message& message) override {
    heard[code].push_back(message.SerializeAsString());
  }
  void Close() override { house_.Leave(*this); }

  template <class M>
  void Say(const M& message) {
    Say(CodeOf<M>, message);
  }
  /// With its code, for the few messages that have several.
  void Say(int code, const google::protobuf::Message& message) {
    house_.Receive(*this, code, message.SerializeAsString());
  }
  /// The last answer of its kind; an empty one when there was none.
  template <class M>
  M Last() {
    M message;
    if (const auto& all = heard[CodeOf<M>]; !all.empty()) message.ParseFromString(all.back());
    return message;
  }
  /// As a new player, or as the one whom a former answer has named.
  CCLoginResponse LogIn(const CCLoginResponse& as = {}) {
    CCLoginRequest request;
    request.set_type(as.has_player() ? 0 : 1);
    request.set_user_id(as.has_player() ? as.player().id() : "1234");
    request.set_token(as.has_player() ? as.token() : "1234");
    Say(request);
    return Last<CCLoginResponse>();
  }

  std::map<int, std::vector<std::string>> heard;  ///< by code

 private:
  House& house_;
};
