#pragma once
#include <memory>

#include "proto/CodeOf.h"

namespace google::protobuf {
class Message;
}
struct Account;

/// Whom the house talks to: a game at the other end of a line, or one of its own people. What either of them
/// says goes through `House::Receive`.
class Client : public std::enable_shared_from_this<Client> {
 public:
  virtual ~Client() = default;
  virtual void Send(int code, const google::protobuf::Message& message) = 0;
  template <class M>
  void Send(const M& message) {
    Send(CodeOf<M>, message);
  }
  virtual void Close() = 0;  ///< hangs up; the house then hears that the client has gone

  std::shared_ptr<Account> account;  ///< after the login
  int64_t at = 0;                    ///< of its last message, ms by its own clock; only games tell
};
