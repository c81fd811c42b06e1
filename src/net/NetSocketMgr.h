#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/NetMessage.h"

/// The one connection to the game server. A thread of its own looks up the name, connects, encrypts, writes
/// what is queued and cuts what comes into messages; the caller never waits. What is queued outlives a
/// connection: it leaves the queue once written, and goes out first on the next one.
class NetSocketMgr {
 public:
  /// Where a connection goes. An address in digits is always spoken to in plain text.
  struct Target {
    std::string host;
    int port = 0;
    bool ssl = false;
    std::string dns;  ///< the name that the server's certificate must bear; empty: `host`
  };
  struct Outcome {
    int attempt;
    bool connected;
  };

  /// For tests and private servers.
  struct Setup {
    /// Addresses; empty: ask the system.
    std::function<std::vector<std::string>(const std::string& host)> resolve;
    std::string authorities;  ///< file of the certificate authorities; empty: the system's
  };
  static inline Setup setup;

  struct Line;  ///< what the thread works with

  NetSocketMgr();
  ~NetSocketMgr();

  /// Drops the connection and starts a new attempt. Its number comes back with its outcome.
  int Connect(Target target);
  void Close();
  /// At the end of the program: also ends the thread.
  void Stop();

  std::optional<Outcome> TakeOutcome();
  bool Connected() const;
  /// `nowOrNever`: not on a later connection, when this one is lost before it was written.
  void Send(std::string frame, bool nowOrNever = false);
  std::optional<NetMessage> OnMessage();

 private:
  std::shared_ptr<Line> line_;
};
