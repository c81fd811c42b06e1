#include <algorithm>
#include <map>
#include <set>

#include "server/house/TestServer.h"

namespace {

/// Requests that may be repeated: movements at the table, and the wish for a rematch.
constexpr int kOften[] = {CodeOf<CCPVPRequest>, CodeOf<CCReMatchRequest>};

struct Heard {
  std::map<int, int64_t> at;  ///< time of the last request, by code
  std::set<int> twice;
  int64_t listens = 0;  ///< checks requests from this time on; 0: from 5 s after the next request
};

}  // namespace

/// Notes when a game sends the same request twice within a moment, for example after a double tap. The player
/// meant it only once.
void Once(TestServer& server) {
  server.on<RequestReceived>([](RequestReceived& asks) {
    constexpr int64_t kMoment = 400;  // ms. A player who really wants it twice takes longer
    if (std::ranges::count(kOften, asks.code)) return;
    auto& heard = asks.account.state<Heard>();
    if (!heard.listens) heard.listens = asks.at + 5000;
    if (asks.at < heard.listens) return;
    const int64_t before = std::exchange(heard.at[asks.code], asks.at);
    if (before && std::abs(asks.at - before) < kMoment) heard.twice.insert(asks.code);
  });
  // After a login, the game sends by itself what the player has chosen or paid for while offline
  server.on<LoggedIn>([](LoggedIn& login) { login.account.state<Heard>().listens = 0; });
  server.AddCommand("once CODE", "fails when the player's game has asked for that twice within a moment",
                    [](const Order& order) {
                      if (order.Player().state<Heard>().twice.contains(int(order.Number(0))))
                        throw Order::Error("the player meant it once");
                    });
}
