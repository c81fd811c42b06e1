/*
 * Handles the shop side of the test server: buying with game currency or real money, opening
 * boxes, and composing, charging, upgrading and selecting cues. `Shop` registers a seller for each
 * kind of item and a handler for each request. A purchase reaches its seller through
 * `server.Sell`, but one for real money first passes `SellForMoney`, which recognises repeated
 * payments. The handlers change the account directly and report a result code. Data that must
 * outlast one request, such as delivered payments or a chosen cue piece, is kept in
 * `account.state`.
 */
#include <algorithm>
#include <map>

#include "core/values/Var.h"
#include "data/tables/items/AvatarIconData.h"
#include "data/tables/items/BoxData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/items/PurchaseItemData.h"
#include "data/tables/items/TableData.h"
#include "data/tables/offers/PiggyData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/core/Bonus.h"
#include "server/core/TestServer.h"

namespace {

// The default value stands for "has no price": `Buy` refuses an amount of 0.
struct Price {
  int type = -1;
  int64_t amount = 0;
};

Price PriceOf(int type, int id) {
  // Takes pointers to members because the tables spell their price fields differently. An unknown
  // id gives a null row, and so the default price.
  const auto price = [](const auto* row, auto priceType, auto amount) {
    return row ? Price{row->*priceType, row->*amount} : Price{};
  };
  switch (type) {
    case Var::ITEM_TYPE_CUE:
      return price(CueData::GetCueDataById(id), &CueData::m_PriceType, &CueData::m_Price);
    case Var::ITEM_TYPE_TABLE:
      return price(TableData::GetTableDataById(id), &TableData::m_priceType, &TableData::m_price);
    case Var::ITEM_TYPE_BOX:
      return price(BoxData::GetBoxDataById(id), &BoxData::m_PriceType, &BoxData::m_Price);
    case Var::ITEM_TYPE_ICON:
      return price(AvatarIconData::GetAvatarIconDataById(id), &AvatarIconData::m_PriceType,
                   &AvatarIconData::m_Price);
    default:
      return {};
  }
}

// Types other than cue, table and icon never count as owned, so a box can be bought again and
// again. Icons are stored as plain ids, without an `id()` to compare.
bool Owns(const Account& account, int type, int id) {
  const auto& assets = account.player.asset_data();
  const auto contains = [id](const auto& list) {
    return std::any_of(list.begin(), list.end(), [id](const auto& item) { return item.id() == id; });
  };
  const auto& icons = assets.icon_ids();
  return (type == Var::ITEM_TYPE_CUE && contains(assets.cues())) ||
         (type == Var::ITEM_TYPE_TABLE && contains(assets.tables())) ||
         (type == Var::ITEM_TYPE_ICON && std::find(icons.begin(), icons.end(), id) != icons.end());
}

// Takes the whole number from a single entry, or nothing: entries with too few are skipped, not
// added up. With 5 pieces, taking 4 leaves 1. An entry that reaches 0 stays in the list.
template <class List>
int TakeItems(List& list, int id, int num) {
  for (auto& item : list) {
    if (item.id() != id || item.num() < num) continue;
    item.set_num(item.num() - num);
    return Var::RESULT_OK;
  }
  return Var::RESULT_ERR_METRAIL_NOT_EH;
}

// Every check comes before the payment, so a refused purchase costs nothing.
int Buy(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  if (Owns(account, request.type(), request.id())) return Var::RESULT_ERR_OWNED;
  // A number below 1 would make the total price zero or negative.
  if (request.num() < 1) return Var::RESULT_ERR_INVALID;
  const auto price = PriceOf(request.type(), request.id());
  // This also catches unknown ids, so the cue's row below can't be null. In the level check, a
  // player with `lv` 4 counts as level 5 and can't buy a cue with `m_UnlockLv` 6.
  if (price.amount <= 0) return Var::RESULT_ERR_INVALID;  // found in boxes or won, not sold
  // `lv` counts from 0, `m_UnlockLv` from 1.
  if (request.type() == Var::ITEM_TYPE_CUE &&
      account.player.lv() + 1 < CueData::GetCueDataById(request.id())->m_UnlockLv)
    return Var::RESULT_ERR_INVALID;
  const int result = account.Pay(price.type, price.amount * request.num());
  if (result != Var::RESULT_OK) return result;
  account.Give(request.type(), request.id(), request.num());
  if (request.type() == Var::ITEM_TYPE_TABLE) {  // the player also gets coins
    account.Give(Var::ITEM_TYPE_COIN, 0, Var::BUY_TABLE_GIFT_COIN);
    // Only the number changes. The id and type of this item are still those that the request
    // handler has copied from the request.
    answer.mutable_item()->set_num(Var::BUY_TABLE_GIFT_COIN);
  }
  return result;
}

// ---- purchases with real money

/// The answers to all payments, by token, so that nothing is delivered twice.
struct Payments {
  // Holds complete answers, so that a repeated request gets the same item and VIP points reported
  // as the first one.
  std::map<std::string, CCBuyItemResponse> delivered;
  SAVED(Payments, delivered)
};

bool IsForMoney(int type) {
  // The second part is a range of values, so it relies on the order of the constants in `Var`.
  return type == Var::ITEM_TYPE_COIN || type == Var::ITEM_TYPE_GEM ||
         (type >= Var::ITEM_TYPE_PROMOTION && type <= Var::ITEM_TYPE_PIGGY);
}

/// Returns the price of a product in cents, which is the last part of its name.
int CentsOf(const std::string& product) { return std::atoi(product.substr(product.rfind('_') + 1).c_str()); }

/// The points for the VIP card: as many as for a pack with this price.
int PointsFor(int cents) {
  // A slot is both an index in `kPackPoints` and the id of a pack, so each slot needs a row in the
  // pack table. The first pack with this price decides.
  for (int slot = 0; slot < int(std::size(VipBonusData::kPackPoints)); ++slot)
    if (PurchaseItemData::GetPurchaseItemDataById(slot)->m_Price == cents)
      return VipBonusData::kPackPoints[slot];
  // The price belongs to no pack.
  return 0;
}

/// Whether this is the first piggy bank, which is free and has no payment.
bool IsFree(const CCBuyItemRequest& request) {
  const auto* bank =
      request.type() == Var::ITEM_TYPE_PIGGY ? PiggyData::GetDataByLevel(request.id()) : nullptr;
  // Both the table and the request must say "free". A request alone can't make a bank free.
  return bank && bank->m_BillPrice == "free" && request.product_id() == "free";
}

int BuyPack(Account& account, const CCBuyItemRequest& request, CCBuyItemResponse& answer) {
  const auto* pack = PurchaseItemData::GetPurchaseItemDataById(request.id());
  // The price in the product name must agree with the table: a name that ends in "_499" fits only
  // a pack with `m_Price` 499. A name without digits at that place counts as 0 cents.
  if (!pack || pack->m_Type != request.type() || pack->m_Price != CentsOf(request.product_id()))
    return Var::RESULT_ERR_INVALID;
  // The VIP factors for packs of coins and gems have the same ids as these item types: 0 and 1.
  const int vipBonus = pack->m_Type;
  *answer.mutable_item() = GiveBonus(account, vipBonus, pack->m_Type, 0, pack->m_Num);
  return Var::RESULT_OK;
}

int SellForMoney(TestServer& server, Account& account, const CCBuyItemRequest& request,
                 CCBuyItemResponse& answer) {
  if (request.type() >= Var::ITEM_TYPE_PROMOTION) answer.set_product_id(request.product_id());
  auto& delivered = account.state<Payments>().delivered;
  // A free bank has no payment to recognise, so it is neither looked up nor recorded here.
  if (const auto known = delivered.find(request.token()); !IsFree(request) && known != delivered.end()) {
    answer = known->second;
    return Var::RESULT_ERR_CONSUMED;
  }
  // Only payments in the game's test store count.
  if (!request.token().starts_with("test:") && !IsFree(request)) return Var::RESULT_ERR_USER_NOT_FOUND;
  const int result = server.Sell(account, request, answer);
  // A failed sale isn't recorded, so the same token can be tried again.
  if (result != Var::RESULT_OK || IsFree(request)) return result;
  *answer.mutable_vip_exp_item() = GiveVipPoints(account, PointsFor(CentsOf(request.product_id())));
  // Stored after the VIP points have been added, so that the copy contains them. Its result isn't
  // set yet; the request handler does that for each answer.
  delivered[request.token()] = answer;
  return result;
}

// Type 0 charges once and leaves the automatic setting alone. Type 1 turns it on, and pays now
// only if the cue is empty. Other types turn it off without a payment.
int RechargeCue(Account& account, const CCCueChargeRequest& request) {
  auto* cue = account.Cue(request.cueid());
  if (!cue) return Var::RESULT_ERR_NOT_OWNED;
  constexpr int kOnce = 0, kAutomatically = 1;  // any other type ends the automatic charging
  const bool isSingle = request.operate_type() == kOnce,
             isAutomatic = request.operate_type() == kAutomatically;
  // Automatic charging starts at once for an empty cue.
  if (isSingle || (isAutomatic && cue->left_use_times() == 0)) {
    const auto* data = CueData::GetCueDataById(cue->id());
    const int result = account.Pay(Var::ITEM_TYPE_COIN, data->m_Charge);
    // Returns before the setting changes: automatic charging isn't turned on if its first charge
    // can't be paid.
    if (result != Var::RESULT_OK) return result;
    // Fills the cue up rather than adding to it. The price is the same however many shots are
    // left.
    cue->set_left_use_times(data->m_Durability);
  }
  if (!isSingle) cue->set_auto_charge(isAutomatic);
  return Var::RESULT_OK;
}

int UpgradeCue(Account& account, int cueId) {
  auto* cue = account.Cue(cueId);
  if (!cue) return Var::RESULT_ERR_NOT_OWNED;
  const int cost = CueData::GetCueDataById(cueId)->GetUpgradeCost(cue->lv());
  // A negative cost means that there is no higher level.
  if (cost < 0) return Var::RESULT_ERR_SELF_TOP_LIMIT;
  const int result = account.Pay(Var::ITEM_TYPE_CUE_FRAG_COIN, cost);
  if (result == Var::RESULT_OK) cue->set_lv(cue->lv() + 1);
  return result;
}

/// The cue piece in the next box, if a command has chosen it.
struct NextPiece {
  // -1: no choice, the piece is random.
  int id = -1;
};

/// Gives a piece of a cue of the box's class, some coins, and sometimes a free spin.
void OpenBox(TestServer& server, Account& account, int boxId, CCOpenBoxResponse& answer) {
  std::vector<int> pieces;
  // Box ids count from 0 and cue levels from 1: box 0 contains pieces of cues with `m_Level` 1.
  for (const FragmentData& piece : FragmentData::Datas())
    if (CueData::GetCueDataById(piece.m_CueId)->m_Level - 1 == boxId) pieces.push_back(piece.m_Id);
  // A reference, so that the reset below changes the account's state and the choice applies to one
  // box only.
  int& chosen = account.state<NextPiece>().id;
  // A chosen piece is used even if its cue belongs to another class of box.
  const int id = chosen >= 0 ? chosen : pieces.at(size_t(server.Random(int(pieces.size()))));
  chosen = -1;
  const CCItem item = GiveCuePiece(server, account, id);
  *answer.mutable_item() = item;
  // A player who needs no more pieces of this cue gets another item instead.
  if (item.type() != Var::ITEM_TYPE_FRAGMENT) answer.set_result(Var::RESULT_OK_INSTEAD);

  // Both limits are possible amounts of coins: from 100 to 200, `Random(101)` adds 0 to 100.
  const BoxData& box = *BoxData::GetBoxDataById(boxId);
  *answer.add_items() = GiveBonus(account, kNoVipBonus, Var::ITEM_TYPE_COIN, 0,
                                  box.m_MinChips + server.Random(box.m_MaxChips - box.m_MinChips + 1));
  // `m_SpinProb` is a percentage.
  if (server.Random(100) < box.m_SpinProb)
    *answer.add_items() = GiveBonus(account, kNoVipBonus, Var::ITEM_TYPE_PLAY_SPIN, 0, 1);
}

int ComposeCue(Account& account, int cueId) {
  constexpr int kPiecesPerCue = 4;
  // Checked first, so that no pieces are spent on a cue that the player already has.
  if (account.Cue(cueId)) return Var::RESULT_ERR_OWNED;
  const int piece = FragmentData::GetFragmentIdByCueId(cueId);
  const int result =
      TakeItems(*account.player.mutable_asset_data()->mutable_fragments(), piece, kPiecesPerCue);
  if (result == Var::RESULT_OK) account.Give(Var::ITEM_TYPE_CUE, cueId, 1);
  return result;
}

}  // namespace

