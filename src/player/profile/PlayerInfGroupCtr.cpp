/*
 * Fills this player's own profile page and opens the dialogs that belong to its buttons. `Init`
 * shows the stored record immediately and then requests a new one. The answer only triggers
 * `Refresh`, which reads everything from the game data again.
 */
#include "player/profile/PlayerInfGroupCtr.h"

#include "data/GameData.h"
#include "data/downloads/VersionMgr.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "net/NetMgr.h"
#include "player/profile/AvatarIconItemDlgCtr.h"
#include "player/profile/ChangeNameDlgCtr.h"
#include "player/profile/CountryDlgs.h"
#include "player/profile/CreditModule.h"
#include "player/profile/CreditView.h"
#include "proto/player.h"
#include "ui/effects/PointingHand.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
PlayerData& Self() { return GameData::Instance().playerData; }
}  // namespace

void PlayerInfGroupCtr::Create() {
  SlideScreen::Create();
  camera->onClick.connect(*this, [this] { OnChangeIcon(); });
  rename->onClick.connect(*this, [] { DlgPanelCtr::Open<ChangeNameDlgCtr>(0.5f, ""); });
  changeCountryBtn->onClick.connect(*this, [] { DlgPanelCtr::Open<ChangeCountryDlgCtr>(0.4f); });
  credit->onClick.connect(*this, [] { DlgPanelCtr::Open<CreditInfoDlgCtr>(0.5f); });
  NetMgr::Instance().messages.On<CCGetPlayerDataResponse>(*this, [this](auto& answer) {
    if (M_IsVisible() && answer.type() == NetMgr::kSelf) Refresh();
  });
}

void PlayerInfGroupCtr::Init() {
  const bool canServerChangeCountry = VersionMgr::IsServerAtLeast("1.3.1");
  // Offered only while the player still has the one change of country, and only if the server is
  // at least version 1.3.1.
  changeCountryBtn->node().setActive(!Self().other_data.countryChanged && canServerChangeCountry);
  changeCountrySuccess->setActive(false);
  const SettingData& settings = GameData::Instance().settingData;
  // The hand points at the camera from the end of the tutorial until the player first taps to
  // change the avatar.
  PointingHand::SetVisible(camera->node(), settings.IsTutorialOver() && !settings.tutorialChangeAvatored2,
                           /*fromAbove=*/true);
  body->Show(Self(), GameData::Instance().assetData);
  body->avatar->OnClick = [this] { OnChangeIcon(); };
  body->avatar->SetEnabled(/*isEnabled=*/true, /*clickEnabled=*/true);
  Refresh();
  NetMgr::Instance().GetPlayerData(Self().id, NetMgr::kSelf, Self().name);
}

void PlayerInfGroupCtr::Refresh() {
  OtherStatisData& texts = Self().GetOtherStatisData();
  // Comes first, because the labels below take their texts from this object.
  texts.UpdateSelf();
  body->UpdateUI();
  cues->setText(texts.cueNum);
  avatars->setText(texts.avatarNum);
  creditNum->setText(CreditModule::GetCreditLevel());
}

void PlayerInfGroupCtr::OnChangeIcon() {
  // Set by the tap itself, so the hand doesn't come back even if the player closes the dialog
  // without choosing an avatar.
  GameData::Instance().settingData.tutorialChangeAvatored2 = true;
  PointingHand::SetVisible(camera->node(), false);
  DlgPanelCtr::Open<AvatarIconItemDlgCtr>(0.5f);
}

void PlayerInfGroupCtr::ShowChangeCountrySuccess() {
  body->UpdateUI();
  // `Refresh` doesn't touch this button, so it is replaced by the check mark here, without waiting
  // for the next `Init`.
  changeCountryBtn->node().setActive(false);
  changeCountrySuccess->setActive(true);
}
