#include "core/values/Var.h"
#include "data/tables/offers/SlotData.h"
#include "server/house/House.h"

namespace {

constexpr int kWheelFactor = 2;

/// The free wheel takes a spin, the others what they cost.
int PaySpin(Account& account, int wheel) {
  auto& assets = *account.player.mutable_asset_data();
  if (wheel == Var::SPIN_TYPE_PAY) return account.Pay(Var::SLOT_PRICETYPE, Var::SLOT_PRICE);
  const bool isFree = wheel == Var::SPIN_TYPE_FREE;
  const int spins = isFree ? assets.free_spin_times() : assets.festival_spin_times();
  if (spins < 1) return Var::RESULT_ERR_METRAIL_NOT_EH;
  isFree ? assets.set_free_spin_times(spins - 1) : assets.set_festival_spin_times(spins - 1);
  return Var::RESULT_OK;
}

template <class Wheel>
void Turn(House& house, Account& account, CCSpinResponse& answer) {
  float chance = float(house.Random(1 << 24)) / float(1 << 24);
  int row = 0;
  while (row + 1 < Wheel::Datas().size() && (chance -= Wheel::Datas().At(row)->m_Probability) > 0) ++row;
  const auto& prize = *Wheel::Datas().At(row);
  answer.set_id(row);
  *answer.mutable_item() = Gift(account, kWheelFactor, prize.m_Type, prize.m_SubId, prize.m_Num);
}

}  // namespace

void Wheel(House& house) {
  house.Answer<CCSpinRequest, CCSpinResponse>(37, 307, [&house](auto& account, auto& request, auto& answer) {
    answer.set_type(request.type());
    answer.set_result(PaySpin(account, request.type()));
    if (answer.result() != Var::RESULT_OK) return;
    if (request.type() == Var::SPIN_TYPE_FREE)
      Turn<SlotData>(house, account, answer);
    else if (request.type() == Var::SPIN_TYPE_PAY)
      Turn<SlotPayData>(house, account, answer);
    else
      Turn<SlotFestivalData>(house, account, answer);
    house.Raise(Spun{account, request.type()});
  });
}
