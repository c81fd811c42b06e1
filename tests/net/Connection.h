#pragma once
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/PlayerData.h"
#include "engine/base/Loop.h"
#include "net/ApiCode.h"
#include "net/NetLogin.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/poolproto.h"
#include "server/core/TestServer.h"
#include "server/net/ServerSocket.h"

/// A client and a test server, connected over loopback. The game's time passes only in Step and StepFor.
class Connection : public testing::Test {
 protected:
  struct Net : NetMgr {};  // the constructor of NetMgr is protected
  struct Received {
    int code;
    int64_t time;
    std::string body;
  };

  explicit Connection(std::optional<ServerSocket::Certificate> certificate = {})
      : serverSocket(/*port=*/0, std::move(certificate)) {
    GameData::Restart();
    GameData::Load();
    loop().clock = {};
    loop().clock.wallMs = 1'700'000'000'000;
    Var::version_state = Var::VERSION_STATE_INVALID;  // its value before the first login
    server.emplace();
    server->clock.pauseFactor = 0;  // skips the pauses that only make the server look natural
    // No game time passes in `Until`, so the game sends no heartbeats.
    server->disconnectsFrozenGames = false;
    server->AcceptGames(serverSocket);
    serverSocket.onFrame = [this](int code, int64_t time, const std::string& body) {
      received.push_back({code, time, body});
    };
    thread = std::thread([this] { serverSocket.Run(); });
    SetServerAddress("127.0.0.1", serverSocket.Port());
    net = std::make_unique<Net>();
    net->Init();
  }
  ~Connection() override {
    net.reset();
    serverSocket.Stop();
    thread.join();
    Platform::Init();
  }

  /// Sets the address of the next connection.
  static void SetServerAddress(std::string host, int port) {
    struct Host : ::Host {
      std::string host;
      int port;
      std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
        if (method == "internalGetServerAddr") return host;
        if (method == "internalGetServerPort") return port;
        return {};
      }
    };
    auto device = std::make_unique<Host>();
    device->host = std::move(host);
    device->port = port;
    Platform::Init(std::move(device));
  }

  /// Runs one step of the client, which takes `seconds` of game time.
  void Step(float seconds = Clock::kStep) {
    auto& clock = loop().clock;
    clock.dt = clock.realDt = seconds;
    clock.wallMs += int64_t(seconds * 1000);
    net->Update();
  }
  /// Runs long steps, to let much time pass quickly.
  void StepFor(float seconds) {
    for (; seconds > 0; seconds -= 0.5f) Step(0.5f);
  }
  /// Steps without game time until the condition is true. Returns false after three minutes of real time,
  /// which is enough even on a busy machine.
  template <class Condition>
  bool Until(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      Step(0);
      std::this_thread::yield();
    }
    return true;
  }
  /// Returns how many requests of type M the server has received.
  template <class M>
  int RequestCount() {
    int count = 0;
    serverSocket.InvokeAndWait([&] {
      for (const auto& message : received) count += message.code == CodeOf<M>;
    });
    return count;
  }
  /// Returns the codes of all requests that the server has received.
  std::vector<int> RequestCodes() {
    std::vector<int> codes;
    serverSocket.InvokeAndWait([&] {
      for (const auto& message : received) codes.push_back(message.code);
    });
    return codes;
  }
  /// Sends a message from the server to its only client.
  template <class M>
  void SendToGame(const M& message) {
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->Send(CodeOf<M>, message); });
  }
  /// Runs a command of the test server.
  void RunServerCommand(const std::string& line) {
    serverSocket.InvokeAndWait([&] { server->Execute(line); });
  }
  /// From now on, the server ignores requests with this code; 0: none.
  void DropRequests(int droppedCode) {
    serverSocket.InvokeAndWait(
        [&] { server->intercept = [droppedCode](auto&, int code, auto&) { return code == droppedCode; }; });
  }
  void CutConnection() {
    serverSocket.InvokeAndWait([&] { (*serverSocket.Clients().begin())->Close(); });
  }
  /// Cuts the connection and waits until the client's socket has closed. NetMgr checks the socket once a
  /// second, so a test that needs its reaction must run some steps afterwards.
  void LoseConnection() {
    CutConnection();
    ASSERT_TRUE(Until([&] { return !net->CheckNetConnect(); }));
  }
  bool LogIn() {
    net->StartLogin({});
    return Until([&] { return net->IsLoginSuccessed(); });
  }

  NetData& Data() { return GameData::Instance().netData; }
  PlayerData& Player() { return GameData::Instance().playerData; }

  std::optional<TestServer> server;
  std::vector<Received> received;
  ServerSocket serverSocket;
  std::thread thread;
  std::unique_ptr<Net> net;
};