void Shop(TestServer& server) {
  server.AddCommand("piece N", "the player's next box contains this cue piece, 0 to 11",
                    [](const Command& command) {
                      // Clamping also keeps out -1, which would mean that nothing is chosen.
                      command.Player().state<NextPiece>().id =
                          std::clamp(int(command.Number(0)), 0, FragmentData::Datas().size() - 1);
                    });
  server.AddCommand("energy N", "sets the number of shots that the player's cue has left",
                    [](const Command& command) {
                      // Changes only the selected cue, and does nothing if the account doesn't
                      // have it. Negative numbers count as 0, an empty cue.
                      Account& account = command.Player();
                      if (auto* cue = account.Cue(account.player.asset_data().cue_id()))
                        cue->set_left_use_times(std::max(0, int(command.Number(0))));
                    });
  for (const int type : {Var::ITEM_TYPE_CUE, Var::ITEM_TYPE_TABLE, Var::ITEM_TYPE_BOX, Var::ITEM_TYPE_ICON})
    server.AddSale(type, Buy);
  for (const int type : {Var::ITEM_TYPE_COIN, Var::ITEM_TYPE_GEM}) server.AddSale(type, BuyPack);
  server.Answer<CCBuyItemRequest, CCBuyItemResponse>([&server](auto& account, auto& request, auto& answer) {
    answer.set_id(request.id());
    answer.set_type(request.type());
    answer.set_num(request.num());
    // Default contents for the item. `Buy` keeps them, except for the number when a table is
    // bought, while `BuyPack` replaces the whole item.
    answer.mutable_item()->set_id(request.id());
    answer.mutable_item()->set_type(request.type());
    answer.mutable_item()->set_num(request.num());
    // `result` must be set last: for a repeated payment, SellForMoney replaces the whole answer.
    const int result = IsForMoney(request.type()) ? SellForMoney(server, account, request, answer)
                                                  : server.Sell(account, request, answer);
    answer.set_result(result);
    // A repeated payment has the result RESULT_ERR_CONSUMED here, so listeners hear of each paid
    // purchase once.
    if (answer.result() == Var::RESULT_OK)
      server.Raise(ItemBought{account, request.type(), request.id(), request.num()});
  });

  server.Answer<CCOpenBoxRequest, CCOpenBoxResponse>([&server](auto& account, auto& request, auto& answer) {
    answer.set_box_id(request.box_id());
    // Must be set before `OpenBox`, which may change it to RESULT_OK_INSTEAD.
    answer.set_result(TakeItems(*account.player.mutable_asset_data()->mutable_boxes(), request.box_id(), 1));
    if (answer.result() != Var::RESULT_OK) return;
    OpenBox(server, account, request.box_id(), answer);
  });

  server.Answer<CCComposeCueRequest, CCComposeCueResponse>([](auto& account, auto& request, auto& answer) {
    answer.set_cue_id(request.cue_id());
    answer.set_result(ComposeCue(account, request.cue_id()));
  });
  const auto recharge = [](auto& account, auto& request, auto& answer) {
    answer.set_cueid(request.cueid());
    answer.set_operate_type(request.operate_type());
    answer.set_result(RechargeCue(account, request));
  };
  server.Answer<CCCueChargeRequest, CCCueChargeResponse>(recharge);
  server.Answer<CCUpgradeCueRequest, CCUpgradeCueResponse>([](auto& account, auto& request, auto& answer) {
    answer.set_cue_id(request.cue_id());
    answer.set_result(UpgradeCue(account, request.cue_id()));
  });

  // Both selections arrive in the same message type; the code tells them apart. Selecting
  // something that the player doesn't own changes nothing.
  constexpr int kSelectCueCode = 14, kSelectTableCode = 46;
  server.Handle<CCUpdatePlayerRequest>(kSelectCueCode, [](auto& account, auto& request) {
    if (Owns(account, Var::ITEM_TYPE_CUE, request.index()))
      account.player.mutable_asset_data()->set_cue_id(request.index());
  });
  server.Handle<CCUpdatePlayerRequest>(kSelectTableCode, [](auto& account, auto& request) {
    if (Owns(account, Var::ITEM_TYPE_TABLE, request.index()))
      account.player.mutable_asset_data()->set_table_id(request.index());
  });
}
