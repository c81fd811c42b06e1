/*
 * Lets the player buy or open one kind of cue box. `UpdateUI` chooses the button from the number
 * of boxes owned, and a click hands its deal to `CloseDialogThen`, so that in the dialog the deal
 * starts after the dialog has gone. `DealMgr` then does the buying or opening.
 */
#include "shop/boxes/CueBoxes.h"

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/BoxData.h"
#include "engine/input/Touch.h"
#include "net/DealMgr.h"
#include "shop/boxes/BoxAnimationCtr.h"
#include "shop/boxes/CueBoxInfDlgCtr.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

void CueBoxItem::Create() {
  buy->onClick.connect(*this, [this] { CloseDialogThen([this] { BuyBox(); }); });
  open->onClick.connect(*this, [this] {
    touch().ignoreOutdatedClicks(open->node());  // the next click opens another box
    // Comes before the dialog closes: if the box has a model, touches are blocked from here on.
    BoxAnimationCtr::ShowWaitingBox(id);
    CloseDialogThen([this] { DealMgr::Instance().OpenBox(id); });
  });
  info->onClick.connect(*this, [this] { DlgPanelCtr::Open<CueBoxInfDlgCtr>(id, /*duration=*/0.5f); });
}

void CueBoxItem::UpdateUI() {
  const BoxData* box = BoxData::GetBoxDataById(id);
  node().setActive(box != nullptr);
  if (!box) return;
  const int num = GameData::Instance().assetData.GetBoxNum(id);
  buy->node().setActive(num < 1);
  open->node().setActive(num > 0);
  owned->setActive(num > 0);
  ownedNum->setText(std::to_string(num));
  priceIcon->setSprite(SpriteName::CurrencyIcon(box->m_PriceType));
  price->setText(StrUtil::GetNumWithComma(box->m_Price));
}

// On the shop's page no `BuyCueBoxDlgCtr` is above the item, so the action runs at once.
void CueBoxItem::CloseDialogThen(std::function<void()> action) {
  auto* dialog = node().above<BuyCueBoxDlgCtr>();
  if (!dialog) return action();
  // Must be set before `OnClose`, which starts the hiding that this callback follows.
  dialog->callBack_HideOver = std::move(action);
  dialog->OnClose();
}

void CueBoxItem::BuyBox() const {
  const BoxData* box = BoxData::GetBoxDataById(id);
  if (!box) return;
  if (DealMgr::Instance().CheckCanBuy(box->m_PriceType, box->m_Price)) return DealMgr::Instance().BuyBox(id);
  Flurry::LogStoreOpened(Flurry::CHARGESOURCE_BOX);  // `CheckCanBuy` has opened the store
}
