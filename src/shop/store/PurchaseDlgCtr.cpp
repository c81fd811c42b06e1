/*
 * Fills the store dialog for one kind of goods and starts the payments. `Refresh` turns the
 * dialog's `id` into six consecutive pack numbers and has each `PurchaseItem` look up its amount,
 * bonus and price. What the items find out about their prices then decides whether the dialog
 * shows the VIP bonus or the notice. A click on an item passes its pack and product id to
 * `DealMgr`.
 */
#include "shop/store/PurchaseDlgCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/PurchaseItemData.h"
#include "data/tables/offers/VipBonusData.h"
#include "engine/input/Touch.h"
#include "net/DealMgr.h"
#include "offers/vip/VipDlgs.h"
#include "platform/Payment.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/inf/InfPanelCtr.h"

namespace {
// Pack 8, for example, is of kind 8 / 6 = 1 and has the index 8 % 6 = 2: the third pack of gems.
constexpr int kPacksPerKind = 6;
/// Returns the product id in the device's store.
std::string ProductOf(int pack) {
  // The price is part of the id, so a new price in the data table also means another product in
  // the store. A pack without a row gets an empty id.
  const auto* row = PurchaseItemData::GetPurchaseItemDataById(pack);
  return row ? fmt::format("pack_{}_{}", pack, row->m_Price) : "";
}
}  // namespace

void PurchaseItem::Create() {
  node().get<Button>()->onClick.connect(*this, [this] {
    touch().ignoreOutdatedClicks(node());  // a double tap must not start two payments
    DealMgr::Instance().BuyForMoney(pack_ / kPacksPerKind, pack_, ProductOf(pack_));
  });
}

void PurchaseItem::UpdateUI(int pack) {
  pack_ = pack;
  const auto* row = PurchaseItemData::GetPurchaseItemDataById(pack);
  if (!row) return;
  // Kind 0: coins, 1: gems. The VIP bonuses for these packs have the same ids.
  const int index = pack % kPacksPerKind, kind = pack / kPacksPerKind;
  const VipData& vip = GameData::Instance().playerData.vipData;
  const float factor = VipBonusData::GetPlayerBonusRatio(kind, vip.level, vip.exp);
  icon->setSprite(fmt::format("items:{}{}", kind == 0 ? "Coin_icon" : "Gem_icon", index));
  result->setText(StrUtil::GetNumWithComma(VipBonusData::WithFactor(row->m_Num, factor)));
  calculation->setText(StrUtil::GetNumWithComma(row->m_Num) + " x " +
                       VipBonusData::FactorText(factor).substr(1));  // "x1.5" without the "x"
  // Without a bonus, the calculation would only repeat the amount.
  SetItemVisible(calculation, factor > 1);
  points->setText("+" + StrUtil::GetNumWithComma(VipBonusData::kPackPoints[index]));

  SetItemVisible(noAdverts, Platform::AdsEnabled() && index > 0);

  // An empty price means that the pack can't be bought, either because there is no store or
  // because the store doesn't offer the product. The button is then disabled.
  const std::string cost = Payment::Current() ? Payment::Current()->PriceOf(ProductOf(pack)) : "";
  isSold_ = !cost.empty();
  price->setText(cost);
  SetItemVisible(priceBack, isSold_);
  node().get<Button>()->setClickable(isSold_);
  UpdateUI_Festival();
}

void PurchaseItem::UpdateUI_Festival() {
  const int coins = festivalCoinsOf(pack_);
  festival->setActive(coins > 0);
  festivalCoins->setText("+" + StrUtil::GetNumWithComma(coins));
}

// ---- the dialog

void PurchaseDlgCtr::Create() {
  DlgPanel::Create();
  videoBtn->onClick.connect(*this, [] { OnVideo(); });
  // The listener stays registered while the dialog is hidden, hence the check.
  VipLevelUpDlgCtr::onOpenPrivileges.AddListener(*this, [this] {
    if (M_IsVisible()) OnClose();
  });
}

void PurchaseDlgCtr::Init() {
  Refresh();
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void PurchaseDlgCtr::Refresh() {
  for (int i = 0; i < kPacksPerKind; ++i) items[size_t(i)]->UpdateUI(id * kPacksPerKind + i);
  // Must follow the loop above, because `IsSold` returns what the last `UpdateUI` has found.
  const bool isAnythingSold = std::ranges::any_of(items, [](auto& item) { return item->IsSold(); });
  SetItemVisible(vip.get(), isAnythingSold);
  SetItemVisible(notSold.get(), !isAnythingSold);
  vipBadge->UpdateUi(id);
  const VipData& vipData = GameData::Instance().playerData.vipData;
  // The packs of this dialog are all of the kind `id`, so one factor holds for all six.
  const bool hasBonus = VipBonusData::GetPlayerBonusRatio(id, vipData.level, vipData.exp) > 1;
  vip->find("text")->get<Label>()->setText(hasBonus ? "in every pack" : "with your next VIP card");
  SetItemVisible(&videoBtn->node(), Platform::IsVersionValid_PlayVideo());
  videoBtn->setClickable(!GameData::Instance().netData.playOnOffline);
}

void PurchaseDlgCtr::OnVideo() {
  if (!GameMgr::Exists()) return;
  if (!GameMgr::Instance().IsInPlay()) return GameMgr::Instance().PlayVideo(Platform::isVideoAvailable());
  if (auto* tips = InfPanelCtr::Instance()) tips->ShowGameTip(Dsp::CANNOT_WATCHVIDEO_IN_PLAYING);
}
