#include "shop/cues/CueDurabilityDlgCtr.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "net/DealMgr.h"
#include "shop/ShopPanelCtr.h"
#include "shop/cues/CueItem.h"
#include "ui/SpriteName.h"

void CueDurabilityDlgCtr::Create() {
  DlgPanel::Create();
  recharge->onClick.connect(*this, [this] {
    CloseThen([](int cueId) {
      DealMgr& deals = DealMgr::Instance();
      const CueData& cue = *CueData::GetCueDataById(cueId);
      if (cue.IsFullDurability()) return;
      if (deals.IsCoinEnough(cue.m_Charge)) return deals.CueChargeRequest(cueId, Var::CUE_OPERATE_CHARGE);
      Flurry::LogStoreOpened(Flurry::CHARGESOURCE_CUE);  // `IsCoinEnough` has opened the store
    });
  });
  always->onClick.connect(*this, [this] {
    CloseThen([](int cueId) { DealMgr::Instance().CueChargeRequest(cueId, Var::CUE_OPERATE_OPEN_CHARGE); });
  });
  store->onClick.connect(*this, [this] { CloseThen([](int) { ShopPanelCtr::Open(/*showCue=*/true); }); });
}

void CueDurabilityDlgCtr::Init() {
  const CueData& cue = *CueData::GetCueDataById(GameData::Instance().playerData.cue_id);
  SpriteName::SetCueSprite(picture, cue.m_Id);
  picture->setGrey(true);
  energy->setText(fmt::format("0/{}", std::max(cue.m_Durability, 0)));
  charge->setText(StrUtil::GetNumWithComma(cue.m_Charge));
  energyAtStart_ = GameData::Instance().assetData.GetDurability(cue);
  ShowCueStats(charged, cue);
  // The values "without energy" are those of the first cue without upgrades. Only this dialog uses them: in a
  // match, a cue keeps its values when its energy runs out.
  ShowCueStats(empty, *CueData::Datas().At(0), /*level=*/0);
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

/// Closes the dialog when the cue has got energy, because the answer to an earlier recharge was late. The
/// player must not pay again.
void CueDurabilityDlgCtr::Refresh() {
  const CueData& cue = *CueData::GetCueDataById(GameData::Instance().playerData.cue_id);
  if (!IsHiding() && GameData::Instance().assetData.GetDurability(cue) > energyAtStart_) OnClose();
}

void CueDurabilityDlgCtr::CloseThen(std::function<void(int cueId)> action) {
  callBack_HideOver = [action = std::move(action)] { action(GameData::Instance().playerData.cue_id); };
  OnClose();
}
