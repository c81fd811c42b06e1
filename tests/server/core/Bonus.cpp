#include "server/core/Bonus.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/core/TestServer.h"

namespace {
// The types of items to which the VIP factor applies. The hamper coins are called vouchers in the game.
constexpr int kTypesWithFactor[] = {Var::ITEM_TYPE_COIN, Var::ITEM_TYPE_GEM, Var::ITEM_TYPE_CUE_FRAG_COIN,
                                    Var::ITEM_TYPE_HAMPER_COIN};

/// `num` and `numBefore`: with and without the VIP factor. `factor`: 0 if there is none.
CCItem MakeItem(int type, int id, int64_t num, int64_t numBefore, float factor) {
  CCItem item;
  item.set_type(type);
  item.set_id(id);
  item.set_num(int32_t(num));
  item.set_pre_num(int32_t(numBefore));
  item.set_vip_bet(factor);
  return item;
}
}  // namespace

CCItem GiveBonus(Account& account, int vipBonus, int type, int id, int64_t num) {
  const auto& vip = account.player.vip_data();
  const bool hasFactor =
      vipBonus != kNoVipBonus &&
      std::find(std::begin(kTypesWithFactor), std::end(kTypesWithFactor), type) != std::end(kTypesWithFactor);
  const float factor = hasFactor ? VipBonusData::GetPlayerBonusRatio(vipBonus, vip.lv(), vip.exp()) : 1;
  const int64_t given = VipBonusData::WithFactor(num, factor);
  account.Give(type, id, given);
  return MakeItem(type, id, given, num, given > num ? factor : 0);
}

CCItem GiveCuePiece(TestServer& server, Account& account, int id, int64_t num) {
  const FragmentData& piece = *FragmentData::Datas().At(id);
  const auto& ownedPieces = account.player.asset_data().fragments();
  const bool hasAllPieces = std::any_of(ownedPieces.begin(), ownedPieces.end(), [id](auto& owned) {
    return owned.id() == id && owned.num() >= Var::CUE_FRAGMENT_NUM;
  });
  const int insteadNum = piece.m_insteadMin + server.Random(piece.m_insteadMax - piece.m_insteadMin + 1);
  return hasAllPieces || account.Cue(piece.m_CueId)
             ? GiveBonus(account, kNoVipBonus, piece.m_insteadType, id, insteadNum * num)
             : GiveBonus(account, kNoVipBonus, Var::ITEM_TYPE_FRAGMENT, id, num);
}

CCItem GiveVipPoints(Account& account, int64_t points) {
  auto& vip = *account.player.mutable_vip_data();
  vip.set_exp(int32_t(std::clamp<int64_t>(vip.exp() + points, 0, INT32_MAX)));
  // Level 0 is the first card, which needs no points. Each threshold that is reached adds a level.
  vip.set_lv(int32_t(std::upper_bound(std::begin(VipBonusData::kPointsForCard),
                                      std::end(VipBonusData::kPointsForCard), vip.exp()) -
                     std::begin(VipBonusData::kPointsForCard)));
  return MakeItem(Var::ITEM_TYPE_INVALID, 0, points, points, /*factor=*/0);
}
