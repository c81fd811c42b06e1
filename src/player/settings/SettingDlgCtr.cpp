#include "player/settings/SettingDlgCtr.h"

#include "core/sound/MenuSceneMusicManager.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "dialogs/notices/VersionUpdateDlgs.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/account/FacebookAccount.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
SettingData& Settings() { return GameData::Instance().settingData; }
}  // namespace

void SettingDlgCtr::Create() {
  DlgPanel::Create();
  Bind(*musicBtn, &SettingData::musicOn, &SettingDlgCtr::OnMusic);
  Bind(*soundBtn, &SettingData::soundOn);
  Bind(*vibrateBtn, &SettingData::vibratingOn);
  Bind(*notifyBtn, &SettingData::notificationOn, &SettingDlgCtr::OnNotification);
  Bind(*tapToAimBtn, &SettingData::IsTapToAim);
  Bind(*disableChatBtn, &SettingData::DisableChat);
  Bind(*disableGuideLineBtn, &SettingData::DisableGuideLineInOffline);
  Bind(*allowAddAsFriendBtn, &SettingData::AllowAddAsFriend, &SettingDlgCtr::SendFriendOptions);
  Bind(*showOnlineStatusBtn, &SettingData::ShowOnlineStatusToFriends, &SettingDlgCtr::SendFriendOptions);

  // When the player selects a toggle of a group, the others switch off and report a change, too. Only the
  // selected toggle may set the value.
  const auto connectChoice = [this](Toggle& button, auto set) {
    button.onChange.connect(*this, [set](bool on) {
      if (on) set();
    });
  };
  connectChoice(*cueSensitiveSlowBtn, [] { Settings().cueSensitiveLevel = 0; });
  connectChoice(*cueSensitiveNormalBtn, [] { Settings().cueSensitiveLevel = 1; });
  connectChoice(*cueSensitiveFastBtn, [] { Settings().cueSensitiveLevel = 2; });
  connectChoice(*powerBarLeftBtn, [this] { SetPowerBar(true); });
  connectChoice(*powerBarRightBtn, [this] { SetPowerBar(false); });
}

void SettingDlgCtr::Bind(Toggle& button, bool SettingData::*setting, void (SettingDlgCtr::*onChanged)()) {
  switches_.emplace_back(&button, setting);
  button.onChange.connect(*this, [this, setting, onChanged](bool on) {
    Settings().*setting = on;
    if (onChanged) (this->*onChanged)();
  });
}

// ---- showing

void SettingDlgCtr::Init() {
  UpdateUI();
  list->reset();
}

void SettingDlgCtr::OnClose() {
  isClosing_ = true;
  DlgPanel::OnClose();
  isClosing_ = false;
}

bool SettingDlgCtr::IOnBackHide() {
  if (creditsContent->activeSelf() && !isClosing_) return ShowCredits(false), false;
  HideOut(0.5f);
  return true;
}

void SettingDlgCtr::UpdateUI() {
  ShowCredits(false);
  Refresh();
}

void SettingDlgCtr::Refresh() {
  UpdateUI_BtnState();
  UpdateBtns();
}

void SettingDlgCtr::UpdateBtns() {
  const SettingData& settings = Settings();
  for (const auto& [button, setting] : switches_) button->set(settings.*setting, false);
  cueSensitiveSlowBtn->set(settings.cueSensitiveLevel == 0, false);
  cueSensitiveNormalBtn->set(settings.cueSensitiveLevel == 1, false);
  cueSensitiveFastBtn->set(settings.cueSensitiveLevel == 2, false);
  powerBarLeftBtn->set(settings.IsPowerBarLeft, false);
  powerBarRightBtn->set(!settings.IsPowerBarLeft, false);
}

void SettingDlgCtr::UpdateUI_BtnState() {
  const bool inMenu = GameMgr::Instance().IsInMenu();
  const bool linked = GameData::Instance().playerData.other_data.linkFacebookState;
  connFacebookLabel->setText(linked ? "Connected" : Dsp::CONNECT);
  disconnectBtn->setActive(linked && inMenu);
  newsBtn->setActive(VersionUpdateRomoteDlgCtr::IsMainTexAvailable());
  privacyBtn->setActive(Platform::HasPage(Platform::Page::PrivacyPolicy));
  termsBtn->setActive(Platform::HasPage(Platform::Page::TermsOfService));
  shareBtn->setActive(Platform::HasPage(Platform::Page::Share));
  connFacebookBtn->node().setActive(linked || Platform::CanFacebook());
  connFacebookBtn->setClickable(inMenu && !linked && !GameData::Instance().netData.playOnOffline);
  tutorial_Btn->setClickable(inMenu);
  support_Btn->setClickable(inMenu);
  deleteAccountBtn->setClickable(inMenu);
  const NetMgr& net = NetMgr::Instance();
  const bool frozen = net.IsFreezed && TimeUtil::Timestamp2LocalDateTime(
                                           TimeUtil::CurrentTimeMills_Server()) < net.CancelFreezeTime;
  supportLabel->setText(frozen ? "Appeal" : "Support");
}

void SettingDlgCtr::OnShare() { Platform::TwitterShare(); }
void SettingDlgCtr::ViewVersionNew() { DlgPanelCtr::Open<VersionUpdateRomoteDlgCtr>(false, 0.4f); }

void SettingDlgCtr::ShowCredits(bool shown) {
  creditsContent->setActive(shown);
  commonContent->setActive(!shown);  // not SetItemVisible: it would also show hidden parts
  scrollBarObj->setActive(!shown);
}

// ---- settings with an immediate effect

void SettingDlgCtr::OnMusic() {
  if (!Settings().musicOn)
    MenuSceneMusicManager::Instance().PauseMusic();
  else if (GameMgr::Instance().IsInMenu())
    MenuSceneMusicManager::Instance().PlayMusic();
}

void SettingDlgCtr::OnNotification() {
  if (!Settings().notificationOn) Platform::cancleAllNotification();
}

void SettingDlgCtr::SendFriendOptions() { NetMgr::Instance().ChangeSetting(); }

void SettingDlgCtr::SetPowerBar(bool left) {
  Settings().IsPowerBarLeft = left;
  SettingData::onPowerBarSideChanged.Invoke();
}

// ---- buttons that lead to other screens

void SettingDlgCtr::CloseAndOpen(ScreenName screen) {
  callBack_HideOver = [screen] { MenuLink::Open(screen); };
  OnClose();
}

void SettingDlgCtr::OnFacebook() { FacebookAccount::Connect(); }
void SettingDlgCtr::OnDisconnect() { FacebookAccount::Disconnect(); }
void SettingDlgCtr::OnDeleteAccount() { MenuLink::Open("delete account"); }
void SettingDlgCtr::OnPrivacyPolicy() { Platform::ShowPrivacyPolicy(); }
void SettingDlgCtr::OnTermsOfService() { Platform::ShowTermsOfService(); }
