#include <algorithm>

#include "core/values/Var.h"
#include "server/house/House.h"
#include "server/line/GameServer.h"

namespace {

struct FreezeState {
  int64_t until = 0;
  SAVED(FreezeState, until)
};

/// An empty text: all is well.
void Tell(const House& house, Account& account, CCCheckAccountFreezeResponse& answer) {
  const int64_t left = account.state<FreezeState>().until - house.Now();
  if (left > 0) answer.set_des("Your account is frozen for [D|" + std::to_string(left) + "].");
}

/// A purse never holds less than nothing. The game sees at once what is in it.
void Fill(Account& account, int type, int64_t has, int64_t num) {
  num < 0 ? void(account.Pay(type, std::min(-num, has))) : account.Give(type, 0, num);
  CCGetPlayerDataResponse own;
  own.mutable_status()->set_status(Var::STATUS_OK);
  *own.mutable_player() = account.player;
  account.Send(own);
}

constexpr double kSilent = 15, kGone = 45;  // s without a word

/// A game that stands still keeps its socket. It is asked whether it is there, and then counts as gone.
void Watch(House& house) {
  house.clock.At(house.Now() + 10 * HouseClock::kSecond, [&house] {
    Watch(house);
    if (!house.HasLine() || house.clock.IsJumping()) return;
    for (const auto& game : std::set(house.Line().Clients())) {
      if (game->Silence() > kGone)
        game->Close();
      else if (game->Silence() > kSilent)
        game->Send(CCOnLineResponse());
    }
  });
}

}  // namespace

/// What keeps a line going, and what no other feature answers.
void Connection(House& house) {
  house.TakeFromAnybody<CCHeartbeatRequest>([](Client& client, const CCHeartbeatRequest& request) {
    CCHeartbeatResponse answer;
    answer.set_request_time(request.request_time());
    client.Send(answer);
  });
  Watch(house);
  house.Answer<CCUpdateIpRequest, CCUpdateIPResponse>(
      [](auto& account, auto& request, auto&) { account.player.mutable_other_data()->set_ip(request.ip()); });
  house.Answer<CCSupportRequest, CCSupportResponse>([](auto&, auto&, auto&) {});
  house.Answer<CCCheckAccountFreezeRequest, CCCheckAccountFreezeResponse>(
      [&house](auto& account, auto&, auto& answer) { Tell(house, account, answer); });

  house.Obeys("later TIME", "the clock jumps ahead, and every game connects again",
              [&house](const Order& order) { house.Later(order.Time(0)); });
  const auto shortlyBefore = [&house](const Order& order, int64_t every, int64_t first) {
    house.Later((every + first - (house.Now() + order.Time(0)) % every) % every);
  };
  house.Obeys("midnight in TIME", "the same, to shortly before the next day: that begins with the line up",
              [=](const Order& order) { shortlyBefore(order, HouseClock::kDay, 0); });
  house.Obeys("monday in TIME", "to shortly before the next week",
              [=](const Order& order) { shortlyBefore(order, 7 * HouseClock::kDay, 4 * HouseClock::kDay); });
  house.Obeys("freeze TIME", "the player's account is frozen for so long", [&house](const Order& order) {
    auto& account = order.Player();
    account.state<FreezeState>().until = house.Now() + order.Time(0);
    CCCheckAccountFreezeResponse push;
    Tell(house, account, push);
    account.Send(push);
  });
  house.Obeys("notice TEXT...", "shows the player a notice", [](const Order& order) {
    CCNotice notice;
    notice.set_type(Var::GLOBAL_NOTICE_NORMAL_TYPE);
    notice.set_title("Notice");
    notice.set_dsp(order.words[0]);
    order.Player().Send(notice);
  });
  house.Obeys("dismiss TEXT...", "the player's game has to end", [](const Order& order) {
    CCEnforceExitGameResponse end;
    end.set_result(Var::RESULT_OK);
    end.set_des(order.words[0]);
    order.Player().Send(end);
  });
  house.Obeys("coins N", "gives the player coins, or takes them", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_COIN, order.Player().player.coin(), order.Number(0));
  });
  house.Obeys("gems N", "the same with gems", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_GEM, order.Player().player.gem(), order.Number(0));
  });
  house.Obeys("pieces N", "the same with the coins that upgrade cues", [](const Order& order) {
    Fill(order.Player(), Var::ITEM_TYPE_CUE_FRAG_COIN, order.Player().player.frag_coin(), order.Number(0));
  });
}
