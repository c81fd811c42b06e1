#include <algorithm>

#include "core/values/Var.h"
#include "server/bots/Persons.h"
#include "server/house/TestServer.h"

namespace {

constexpr int kReport = 0, kLike = 1;

struct CreditState {
  int credit = 60;
  SAVED(CreditState, credit)
};

/// Changes the target's credit after a like or a report. Only the target is notified, because a game takes
/// the credit in this message for its player's.
void Judge(const Account& from, Account& target, int type, int subType) {
  constexpr int kForLike = 2, kForReport = -5;
  int& credit = target.state<CreditState>().credit;
  credit = std::max(credit + (type == kLike ? kForLike : kForReport), 0);
  CCEvaluatePlayerResponse told;
  told.set_result(Var::RESULT_OK);
  told.set_src_id(from.Id());
  told.set_type(type);
  told.set_sub_type(subType);
  told.set_credit(credit);
  if (type == kLike) {
    constexpr int kVouchers = 7;  // row of the VIP bonuses
    const CCItem gift = Gift(target, kVouchers, Var::ITEM_TYPE_HAMPER_COIN, 0, 1);
    CCPraiseReward& reward = *told.mutable_prs_reward();
    reward.set_result(Var::RESULT_OK);
    auto& item = *reward.add_items();
    item.set_type(gift.type());
    item.set_num(gift.num());
  }
  target.Send(told);
}

}  // namespace

/// Players can like and report each other. That changes their credit.
void Credit(TestServer& server) {
  server.Answer<CCGetCreditRequest, CCGetCreditResponse>([](auto& account, auto&, auto& answer) {
    answer.set_credit(account.template state<CreditState>().credit);
  });
  server.Take<CCEvaluatePlayerRequest>([&server](auto& account, auto& request) {
    const auto target = server.Find(request.tgt_id());
    if (target && target.get() != &account) Judge(account, *target, request.type(), request.sub_type());
  });
  server.on<MatchOver>(
      [](MatchOver& over) { over.answer.set_credit(over.account.state<CreditState>().credit); });

  server.AddCommand(
      "credit N", "the player's credit from now on, as the next login tells it",
      [](const Order& order) { order.Player().state<CreditState>().credit = int(order.Number(0)); });
  for (const auto& [what, type] : {std::pair("likes", kLike), std::pair("reports", kReport)})
    server.AddCommand(std::string("bot NAME ") + what, "what a person of the house thinks of the player",
                      [&server, type = type](const Order& order) {
                        Judge(PersonNamed(server, order.words[0]), order.Player(), type, 0);
                      });
}
