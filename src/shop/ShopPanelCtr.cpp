#include "shop/ShopPanelCtr.h"

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/host/DlgPanelCtr.h"

void ShopPanelCtr::Open() {
  SceneCtr* scene = GameMgr::Exists() ? GameMgr::Instance().StackScene() : nullptr;
  if (!scene || scene->CanNextPanelShow()) DlgPanelCtr::Open<ShopPanelCtr>(0.5f);
}

void ShopPanelCtr::Init() {
  UpdateUI_Label();
  cues->Show();
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
}

void ShopPanelCtr::Refresh() {
  UpdateUI_Label();
  cues->Refresh();
}

void ShopPanelCtr::UpdateUI_Label() {
  const PlayerData& player = GameData::Instance().playerData;
  coins->setText(StrUtil::GetNumWithComma(player.coin));
  gems->setText(StrUtil::GetNumWithComma(player.gem));
  pieces->setText(StrUtil::GetNumWithComma(player.cuePieceNum));
}
