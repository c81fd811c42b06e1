#include "server/core/Bonus.h"

#include <algorithm>
#include <cmath>

#include "core/values/Var.h"
#include "data/tables/items/FragmentData.h"
#include "data/tables/offers/VipBonusData.h"
#include "server/core/TestServer.h"

namespace {
constexpr int kGrowing[] = {Var::ITEM_TYPE_COIN, Var::ITEM_TYPE_GEM, Var::ITEM_TYPE_CUE_FRAG_COIN,
                            Var::ITEM_TYPE_HAMPER_COIN};
constexpr int kPieces = 4;  // number of pieces that make a cue

CCItem Told(int type, int id, int64_t num, int64_t before, float factor) {
  CCItem item;
  item.set_type(type);
  item.set_id(id);
  item.set_num(int32_t(num));
  item.set_pre_num(int32_t(before));
  item.set_vip_bet(factor);
  return item;
}
}  // namespace

CCItem GiveBonus(Account& account, int bonus, int type, int id, int64_t num) {
  const auto& vip = account.player.vip_data();
  const bool grows =
      bonus >= 0 && std::find(std::begin(kGrowing), std::end(kGrowing), type) != std::end(kGrowing);
  const float factor = grows ? VipBonusData::GetVipFactor(bonus, vip.lv(), vip.exp()) : 1;
  // The factor is an inexact float: calculate in hundredths, so that halves are always rounded up
  const int64_t given = (num * std::llround(double(factor) * 100) + 50) / 100;
  account.Give(type, id, given);
  return Told(type, id, given, num, given > num ? factor : 0);
}

CCItem GiveCuePiece(TestServer& server, Account& account, int id) {
  const FragmentData& piece = *FragmentData::Datas().At(id);
  const auto& has = account.player.asset_data().fragments();
  const bool isSpare = account.Cue(piece.m_CueId) || std::any_of(has.begin(), has.end(), [id](auto& own) {
                         return own.id() == id && own.num() >= kPieces;
                       });
  const int instead = piece.m_insteadMin + server.Random(piece.m_insteadMax - piece.m_insteadMin + 1);
  return isSpare ? GiveBonus(account, -1, piece.m_insteadType, id, instead)
                 : GiveBonus(account, -1, Var::ITEM_TYPE_FRAGMENT, id, 1);
}

CCItem GiveVipPoints(Account& account, int64_t points) {
  auto& vip = *account.player.mutable_vip_data();
  vip.set_exp(int32_t(std::clamp<int64_t>(vip.exp() + points, 0, INT32_MAX)));
  vip.set_lv(int32_t(std::upper_bound(std::begin(VipBonusData::kPointsForCard),
                                      std::end(VipBonusData::kPointsForCard), vip.exp()) -
                     std::begin(VipBonusData::kPointsForCard)));
  return Told(Var::ITEM_TYPE_INVALID, 0, points, points, 0);
}
