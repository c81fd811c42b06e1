#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/NetMessage.h"

/// The socket to the game server. Its own thread looks up the host, connects, encrypts, writes the queued
/// requests and splits the received bytes into messages; the caller never waits. A request leaves the queue
/// only when it is written, so the next connection first sends what the lost connection did not.
class NetSocketMgr {
 public:
  /// The server to connect to. With a numeric address the connection is not encrypted.
  struct Target {
    std::string host;
    int port = 0;
    bool ssl = false;
    std::string dns;  ///< the name that the server's certificate must contain; empty: `host`
  };
  /// The end of an attempt to connect.
  struct Outcome {
    int attempt;
    bool connected;
  };

  /// For tests.
  struct Setup {
    /// Returns the addresses of a host. If this function isn't set, the system looks them up.
    std::function<std::vector<std::string>(const std::string& host)> resolve;
    std::string authorities;  ///< file of the certificate authorities; empty: the system's
  };
  static inline Setup setup;

  struct SharedState;  ///< shared by the caller and the socket's thread

  NetSocketMgr();
  ~NetSocketMgr();

  /// Closes the connection and starts a new attempt. Returns the attempt's number, which its Outcome
  /// contains, too.
  int Connect(Target target);
  void Close();
  /// Closes the connection and ends the thread, at the end of the program.
  void Stop();

  std::optional<Outcome> TakeOutcome();  ///< returns the oldest outcome that hasn't been taken yet
  bool Connected() const;
  /// `onlyThisConnection`: if this connection is lost before the frame is written, the next connection
  /// doesn't send it.
  void Send(std::string frame, bool onlyThisConnection = false);
  /// Returns the oldest message that hasn't been returned yet.
  std::optional<NetMessage> OnMessage();

 private:
  std::shared_ptr<SharedState> state_;
};
