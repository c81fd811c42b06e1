#pragma once
#include <asio.hpp>
#include <asio/ssl.hpp>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "proto/Codec.h"

struct Account;

/// A game server on this machine, for tests and for playing online alone. It listens on 127.0.0.1, reads
/// frames and hands each message to the answer that is registered for its code; other codes stay unanswered.
/// One thread.
class GameServer {
 public:
  /// One connected game.
  class Client : public std::enable_shared_from_this<Client> {
   public:
    std::shared_ptr<Account> account;  ///< after the login

    void Send(int code, const google::protobuf::Message& message);
    void SendBytes(const std::string& bytes);  ///< as they are: for tests of bad frames
    void Close();

   private:
    friend class GameServer;
    explicit Client(asio::ip::tcp::socket socket) : socket_(std::move(socket)) {}

    asio::ip::tcp::socket socket_;
    std::optional<asio::ssl::stream<asio::ip::tcp::socket&>> tls_;
  };
  using Answer = std::function<void(Client&, const std::string& body)>;

  struct Certificate {
    std::string file, keyFile;
  };

  /// Port 0 takes a free one. With a certificate it speaks TLS.
  explicit GameServer(uint16_t port = 0, std::optional<Certificate> certificate = {});

  uint16_t Port() const { return acceptor_.local_endpoint().port(); }
  void Run();   ///< until `Stop`
  void Stop();  ///< from any thread

  /// Replaces an earlier answer.
  template <class M>
  void On(int code, std::function<void(Client&, const M&)> answer) {
    answers_[code] = [answer = std::move(answer)](Client& client, const std::string& body) {
      if (const auto message = Decode<M>(body)) answer(client, *message);
    };
  }
  void Off(int code) { answers_.erase(code); }

  void After(double seconds, std::function<void()> call);
  /// Hangs up on everybody and takes no new connection until it is back.
  void SetAway(bool away);
  double pace = 1;  ///< 0: nothing takes time, for tests
  /// Runs it on the server's thread and returns when it is done.
  void Do(const std::function<void()>& call);

  const std::set<std::shared_ptr<Client>>& Clients() const { return clients_; }
  /// A connection has ended, whoever ended it.
  std::function<void(Client&)> onGone = [](Client&) {};
  /// Sees every message first.
  std::function<void(int code, int64_t time, const std::string& body)> onMessage = [](int, int64_t,
                                                                                      const std::string&) {};

 private:
  asio::awaitable<void> Accept();
  asio::awaitable<void> Serve(std::shared_ptr<Client> client);

  asio::io_context io_{1};
  asio::ip::tcp::acceptor acceptor_;
  std::optional<asio::ssl::context> tls_;
  std::set<std::shared_ptr<Client>> clients_;
  std::map<int, Answer> answers_;
  bool away_ = false;
};
