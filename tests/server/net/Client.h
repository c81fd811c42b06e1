#pragma once
#include <memory>

#include "proto/CodeOf.h"

namespace google::protobuf {
class Message;
}
struct Account;

/// A client of the test server: a connected game or a bot. Its messages go to `TestServer::Receive`.
class Client : public std::enable_shared_from_this<Client> {
 public:
  virtual ~Client() = default;
  virtual void Send(int code, const google::protobuf::Message& message) = 0;
  template <class M>
  void Send(const M& message) {
    Send(CodeOf<M>, message);
  }
  virtual void Close() = 0;  ///< disconnects; then `TestServer::OnDisconnected` is called

  std::shared_ptr<Account> account;  ///< set by the login
  /// The time in the game's last message: ms, server time as the game knows it. In a heartbeat and a login,
  /// it is the device's clock instead. 0 for bots.
  int64_t lastMessageTime = 0;
};
