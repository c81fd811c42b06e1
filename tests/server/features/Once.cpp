#include <algorithm>
#include <map>
#include <set>

#include "server/house/TestServer.h"

namespace {

/// Said again it changes nothing: how a hand at the table moves, and the wish for a rematch.
constexpr int kOften[] = {CodeOf<CCPVPRequest>, CodeOf<CCReMatchRequest>};

struct Heard {
  std::map<int, int64_t> at;  ///< the last one, by code
  std::set<int> twice;
  int64_t listens = 0;  ///< from then on; 0: from some seconds after what comes next
};

}  // namespace

/// A hand comes down twice, or lets go beside a button and then presses it: the player means it once.
void Once(TestServer& server) {
  server.on<RequestReceived>([](RequestReceived& asks) {
    constexpr int64_t kMoment = 400;  // ms. Whoever means it anew takes longer
    if (std::ranges::count(kOften, asks.code)) return;
    auto& heard = asks.account.state<Heard>();
    if (!heard.listens) heard.listens = asks.at + 5000;
    if (asks.at < heard.listens) return;
    const int64_t before = std::exchange(heard.at[asks.code], asks.at);
    if (before && std::abs(asks.at - before) < kMoment) heard.twice.insert(asks.code);
  });
  // What the game says then it says by itself: what was chosen or paid for while the line was lost
  server.on<LoggedIn>([](LoggedIn& login) { login.account.state<Heard>().listens = 0; });
  server.AddCommand("once CODE", "fails when the player's game has asked for that twice within a moment",
                    [](const Order& order) {
                      if (order.Player().state<Heard>().twice.contains(int(order.Number(0))))
                        throw Order::Error("the player meant it once");
                    });
}
