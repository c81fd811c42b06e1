#include <algorithm>

#include "core/values/Var.h"
#include "server/bots/BotProfiles.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kReport = 0, kLike = 1;

struct CreditState {
  int credit = 60;
  SAVED(CreditState, credit)
};

/// Changes the target's credit after a like or a report. Only the target is notified: a game always takes the
/// credit in this message for that of its own player.
void ChangeCredit(const Account& from, Account& target, int type, int subType) {
  constexpr int kLikeBonus = 2, kReportPenalty = -5;
  int& credit = target.state<CreditState>().credit;
  credit = std::max(credit + (type == kLike ? kLikeBonus : kReportPenalty), 0);
  CCEvaluatePlayerResponse message;
  message.set_result(Var::RESULT_OK);
  message.set_src_id(from.Id());
  message.set_type(type);
  message.set_sub_type(subType);
  message.set_credit(credit);
  if (type == kLike) {
    // A voucher for the hamper of the event centre.
    const CCItem gift =
        GiveBonus(target, Var::VIP_BONUS_ID_VOUHER_EARN, Var::ITEM_TYPE_HAMPER_COIN, 0, /*num=*/1);
    CCPraiseReward& reward = *message.mutable_prs_reward();
    reward.set_result(Var::RESULT_OK);
    auto& item = *reward.add_items();
    item.set_type(gift.type());
    item.set_num(gift.num());
  }
  target.Send(message);
}

}  // namespace

/// Players can like and report each other. That changes their credit.
void Credit(TestServer& server) {
  server.Answer<CCGetCreditRequest, CCGetCreditResponse>([](auto& account, auto&, auto& answer) {
    answer.set_credit(account.template state<CreditState>().credit);
  });
  server.Handle<CCEvaluatePlayerRequest>([&server](auto& account, auto& request) {
    const auto target = server.Find(request.tgt_id());
    if (target && target.get() != &account)
      ChangeCredit(account, *target, request.type(), request.sub_type());
  });
  server.on<MatchOver>(
      [](MatchOver& over) { over.answer.set_credit(over.account.state<CreditState>().credit); });

  server.AddCommand(
      "credit N", "sets the player's credit, which the game gets at the next login",
      [](const Command& command) { command.Player().state<CreditState>().credit = int(command.Number(0)); });
  for (const auto& [verb, type] : {std::pair("likes", kLike), std::pair("reports", kReport)})
    server.AddCommand(std::string("bot NAME ") + verb, fmt::format("the bot {} the player", verb),
                      [&server, type = type](const Command& command) {
                        ChangeCredit(FindBot(server, command.words[0]), command.Player(), type,
                                     /*subType=*/0);
                      });
}
