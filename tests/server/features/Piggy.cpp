/*
 * Fills a coin store in each player's record as matches end, and empties it into the player's
 * balance when it is bought. A match adds a share of its fee at the rate of the current level, and
 * a sale pays out everything and moves on to the next level. One shared flag decides whether
 * matches add coins and what the state request answers. Sales don't look at that flag, so coins
 * saved earlier can still be bought after it is turned off.
 */
#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/offers/PiggyData.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kTopLevel = 6;

/// Adds a share of a match's fee to the piggy bank. The player doesn't pay for it.
void AddFeeShare(Account& account, int64_t fee) {
  auto& record = *account.player.mutable_other_data();
  const PiggyData* level = PiggyData::GetDataByLevel(record.piggy_lv());
  if (!level) return;
  // The cast drops fractions: at a rate of 0.5 and a maximum of 100, a fee of 75 adds 37 and a fee
  // of 500 adds 100.
  const auto share =
      std::min(int64_t(double(level->m_EntryFeeP) * double(fee)), int64_t(level->m_EntryFeeMax));
  record.set_piggy_coin(int32_t(std::min(record.piggy_coin() + share, int64_t(level->Capacity()))));
}

/// Gives the player all coins of the piggy bank, without a VIP factor. The next piggy bank is larger.
int GiveCoins(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  auto& record = *account.player.mutable_other_data();
  const PiggyData* level = PiggyData::GetDataByLevel(record.piggy_lv());
  // Checked before anything changes. A repeated purchase fails even at the top level, where the id
  // stays the same, because the coins are 0 by then.
  if (!level || record.piggy_coin() < 1 || request.id() != level->m_Level ||
      request.product_id() != level->m_BillPrice)
    return Var::RESULT_ERR_INVALID;
  CCItem& coins = *answer.mutable_item();
  coins.set_type(Var::ITEM_TYPE_COIN);
  coins.set_id(0);
  coins.set_num(record.piggy_coin());
  account.Give(Var::ITEM_TYPE_COIN, 0, record.piggy_coin());
  // Must come after the answer and the gift, which both read the amount.
  record.set_piggy_coin(0);
  record.set_piggy_lv(std::min(record.piggy_lv() + 1, kTopLevel));
  return Var::RESULT_OK;
}

}  // namespace

void Piggy(TestServer& server) {
  // On the heap because the handlers and commands still use it after this function has returned.
  const auto isActive = std::make_shared<bool>(true);
  server.Answer<CCGetPiggyStateRequest, CCGetPiggyStateResponse>(
      [isActive](auto&, auto&, auto& answer) { answer.set_switch_(*isActive); });
  server.on<MatchOver>([isActive](MatchOver& over) {
    if (*isActive) AddFeeShare(over.account, over.fee);
  });
  server.AddSale(Var::ITEM_TYPE_PIGGY, GiveCoins);

  server.AddCommand("piggy N", "sets the coins in the player's piggy bank", [](const Command& command) {
    command.Player().player.mutable_other_data()->set_piggy_coin(
        int32_t(std::max(command.Number(0), int64_t(0))));
  });
  const auto setActive = [&server, isActive](bool on) {
    *isActive = on;
    CCGetPiggyStateResponse state;
    state.set_result(Var::RESULT_OK);
    state.set_switch_(on);
    for (const auto& [id, account] : server.Accounts()) account->Send(state);
  };
  server.AddCommand("piggy on", "there is a piggy bank again",
                    [setActive](const Command&) { setActive(true); });
  server.AddCommand("piggy off", "ends the piggy bank; players can get its coins for two days",
                    [setActive](const Command&) { setActive(false); });
}
