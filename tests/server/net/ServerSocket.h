#pragma once
#include <asio.hpp>
#include <asio/ssl.hpp>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "server/net/Client.h"
#include "server/net/ServerTime.h"

/// Accepts connections from games on 127.0.0.1, and sends and receives network frames, with or without TLS.
/// What the messages mean is up to the callbacks. They are called on the thread that calls `Run`.
class ServerSocket {
 public:
  using Clock = ServerTime;
  using Timer = asio::basic_waitable_timer<Clock>;

  /// A connected game.
  class Connection : public Client {
   public:
    using Client::Send;
    void Send(int code, const google::protobuf::Message& message) override;
    void SendBytes(const std::string& bytes);  ///< as they are; public for tests of invalid frames
    void Close() override;
    double SecondsSinceLastMessage() const;

   private:
    friend class ServerSocket;
    Connection(ServerSocket& server, asio::ip::tcp::socket socket)
        : server_(server), socket_(std::move(socket)) {}
    void SendDueFrames();

    ServerSocket& server_;
    Clock::time_point lastReceived_ = Clock::now();
    /// Frames by the time when they are sent. Frames with the same time keep their order.
    std::multimap<Clock::time_point, std::string> unsentFrames_;
    Timer sendTimer_{server_.io_};
    asio::ip::tcp::socket socket_;
    std::optional<asio::ssl::stream<asio::ip::tcp::socket&>> tls_;
  };

  struct Certificate {
    std::string file, keyFile;
  };

  /// Port 0 chooses a free port. With a certificate, all connections use TLS.
  explicit ServerSocket(uint16_t port = 0, std::optional<Certificate> certificate = {});

  uint16_t Port() const { return acceptor_.local_endpoint().port(); }
  void Run();   ///< returns after `Stop`
  void Stop();  ///< can be called from any thread
  void StopAtSignal();
  /// Runs the call on the server's thread, and returns when it has finished.
  void InvokeAndWait(const std::function<void()>& call);

  /// Calls `onTimer` after this time. A new call replaces the previous one.
  void StartTimer(double seconds);
  void CloseConnections();
  /// `true` closes all connections and rejects new ones, until a call with `false`.
  void SetOffline(bool offline);

  const std::set<std::shared_ptr<Connection>>& Clients() const { return clients_; }

  std::function<void(Client&, int code, const std::string& body)> onMessage = [](auto&, int, auto&) {};
  std::function<void(Client&)> onDisconnected = [](Client&) {};  ///< either side has closed the connection
  std::function<void()> onTimer = [] {};
  /// Returns the time at which a message with this code is sent; used to delay messages.
  std::function<Clock::time_point(int code)> sendTime = [](int) { return Clock::now(); };
  /// Called for every received frame, before `onMessage`. `time`: see `Client::lastMessageTime`.
  std::function<void(int code, int64_t time, const std::string& body)> onFrame = [](int, int64_t, auto&) {};
  /// Called for every message to a game. Fields with their default value have been removed from it.
  std::function<void(int code, const google::protobuf::Message&)> onSend = [](int, auto&) {};

 private:
  asio::awaitable<void> Accept();
  asio::awaitable<void> Serve(std::shared_ptr<Connection> client);

  asio::io_context io_{/*concurrency_hint=*/1};
  asio::ip::tcp::acceptor acceptor_;
  Timer timer_{io_};
  asio::signal_set signals_{io_};
  std::optional<asio::ssl::context> tls_;
  std::set<std::shared_ptr<Connection>> clients_;
  bool isOffline_ = false;
};
