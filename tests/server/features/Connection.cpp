#include <algorithm>

#include "core/values/Var.h"
#include "server/core/TestServer.h"
#include "server/net/ServerSocket.h"

namespace {

/// Until when the account is frozen: ms, server time.
struct FreezeState {
  int64_t until = 0;
  SAVED(FreezeState, until)
};

/// Fills the answer with how long the account is still frozen. An empty text means that it isn't. The game
/// replaces "[D|...]" by a duration, which is written in ms.
void FillFreeze(const TestServer& server, Account& account, CCCheckAccountFreezeResponse& answer) {
  const int64_t msLeft = account.state<FreezeState>().until - server.Now();
  if (msLeft > 0) answer.set_des("Your account is frozen for [D|" + std::to_string(msLeft) + "].");
}

/// Adds an amount to the player's balance, which never falls below 0, and sends the new balance to the game.
void ChangeBalance(Account& account, int type, int64_t balance, int64_t change) {
  if (change < 0)
    account.Pay(type, std::min(-change, balance));
  else
    account.Give(type, 0, change);
  CCGetPlayerDataResponse answer;
  answer.mutable_status()->set_status(Var::STATUS_OK);
  *answer.mutable_player() = account.player;
  account.Send(answer);
}

constexpr double kPingAfter = 15, kDisconnectAfter = 45;  // s without a message from the game

/// Finds games whose program hangs. Their sockets stay open, so the server doesn't notice it otherwise. Sends
/// such a game a message that it must answer, and disconnects the game if it stays silent.
void CheckFrozenGames(TestServer& server) {
  server.clock.At(server.Now() + 10 * ServerClock::kSecond, [&server] {
    CheckFrozenGames(server);
    // A jump of the clock runs this call many times at once. One check after the jump is enough.
    if (!server.disconnectsFrozenGames || !server.HasSocket() || server.clock.IsJumping()) return;
    for (const auto& game : std::set(server.Socket().Clients())) {
      if (game->SecondsSinceLastMessage() > kDisconnectAfter)
        game->Close();
      else if (game->SecondsSinceLastMessage() > kPingAfter)
        game->Send(CCOnLineResponse());
    }
  });
}

}  // namespace

/// Keeps connections alive, and handles requests that belong to no other feature.
void Connection(TestServer& server) {
  server.HandleFromAnyClient<CCHeartbeatRequest>([](Client& client, const CCHeartbeatRequest& request) {
    CCHeartbeatResponse answer;
    answer.set_request_time(request.request_time());
    client.Send(answer);
  });
  CheckFrozenGames(server);
  server.Answer<CCUpdateIpRequest, CCUpdateIPResponse>(
      [](auto& account, auto& request, auto&) { account.player.mutable_other_data()->set_ip(request.ip()); });
  server.Answer<CCSupportRequest, CCSupportResponse>([](auto&, auto&, auto&) {});
  server.Answer<CCCheckAccountFreezeRequest, CCCheckAccountFreezeResponse>(
      [&server](auto& account, auto&, auto& answer) { FillFreeze(server, account, answer); });

  server.AddCommand("later TIME", "moves the clock ahead; all games log in again",
                    [&server](const Command& command) { server.JumpAhead(command.Time(0)); });
  // Moves the clock ahead, so that the next day or week begins after the command's time. `firstStart` is the
  // start of the first such period since 1970.
  const auto jumpBefore = [&server](const Command& command, int64_t period, int64_t firstStart) {
    const int64_t timeInPeriod = (server.Now() + command.Time(0) - firstStart) % period;
    server.JumpAhead((period - timeInPeriod) % period);
  };
  server.AddCommand("midnight in TIME", "moves the clock ahead, so that the next day begins after this time",
                    [=](const Command& command) { jumpBefore(command, ServerClock::kDay, 0); });
  server.AddCommand("monday in TIME", "moves the clock ahead, so that the next week begins after this time",
                    [=](const Command& command) {
                      constexpr int64_t kFirstMonday = 4 * ServerClock::kDay;
                      jumpBefore(command, 7 * ServerClock::kDay, kFirstMonday);
                    });
  server.AddCommand("freeze TIME", "freezes the player's account for this time",
                    [&server](const Command& command) {
                      auto& account = command.Player();
                      account.state<FreezeState>().until = server.Now() + command.Time(0);
                      CCCheckAccountFreezeResponse push;
                      FillFreeze(server, account, push);
                      account.Send(push);
                    });
  server.AddCommand("notice TEXT...", "shows the player a notice", [](const Command& command) {
    CCNotice notice;
    notice.set_type(Var::GLOBAL_NOTICE_NORMAL_TYPE);
    notice.set_title("Notice");
    notice.set_dsp(command.words[0]);
    command.Player().Send(notice);
  });
  server.AddCommand("dismiss TEXT...", "ends the player's game, and shows this text",
                    [](const Command& command) {
                      CCEnforceExitGameResponse message;
                      message.set_result(Var::RESULT_OK);
                      message.set_des(command.words[0]);
                      command.Player().Send(message);
                    });
  server.AddCommand("coins N", "gives the player N coins; takes them if N is negative",
                    [](const Command& command) {
                      ChangeBalance(command.Player(), Var::ITEM_TYPE_COIN, command.Player().player.coin(),
                                    command.Number(0));
                    });
  server.AddCommand(
      "gems N", "gives the player N gems; takes them if N is negative", [](const Command& command) {
        ChangeBalance(command.Player(), Var::ITEM_TYPE_GEM, command.Player().player.gem(), command.Number(0));
      });
  server.AddCommand("pieces N",
                    "gives the player N piece coins, which upgrade cues; takes them if N is negative",
                    [](const Command& command) {
                      ChangeBalance(command.Player(), Var::ITEM_TYPE_CUE_FRAG_COIN,
                                    command.Player().player.frag_coin(), command.Number(0));
                    });
}
