#include <algorithm>
#include <chrono>
#include <map>
#include <set>

#include "core/values/Var.h"
#include "server/house/TestServer.h"
#include "server/line/ServerSocket.h"

namespace {

constexpr int kLogin = 1, kHeartbeatAnswer = 123;

/// A connection that will be lost at a certain request. This concerns all games, or only the one that sends
/// the request.
struct Cut {
  int code = 0;
  int64_t time = 0;  ///< ms
  bool one = false;
};

/// The current faults.
struct Trouble {
  std::function<void(ServerSocket::Connection&)> login;  ///< replaces the answer to a login
  Cut after, at;                                         ///< the request is handled (after) or lost (at)
  /// Delays in ms, by code: for the next answer with this code. Code 0 delays all answers.
  std::map<int, int64_t> late;
  std::map<int, int64_t> slow;  ///< the same, but all later answers wait, too
};

}  // namespace

/// Simulates faults of the server and the connection, to test what the game does.
void Faults(TestServer& server) {
  const auto trouble = std::make_shared<Trouble>();
  const auto cutOff = std::make_shared<std::multiset<std::string>>();  // players who can't connect
  const auto cut = [&server, cutOff](int64_t ms, Account* one = nullptr) {
    if (!one) {
      server.Line().SetAway(true);
      return server.clock.At(server.Now() + ms, [&server] { server.Line().SetAway(false); });
    }
    cutOff->insert(one->Id());
    if (const auto game = one->client.lock()) game->Close();
    server.clock.At(server.Now() + ms, [cutOff, id = one->Id()] { cutOff->extract(id); });
  };
  const auto breaks = [cut](Cut& with, const Client& client, int code) {
    if (code != with.code) return false;
    const Cut now = std::exchange(with, {});
    cut(now.time, now.one ? client.account.get() : nullptr);
    return true;
  };
  server.before = [trouble, cutOff, breaks](Client& client, int code, const std::string& body) {
    auto* game = dynamic_cast<ServerSocket::Connection*>(&client);
    if (!game) return false;  // bots have no connection
    breaks(trouble->after, client, code);
    if (breaks(trouble->at, client, code)) return true;
    const auto login = code == kLogin && !cutOff->empty() ? Decode<CCLoginRequest>(body) : nullptr;
    if (login && cutOff->contains(login->user_id())) {
      game->Close();
      return true;
    }
    if (code != kLogin || !trouble->login) return false;
    trouble->login(*game);
    return true;
  };

  const auto atLogin = [&](const char* name, const char* what,
                           std::function<void(ServerSocket::Connection&)> answer) {
    server.AddCommand(name, what, [trouble, answer](const Order&) { trouble->login = answer; });
  };
  atLogin("refuse", "says no to every login", [](auto& game) {
    CCLoginResponse no;
    no.mutable_status()->set_status(0);
    no.set_old_user(false);
    game.Send(no);
  });
  atLogin("stranger", "knows nobody's token", [](auto& game) {
    CCLoginResponse no;
    no.mutable_status()->set_status(Var::STATUS_OK);
    no.set_old_user(true);
    no.set_token_state(Var::TOKEN_STATE_INVALID);
    game.Send(no);
  });
  atLogin("silent", "never answers a login", [](auto&) {});
  atLogin("close", "hangs up instead of answering a login", [](auto& game) { game.Close(); });
  atLogin("rubbish", "answers a login with noise",
          [](auto& game) { game.SendBytes(std::string(64, '\xA5')); });
  atLogin("huge", "answers a login with a frame of 2 GB",
          [](auto& game) { game.SendBytes(std::string("\x7F\xFF\xFF\xFF\0\0\0\x65", 8)); });
  server.AddCommand("behave", "answers all again, and at once", [trouble](const Order&) { *trouble = {}; });

  server.AddCommand("cut TIME", "the line is gone for so long",
                    [cut](const Order& order) { cut(order.Time(0)); });
  server.AddCommand("cut one TIME", "only the player's own",
                    [cut](const Order& order) { cut(order.Time(0), &order.Player()); });
  for (const bool one : {false, true}) {
    const std::string pattern = one ? "cut one TIME" : "cut TIME";
    const auto when = [one](const Order& order) { return Cut{int(order.Number(1)), order.Time(0), one}; };
    server.AddCommand(pattern + " after CODE",
                      "the same, right after the next request with that code was carried out",
                      [trouble, when](const Order& order) { trouble->after = when(order); });
    server.AddCommand(pattern + " at CODE", "the same, and the next request with that code is lost",
                      [trouble, when](const Order& order) { trouble->at = when(order); });
  }
  server.AddCommand("late CODE TIME", "the next answer with that code waits",
                    [trouble](const Order& order) { trouble->late[int(order.Number(0))] = order.Time(1); });
  server.AddCommand("late all TIME", "every answer waits, until \"late all 0\"",
                    [trouble](const Order& order) { trouble->late[0] = order.Time(0); });
  server.AddCommand("slow CODE TIME",
                    "the same, and all later answers wait behind it; only the heartbeat goes on",
                    [trouble](const Order& order) { trouble->slow[int(order.Number(0))] = order.Time(1); });
  server.due = [&server, trouble, busyUntil = ServerSocket::Clock::time_point()](int code) mutable {
    // Not by the server's clock: in a call that runs late, it shows the planned time. Its answers would
    // overtake others
    const auto in = [&server, now = ServerSocket::Clock::now()](int64_t ms) {
      return now + std::chrono::microseconds(int64_t(double(ms) * 1000 / server.clock.speed));
    };
    if (const auto slow = trouble->slow.extract(code)) busyUntil = std::max(busyUntil, in(slow.mapped()));
    if (in(0) < busyUntil && code != kHeartbeatAnswer) return busyUntil;
    const auto once = trouble->late.extract(code);
    return in(once ? once.mapped() : trouble->late[0]);
  };
}
