#include <algorithm>
#include <map>
#include <set>

#include "server/core/TestServer.h"

namespace {

/// Requests that are not checked. A game may repeat movements at the table and the request for a rematch at
/// once. A heartbeat contains the time of the device's clock, which can't be compared with other requests.
constexpr int kUnchecked[] = {CodeOf<CCPVPRequest>, CodeOf<CCReMatchRequest>, CodeOf<CCHeartbeatRequest>};

struct RequestTimes {
  std::map<int, int64_t> lastTime;  ///< time of the last request, by code
  std::set<int> repeated;
  int64_t checksFrom = 0;  ///< checks requests from this time on; 0: from 5 s after the next request
};

}  // namespace

/// Finds requests that a game sends twice in quick succession, for example after a double tap. The player
/// wanted them only once.
void RepeatedRequests(TestServer& server) {
  server.on<RequestReceived>([](RequestReceived& request) {
    constexpr int64_t kPauseAfterLoginMs = 5000;
    constexpr int64_t kMinPauseMs = 400;  // a player who really wants it twice takes longer
    if (std::ranges::count(kUnchecked, request.code)) return;
    auto& times = request.account.state<RequestTimes>();
    if (!times.checksFrom) times.checksFrom = request.sentAt + kPauseAfterLoginMs;
    if (request.sentAt < times.checksFrom) return;
    const int64_t lastTime = std::exchange(times.lastTime[request.code], request.sentAt);
    // `sentAt` may be less than `lastTime`, for example if the device's clock was set back in between.
    if (lastTime && std::abs(request.sentAt - lastTime) < kMinPauseMs) times.repeated.insert(request.code);
  });
  // After a login, the game sends by itself what the player has chosen or paid for while offline.
  server.on<LoggedIn>([](LoggedIn& login) { login.account.state<RequestTimes>().checksFrom = 0; });
  server.AddCommand("once CODE", "fails if the game has sent this request twice within 0.4 s",
                    [](const Command& command) {
                      if (command.Player().state<RequestTimes>().repeated.contains(int(command.Number(0))))
                        throw Command::Error("the game has sent it twice within 0.4 s");
                    });
}
