#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/events/ActivityData.h"
#include "data/tables/offers/SlotData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/house/Activity.h"

// The prize wheels: the free one, a festival's, and the one that takes gems.

namespace {

struct WheelState {
  int64_t day = -1;  ///< whose free spins have been given, by the house's clock
  SAVED(WheelState, day)
};

/// By order: where the player's next turn ends.
struct NextPrize {
  int row = -1;
};

template <class Row>
std::vector<const SlotData*> All() {
  std::vector<const SlotData*> rows;
  for (const Row& row : Row::Datas()) rows.push_back(&row);
  return rows;
}
std::vector<const SlotData*> FieldsOf(int wheel) {
  return wheel == Var::SPIN_TYPE_FREE  ? All<SlotData>()
         : wheel == Var::SPIN_TYPE_PAY ? All<SlotPayData>()
                                       : All<SlotFestivalData>();
}

/// The free wheel and a festival's take a spin, the third takes gems.
int Pay(Account& account, int wheel) {
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::SLOT_PRICETYPE, Var::SLOT_PRICE);
  auto& assets = *account.player.mutable_asset_data();
  const bool isFree = wheel == Var::SPIN_TYPE_FREE;
  const int spins = isFree ? assets.free_spin_times() : assets.festival_spin_times();
  if (spins < 1) return Var::RESULT_ERR_METRAIL_NOT_EH;
  isFree ? assets.set_free_spin_times(spins - 1) : assets.set_festival_spin_times(spins - 1);
  return Var::RESULT_OK;
}

/// Notes the turn. True for the free one that never wins little: the last of each round.
bool Count(Account& account, int wheel) {
  auto& other = *account.player.mutable_other_data();
  if (wheel == Var::SPIN_TYPE_PAY) other.set_play_pay_spin_times(other.play_pay_spin_times() + 1);
  if (wheel == Var::SPIN_TYPE_FESTIVAL)
    other.set_play_festival_spin_times(other.play_festival_spin_times() + 1);
  if (wheel != Var::SPIN_TYPE_FREE) return false;
  const int turns = other.play_free_spin_times() + 1,
            round = ServerConfigureData::FREE_SPIN_SPECIAL_OFFER_INTERVAL;
  other.set_play_free_spin_times(turns);
  return round > 0 && turns % round == 0;
}

int Draw(House& house, Account& account, const std::vector<const SlotData*>& fields, bool isGood) {
  if (const int ordered = std::exchange(account.state<NextPrize>().row, -1); ordered >= 0)
    return std::min(ordered, int(fields.size()) - 1);
  const auto chance = [isGood](const SlotData* field) {
    return isGood && field->m_level == 0 ? 0.0f : field->m_Probability;
  };
  float all = 0;
  for (const auto* field : fields) all += chance(field);
  float drawn = all * float(house.Random(1 << 24)) / float(1 << 24);
  int row = 0, last = 0;
  for (; row < int(fields.size()); ++row) {
    if (chance(fields[size_t(row)]) <= 0) continue;
    last = row;
    if ((drawn -= chance(fields[size_t(row)])) < 0) break;
  }
  return last;
}

void Turn(House& house, Account& account, const CCSpinRequest& request, CCSpinResponse& answer) {
  const int wheel = request.type();
  answer.set_type(wheel);
  const auto fields = FieldsOf(wheel);
  const bool isWheel = wheel >= Var::SPIN_TYPE_FREE && wheel <= Var::SPIN_TYPE_FESTIVAL && !fields.empty();
  answer.set_result(isWheel ? Pay(account, wheel) : int(Var::RESULT_ERR_INVALID));
  if (answer.result() != Var::RESULT_OK) return;

  const int row = Draw(house, account, fields, Count(account, wheel));
  const SlotData& prize = *fields[size_t(row)];
  answer.set_id(row);
  if (prize.m_Type == Var::ITEM_TYPE_FRAGMENT) {
    *answer.mutable_item() = GiftPiece(house, account, prize.m_SubId);
    if (answer.item().type() != Var::ITEM_TYPE_FRAGMENT) answer.set_result(Var::RESULT_OK_INSTEAD);
  } else {
    *answer.mutable_item() =
        Gift(account, Var::VIP_BONUS_ID_SPIN_PRIZE, prize.m_Type, prize.m_SubId, prize.m_Num);
  }
  house.Raise(Spun{account, wheel});
}

/// Each day that one comes brings a spin, with a good VIP card several.
void GiveDailySpins(const House& house, Account& account) {
  auto& day = account.state<WheelState>().day;
  if (std::exchange(day, house.clock.Day()) == house.clock.Day()) return;
  const auto& vip = account.player.vip_data();
  account.Give(Var::ITEM_TYPE_PLAY_SPIN, 0,
               int64_t(VipBonusData::GetVipFactor(Var::VIP_BONUS_ID_DAILY_FREE_SPIN, vip.lv(), vip.exp())));
}

}  // namespace

void Wheel(House& house) {
  house.Answer<CCSpinRequest, CCSpinResponse>(37, 307, [&house](auto& account, auto& request, auto& answer) {
    Turn(house, account, request, answer);
  });
  house.on<NewAccount>(
      [&house](NewAccount& made) { made.account.state<WheelState>().day = house.clock.Day(); });
  house.on<LoggedIn>([&house](LoggedIn& login) { GiveDailySpins(house, login.account); });

  house.Obeys("spins N", "the player has so many free spins", [](const Order& order) {
    order.Player().player.mutable_asset_data()->set_free_spin_times(int32_t(order.Number(0)));
  });
  house.Obeys("prize N", "the player's next turn of the wheel ends on this row of its table",
              [](const Order& order) { order.Player().state<NextPrize>().row = int(order.Number(0)); });
}
