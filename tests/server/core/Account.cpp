/*
 * Changes what a player owns, with the item type choosing where the amount is kept. Coins, gems,
 * cues and other basic items are fields or lists of `player`; types from `ITEM_TYPE_ACTIVITY_MIN`
 * on are counters in a saved state, reached through `Goods`. `Pay` checks the balance before it
 * subtracts, while `Give` adds without a check. `UseCue` wears down a cue in `player` and calls
 * `Pay` for the recharge.
 */
#include "server/core/Account.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/items/CueData.h"

using namespace com::halvorine::proto;

namespace {

template <class List>
auto& FindOrAdd(List& list, int id) {
  const auto found = std::find_if(list.begin(), list.end(), [id](auto& item) { return item.id() == id; });
  if (found != list.end()) return *found;
  auto& added = *list.Add();
  added.set_id(id);
  return added;
}

template <class List>
void AddOnce(List& list, int id) {
  if (std::find(list.begin(), list.end(), id) == list.end()) list.Add(id);
}

struct ActivityGoods {
  std::map<std::string, int64_t> num;  // amounts by "type%id"
  SAVED(ActivityGoods, num)
};

}  // namespace

// The key for type 1003 and id 2 is "1003%2". A missing key is created with 0, even by a mere
// read. The keys are saved, so amounts stored under another format would no longer be found.
int64_t& Account::Goods(int type, int id) {
  return state<ActivityGoods>().num[std::to_string(type) + "%" + std::to_string(id)];
}

int Account::Pay(int priceType, int64_t price) {
  const auto take = [price](int64_t balance, int errorIfTooLow, auto setBalance) {
    // A negative price is refused, as subtracting it would raise the balance. A price equal to the
    // balance is accepted and leaves 0.
    if (price < 0 || balance < price) return errorIfTooLow;
    setBalance(balance - price);
    return Var::RESULT_OK;
  };
  switch (priceType) {
    case Var::ITEM_TYPE_COIN:
      return take(player.coin(), Var::RESULT_ERR_COIN_NOT_EH,
                  [&](int64_t newBalance) { player.set_coin(newBalance); });
    case Var::ITEM_TYPE_GEM:
      return take(player.gem(), Var::RESULT_ERR_GEM_NOT_EH,
                  [&](int64_t newBalance) { player.set_gem(newBalance); });
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
      return take(player.frag_coin(), Var::RESULT_ERR_METRAIL_NOT_EH,
                  [&](int64_t newBalance) { player.set_frag_coin(newBalance); });
  }
  if (priceType < Var::ITEM_TYPE_ACTIVITY_MIN) return Var::RESULT_ERR_BAD_DATA;
  int64_t& goods = Goods(priceType);
  return take(goods, Var::RESULT_ERR_METRAIL_NOT_EH, [&](int64_t newBalance) { goods = newBalance; });
}

void Account::Give(int type, int id, int64_t num) {
  auto& assets = *player.mutable_asset_data();
  const auto add = [num](auto& entry) { entry.set_num(entry.num() + num); };
  switch (type) {
    case Var::ITEM_TYPE_COIN:
      return player.set_coin(player.coin() + num);
    case Var::ITEM_TYPE_GEM:
      return player.set_gem(player.gem() + num);
    case Var::ITEM_TYPE_PLAY_SPIN:
      return assets.set_free_spin_times(assets.free_spin_times() + num);
    case Var::ITEM_TYPE_FESTIVAL_SPIN:
      return assets.set_festival_spin_times(assets.festival_spin_times() + num);
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
      return player.set_frag_coin(player.frag_coin() + num);
    case Var::ITEM_TYPE_CUE: {
      constexpr int kDefaultDurability = 100;  // if the table of cues is empty
      const auto* data = CueData::GetCueDataById(id);
      // The count is set, not added to: a cue given again is back at full durability, and `num`
      // plays no part.
      return FindOrAdd(*assets.mutable_cues(), id)
          .set_left_use_times(data ? data->m_Durability : kDefaultDurability);
    }
    case Var::ITEM_TYPE_TABLE:
      return FindOrAdd(*assets.mutable_tables(), id).set_left_use_time(-1);  // never expires
    case Var::ITEM_TYPE_BOX:
      return add(FindOrAdd(*assets.mutable_boxes(), id));
    case Var::ITEM_TYPE_FRAGMENT:
      return add(FindOrAdd(*assets.mutable_fragments(), id));
    case Var::ITEM_TYPE_ICON:
      return AddOnce(*assets.mutable_icon_ids(), id);
    case Var::ITEM_TYPE_ICON_FRAME:
      return AddOnce(*assets.mutable_icon_frame_ids(), id);
  }
  if (type >= Var::ITEM_TYPE_ACTIVITY_MIN) Goods(type, id) += num;
}

void Account::UseCue(int id) {
  auto* cue = Cue(id);
  const auto* data = CueData::GetCueDataById(id);
  if (!cue || !data || data->IsPermanent()) return;
  // With 1 shot left, the count falls to 0 and the recharge is tried at once. If the coins don't
  // suffice, it stays at 0, and the next shot tries again.
  cue->set_left_use_times(std::max(0, cue->left_use_times() - 1));
  if (cue->left_use_times() > 0 || !cue->auto_charge()) return;
  if (Pay(Var::ITEM_TYPE_COIN, data->m_Charge) == Var::RESULT_OK) cue->set_left_use_times(data->m_Durability);
}

void Account::Send(int code, const google::protobuf::Message& message) const {
  // The lock keeps the client alive during the call. Without a connection the message is dropped,
  // not queued.
  if (const auto connection = client.lock()) connection->Send(code, message);
}

CCCueData* Account::Cue(int id) {
  for (auto& cue : *player.mutable_asset_data()->mutable_cues())
    if (cue.id() == id) return &cue;
  return nullptr;
}

bool IsNewcomer(const CCPlayer& player) {
  return player.statis_data().win_8() + player.statis_data().win_9() == 0;
}
