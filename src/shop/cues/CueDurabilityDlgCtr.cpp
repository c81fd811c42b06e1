#include "shop/cues/CueDurabilityDlgCtr.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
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
      if (deals.IsCoinEnough(CueData::GetCueDataById(cueId)->m_Charge))
        return deals.CueChargeRequest(cueId, 0);
      Flurry::LogStoreOpened(Flurry::CHARGESOURCE_CUE);
    });
  });
  always->onClick.connect(
      *this, [this] { CloseThen([](int cueId) { DealMgr::Instance().CueChargeRequest(cueId, 1); }); });
  store->onClick.connect(*this, [this] { CloseThen([](int) { ShopPanelCtr::Open(true); }); });
}

void CueDurabilityDlgCtr::Init() {
  const CueData& cue = *CueData::GetCueDataById(GameData::Instance().playerData.cue_id);
  SpriteName::SetCueSprite(picture, cue.m_Id);
  picture->setGrey(true);
  energy->setText(fmt::format("0/{}", std::max(cue.m_Durability, 0)));
  charge->setText(StrUtil::GetNumWithComma(cue.m_Charge));
  ShowCueStats(charged, cue);
  ShowCueStats(empty, *CueData::Datas().At(0), 0);  // without energy, every cue plays like the first cue
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void CueDurabilityDlgCtr::CloseThen(std::function<void(int cueId)> action) {
  callBack_HideOver = [action = std::move(action)] { action(GameData::Instance().playerData.cue_id); };
  OnClose();
}
