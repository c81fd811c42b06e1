#include <algorithm>
#include <chrono>
#include <map>
#include <set>

#include "core/values/Var.h"
#include "server/core/TestServer.h"
#include "server/net/ServerSocket.h"

namespace {

constexpr int kLogin = CodeOf<CCLoginRequest>, kHeartbeatAnswer = CodeOf<CCHeartbeatResponse>;

/// A planned loss of the connection, when the next request with this code arrives.
struct Cut {
  int code = 0;
  int64_t durationMs = 0;
  bool onlySender = false;  ///< all other games stay connected
};

/// The current faults.
struct CurrentFaults {
  std::function<void(ServerSocket::Connection&)> answerLogin;  ///< replaces the answer to a login
  Cut afterRequest;  ///< the request is handled, but its answer is lost
  Cut atRequest;     ///< the request is lost
  /// Delays in ms for the next answer with each code. Code 0 delays all answers.
  std::map<int, int64_t> delays;
  std::map<int, int64_t> blockingDelays;  ///< the same, but all later answers wait, too
};

}  // namespace

/// Simulates faults of the server and the connection, to test what the game does.
void Faults(TestServer& server) {
  const auto faults = std::make_shared<CurrentFaults>();
  const auto disconnectedPlayers = std::make_shared<std::multiset<std::string>>();  // ids; they can't log in
  // Disconnects this player, or all players, for a time.
  const auto cut = [&server, disconnectedPlayers](int64_t ms, Account* player = nullptr) {
    if (!player) {
      server.Socket().SetOffline(true);
      return server.clock.At(server.Now() + ms, [&server] { server.Socket().SetOffline(false); });
    }
    disconnectedPlayers->insert(player->Id());
    if (const auto game = player->client.lock()) game->Close();
    // `extract` removes only one entry of this player: another cut may last longer.
    server.clock.At(server.Now() + ms,
                    [disconnectedPlayers, id = player->Id()] { disconnectedPlayers->extract(id); });
  };
  // Starts the cut if it is planned for this request. Returns whether it has started.
  const auto startCut = [cut](Cut& planned, const Client& client, int code) {
    if (code != planned.code) return false;
    const Cut dueCut = std::exchange(planned, {});
    cut(dueCut.durationMs, dueCut.onlySender ? client.account.get() : nullptr);
    return true;
  };
  server.intercept = [faults, disconnectedPlayers, startCut](Client& client, int code,
                                                             const std::string& body) {
    auto* game = dynamic_cast<ServerSocket::Connection*>(&client);
    if (!game) return false;                       // bots have no connection
    startCut(faults->afterRequest, client, code);  // at once, so that the answer is lost
    if (startCut(faults->atRequest, client, code)) return true;
    const auto login =
        code == kLogin && !disconnectedPlayers->empty() ? Decode<CCLoginRequest>(body) : nullptr;
    if (login && disconnectedPlayers->contains(login->user_id())) {
      game->Close();
      return true;
    }
    if (code != kLogin || !faults->answerLogin) return false;
    faults->answerLogin(*game);
    return true;
  };

  const auto addLoginFault = [&](const char* name, const char* description,
                                 std::function<void(ServerSocket::Connection&)> answer) {
    server.AddCommand(name, description, [faults, answer](const Command&) { faults->answerLogin = answer; });
  };
  addLoginFault("refuse", "refuses every login", [](auto& game) {
    CCLoginResponse refusal;
    refusal.mutable_status()->set_status(Var::STATUS_ERROR);
    refusal.set_old_user(false);
    game.Send(refusal);
  });
  addLoginFault("stranger", "answers every login with the error that the token is wrong", [](auto& game) {
    CCLoginResponse refusal;
    refusal.mutable_status()->set_status(Var::STATUS_OK);
    refusal.set_old_user(true);
    refusal.set_token_state(Var::TOKEN_STATE_INVALID);
    game.Send(refusal);
  });
  addLoginFault("silent", "never answers a login", [](auto&) {});
  addLoginFault("close", "closes the connection instead of answering a login",
                [](auto& game) { game.Close(); });
  addLoginFault("rubbish", "answers a login with random bytes",
                [](auto& game) { game.SendBytes(std::string(64, '\xA5')); });
  addLoginFault("huge", "answers a login with a frame of 2 GB", [](auto& game) {
    constexpr std::string_view kLength("\x7F\xFF\xFF\xFF", 4), kLoginAnswerCode("\0\0\0\x65", 4);
    game.SendBytes(std::string(kLength) + std::string(kLoginAnswerCode));
  });
  server.AddCommand("behave", "ends all faults, except a \"cut\" that has begun",
                    [faults](const Command&) { *faults = {}; });

  server.AddCommand("cut TIME", "all games lose the connection for this time",
                    [cut](const Command& command) { cut(command.Time(0)); });
  server.AddCommand("cut one TIME", "only the player's game loses the connection for this time",
                    [cut](const Command& command) { cut(command.Time(0), &command.Player()); });
  for (const bool onlySender : {false, true}) {
    const std::string pattern = onlySender ? "cut one TIME" : "cut TIME";
    const auto makeCut = [onlySender](const Command& command) {
      return Cut{int(command.Number(1)), command.Time(0), onlySender};
    };
    server.AddCommand(
        pattern + " after CODE",
        "the same, at the next request with this code; the request is handled, but its answer is lost",
        [faults, makeCut](const Command& command) { faults->afterRequest = makeCut(command); });
    server.AddCommand(pattern + " at CODE", "the same, at the next request with this code, which is lost",
                      [faults, makeCut](const Command& command) { faults->atRequest = makeCut(command); });
  }
  server.AddCommand(
      "late CODE TIME", "delays the next answer with this code",
      [faults](const Command& command) { faults->delays[int(command.Number(0))] = command.Time(1); });
  server.AddCommand("late all TIME", "delays every answer, until \"late all 0\"",
                    [faults](const Command& command) { faults->delays[0] = command.Time(0); });
  server.AddCommand(
      "slow CODE TIME", "delays the next answer with this code, and all later answers except heartbeats",
      [faults](const Command& command) { faults->blockingDelays[int(command.Number(0))] = command.Time(1); });
  server.sendTime = [&server, faults, busyUntil = ServerSocket::Clock::time_point()](int code) mutable {
    // The server's clock can't be used here: in a planned call that runs late, it shows the planned time, and
    // the call's answers would overtake others.
    const auto sendTimeIn = [&server, now = ServerSocket::Clock::now()](int64_t ms) {
      return now + std::chrono::microseconds(int64_t(double(ms) * 1000 / server.clock.speed));
    };
    if (const auto delay = faults->blockingDelays.extract(code))
      busyUntil = std::max(busyUntil, sendTimeIn(delay.mapped()));
    if (sendTimeIn(0) < busyUntil && code != kHeartbeatAnswer) return busyUntil;
    const auto delay = faults->delays.extract(code);
    return sendTimeIn(delay ? delay.mapped() : faults->delays[0]);
  };
}
