#pragma once
#include <asio.hpp>
#include <asio/ssl.hpp>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "server/line/Client.h"
#include "server/line/ServerTime.h"

/// Frames and TLS on 127.0.0.1, nothing else: what a message means is told by whoever listens. One thread.
class ServerSocket {
 public:
  using Clock = ServerTime;
  using Timer = asio::basic_waitable_timer<Clock>;

  /// One connected game.
  class Connection : public Client {
   public:
    using Client::Send;
    void Send(int code, const google::protobuf::Message& message) override;
    void SendBytes(const std::string& bytes);  ///< as they are: for tests of bad frames
    void Close() override;
    double Silence() const;  ///< seconds since it said something

   private:
    friend class ServerSocket;
    Connection(ServerSocket& server, asio::ip::tcp::socket socket)
        : server_(server), socket_(std::move(socket)) {}
    void SendDue();

    ServerSocket& server_;
    Clock::time_point heard_ = Clock::now();
    std::multimap<Clock::time_point, std::string> waiting_;  ///< frames; those of one moment keep their order
    Timer next_{server_.io_};
    asio::ip::tcp::socket socket_;
    std::optional<asio::ssl::stream<asio::ip::tcp::socket&>> tls_;
  };

  struct Certificate {
    std::string file, keyFile;
  };

  /// Port 0 takes a free one. With a certificate it speaks TLS.
  explicit ServerSocket(uint16_t port = 0, std::optional<Certificate> certificate = {});

  uint16_t Port() const { return acceptor_.local_endpoint().port(); }
  void Run();   ///< until `Stop`
  void Stop();  ///< from any thread
  void StopAtSignal();
  /// Runs it on the server's thread and returns when it is done.
  void Do(const std::function<void()>& call);

  /// Calls `onWake` after so many seconds, unless it is told another time before.
  void WakeIn(double seconds);
  void HangUp();  ///< on everybody
  /// Hangs up, and takes no new connection until it is back.
  void SetAway(bool away);

  const std::set<std::shared_ptr<Connection>>& Clients() const { return clients_; }

  std::function<void(Client&, int code, const std::string& body)> onMessage = [](auto&, int, auto&) {};
  std::function<void(Client&)> onGone = [](Client&) {};  ///< whoever ended the connection
  std::function<void()> onWake = [] {};
  /// When a message with that code leaves.
  std::function<Clock::time_point(int code)> due = [](int) { return Clock::now(); };
  /// Sees every frame first, with the sender's time.
  std::function<void(int code, int64_t time, const std::string& body)> onFrame = [](int, int64_t, auto&) {};
  std::function<void(int code, const google::protobuf::Message&)> onSend = [](int, auto&) {};

 private:
  asio::awaitable<void> Accept();
  asio::awaitable<void> Serve(std::shared_ptr<Connection> client);

  asio::io_context io_{1};
  asio::ip::tcp::acceptor acceptor_;
  Timer wake_{io_};
  asio::signal_set signals_{io_};
  std::optional<asio::ssl::context> tls_;
  std::set<std::shared_ptr<Connection>> clients_;
  bool away_ = false;
};
