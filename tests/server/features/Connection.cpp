#include <algorithm>

#include "core/values/Var.h"
#include "server/house/TestServer.h"
#include "server/line/ServerSocket.h"

namespace {

struct FreezeState {
  int64_t until = 0;
  SAVED(FreezeState, until)
};

/// Fills the answer with how long the account is still frozen. An empty text means that it isn't.
void Tell(const TestServer& server, Account& account, CCCheckAccountFreezeResponse& answer) {
  const int64_t left = account.state<FreezeState>().until - server.Now();
  if (left > 0) answer.set_des("Your account is frozen for [D|" + std::to_string(left) + "].");
}

/// Adds an amount to the player's balance, which never falls below 0, and sends the new balance to the game.
void Fill(Account& account, int type, int64_t has, int64_t num) {
  num < 0 ? void(account.Pay(type, std::min(-num, has))) : account.Give(type, 0, num);
  CCGetPlayerDataResponse own;
  own.mutable_status()->set_status(Var::STATUS_OK);
  *own.mutable_player() = account.player;
  account.Send(own);
}

constexpr double kSilent = 15, kGone = 45;  // s without a message: the server asks, and disconnects

/// Finds games that have frozen, because their sockets stay open. The server asks such a game for a sign of
/// life, and disconnects it later.
void Watch(TestServer& server) {
  server.clock.At(server.Now() + 10 * ServerClock::kSecond, [&server] {
    Watch(server);
    if (!server.HasLine() || server.clock.IsJumping()) return;
    for (const auto& game : std::set(server.Line().Clients())) {
      if (game->Silence() > kGone)
        game->Close();
      else if (game->Silence() > kSilent)
        game->Send(CCOnLineResponse());
    }
  });
}

}  // namespace

/// Keeps connections alive, and handles requests that belong to no other feature.
void Connection(TestServer& server) {
  server.TakeFromAnybody<CCHeartbeatRequest>([](Client& client, const CCHeartbeatRequest& request) {
    CCHeartbeatResponse answer;
    answer.set_request_time(request.request_time());
    client.Send(answer);
  });
  Watch(server);
  server.Answer<CCUpdateIpRequest, CCUpdateIPResponse>(
      [](auto& account, auto& request, auto&) { account.player.mutable_other_data()->set_ip(request.ip()); });
  server.Answer<CCSupportRequest, CCSupportResponse>([](auto&, auto&, auto&) {});
  server.Answer<CCCheckAccountFreezeRequest, CCCheckAccountFreezeResponse>(
      [&server](auto& account, auto&, auto& answer) { Tell(server, account, answer); });

  server.AddCommand("later TIME", "the clock jumps ahead, and every game connects again",
                    [&server](const Order& order) { server.Later(order.Time(0)); });
  const auto shortlyBefore = [&server](const Order& order, int64_t every, int64_t first) {
    server.Later((every + first - (server.Now() + order.Time(0)) % every) % every);
  };
  server.AddCommand("midnight in TIME",
                    "the same, to shortly before the next day: that begins with the line up",
                    [=](const Order& order) { shortlyBefore(order, ServerClock::kDay, 0); });
  server.AddCommand("monday in TIME", "to shortly before the next week", [=](const Order& order) {
    shortlyBefore(order, 7 * ServerClock::kDay, 4 * ServerClock::kDay);
  });
  server.AddCommand("freeze TIME", "the player's account is frozen for so long",
                    [&server](const Order& order) {
                      auto& account = order.Player();
                      account.state<FreezeState>().until = server.Now() + order.Time(0);
                      CCCheckAccountFreezeResponse push;
                      Tell(server, account, push);
                      account.Send(push);
                    });
  server.AddCommand("notice TEXT...", "shows the player a notice", [](const Order& order) {
    CCNotice notice;
    notice.set_type(Var::GLOBAL_NOTICE_NORMAL_TYPE);
    notice.set_title("Notice");
    notice.set_dsp(order.words[0]);
    order.Player().Send(notice);
  });
  server.AddCommand("dismiss TEXT...", "the player's game has to end", [](const Order& order) {
    CCEnforceExitGameResponse end;
    end.set_result(Var::RESULT_OK);
    end.set_des(order.words[0]);
    order.Player().Send(end);
  });
  server.AddCommand("coins N", "gives the player coins, or takes them", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_COIN, order.Player().player.coin(), order.Number(0));
  });
  server.AddCommand("gems N", "the same with gems", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_GEM, order.Player().player.gem(), order.Number(0));
  });
  server.AddCommand("pieces N", "the same with the coins that upgrade cues", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_CUE_FRAG_COIN, order.Player().player.frag_coin(), order.Number(0));
  });
}
