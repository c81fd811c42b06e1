/*
 * Connects the toggles of the dialog with the game's one `SettingData` record. `Create` sets up
 * the connections, a change writes to the record at once, and some changes also run a method with
 * a further effect. In the other direction, `UpdateBtns` sets the toggles from the record without
 * triggering these handlers. The record is saved when the dialog closes, not at each change.
 * Closing by button and by back key both pass through `IOnBackHide`, where `isClosing_` tells them
 * apart.
 */
#include "player/settings/SettingDlgCtr.h"

#include "core/sound/MenuSceneMusicManager.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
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
// Returns a reference, so that writing through it changes the game's own record.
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
  // Both friend options share a handler, because the server has to know them too.
  Bind(*allowAddAsFriendBtn, &SettingData::AllowAddAsFriend, &SettingDlgCtr::SendFriendOptions);
  Bind(*showOnlineStatusBtn, &SettingData::ShowOnlineStatusToFriends, &SettingDlgCtr::SendFriendOptions);

  // When the player selects a toggle of a group, `onChange` also runs for the toggle that switches off. Only
  // the selected toggle may set the value.
  const auto connectChoice = [this](Toggle& button, auto set) {
    button.onChange.connect(*this, [set](bool on) {
      if (on) set();
    });
  };
  connectChoice(*cueSensitiveSlowBtn, [] { Settings().cueSensitiveLevel = Var::CUE_SENSITIVE_LEVEL_LOW; });
  connectChoice(*cueSensitiveNormalBtn,
                [] { Settings().cueSensitiveLevel = Var::CUE_SENSITIVE_LEVEL_NORMAL; });
  connectChoice(*cueSensitiveFastBtn, [] { Settings().cueSensitiveLevel = Var::CUE_SENSITIVE_LEVEL_HIGH; });
  connectChoice(*powerBarLeftBtn, [this] { SetPowerBar(/*isLeft=*/true); });
  connectChoice(*powerBarRightBtn, [this] { SetPowerBar(/*isLeft=*/false); });
}

void SettingDlgCtr::Bind(Toggle& button, bool SettingData::*setting, void (SettingDlgCtr::*onChanged)()) {
  // `UpdateBtns` goes through this list, so a toggle that isn't entered here wouldn't show its
  // stored value.
  switches_.emplace_back(&button, setting);
  button.onChange.connect(*this, [this, setting, onChanged](bool on) {
    // The value is stored before the handler runs, because handlers take no argument and read the
    // new value from the settings.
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
  // The base method calls `IOnBackHide`, which would otherwise only leave the credits page and
  // keep the dialog open. The flag is cleared afterwards, so that the back key works as usual when
  // the dialog is shown again.
  isClosing_ = true;
  DlgPanel::OnClose();
  isClosing_ = false;
}

bool SettingDlgCtr::IOnBackHide() {
  if (creditsContent->activeSelf() && !isClosing_) {
    ShowCredits(false);
    // False means that the dialog stays open. Nothing is saved on this path.
    return false;
  }
  GameData::Instance().Save();  // the game may be killed, or the power may fail, before the next save
  HideOut(0.5f);
  return true;
}

void SettingDlgCtr::UpdateUI() {
  ShowCredits(false);
  Refresh();
}

void SettingDlgCtr::Refresh() {
  // Unlike `UpdateUI`, this doesn't touch the credits page, so a refresh while the player reads it
  // won't close it.
  UpdateUI_BtnState();
  UpdateBtns();
}

void SettingDlgCtr::UpdateBtns() {
  const SettingData& settings = Settings();
  // Without `notify` set to false, merely showing the settings would run the handlers and, for
  // example, send the friend options to the server.
  const auto show = [](Toggle& button, bool on) { button.set(on, /*notify=*/false); };
  for (const auto& [button, setting] : switches_) show(*button, settings.*setting);
  show(*cueSensitiveSlowBtn, settings.cueSensitiveLevel == Var::CUE_SENSITIVE_LEVEL_LOW);
  show(*cueSensitiveNormalBtn, settings.cueSensitiveLevel == Var::CUE_SENSITIVE_LEVEL_NORMAL);
  show(*cueSensitiveFastBtn, settings.cueSensitiveLevel == Var::CUE_SENSITIVE_LEVEL_HIGH);
  show(*powerBarLeftBtn, settings.IsPowerBarLeft);
  show(*powerBarRightBtn, !settings.IsPowerBarLeft);
}

void SettingDlgCtr::UpdateUI_BtnState() {
  // The dialog also opens over a match, where the buttons that lead away to other screens must not
  // work.
  const bool inMenu = GameMgr::Instance().IsInMenu();
  const bool linked = GameData::Instance().playerData.other_data.linkFacebookState;
  connFacebookLabel->setText(linked ? "Connected" : Dsp::CONNECT);
  disconnectBtn->setActive(linked && inMenu);
  newsBtn->setActive(VersionUpdateRomoteDlgCtr::IsMainTexAvailable());
  privacyBtn->setActive(Platform::HasPage(Platform::Page::PrivacyPolicy));
  termsBtn->setActive(Platform::HasPage(Platform::Page::TermsOfService));
  shareBtn->setActive(Platform::HasPage(Platform::Page::Share));
  // A linked account keeps its button, which then reads "Connected", even where the platform can't
  // connect to Facebook.
  connFacebookBtn->node().setActive(linked || Platform::CanFacebook());
  // Connecting needs the menu, an account that isn't linked yet and a game that isn't played
  // offline.
  connFacebookBtn->setClickable(inMenu && !linked && !GameData::Instance().netData.playOnOffline);
  tutorial_Btn->setClickable(inMenu);
  support_Btn->setClickable(inMenu);
  deleteAccountBtn->setClickable(inMenu);
  // The flag alone isn't enough, because it may still be set when the freeze has run out. The end
  // is compared with the server's time, not the device's.
  const NetMgr& net = NetMgr::Instance();
  // The server can freeze an account for some time. Its player may appeal.
  const bool frozen = net.IsFreezed && TimeUtil::Timestamp2LocalDateTime(
                                           TimeUtil::CurrentTimeMills_Server()) < net.CancelFreezeTime;
  supportLabel->setText(frozen ? "Appeal" : "Support");
}

void SettingDlgCtr::OnShare() { Platform::TwitterShare(); }
void SettingDlgCtr::ViewVersionNew() {
  DlgPanelCtr::Open<VersionUpdateRomoteDlgCtr>(/*isGotoUpdate=*/false, 0.4f);
}

void SettingDlgCtr::ShowCredits(bool shown) {
  creditsContent->setActive(shown);
  commonContent->setActive(!shown);  // SetItemVisible would also show the hidden buttons in it
  scrollBarObj->setActive(!shown);
}

// ---- settings with an immediate effect

void SettingDlgCtr::OnMusic() {
  // Switching off pauses the music anywhere. Switching on starts it only in the menu; during a
  // match, the setting is just stored.
  if (!Settings().musicOn)
    MenuSceneMusicManager::Instance().PauseMusic();
  else if (GameMgr::Instance().IsInMenu())
    MenuSceneMusicManager::Instance().PlayMusic();
}

void SettingDlgCtr::OnNotification() {
  // Switching off also cancels the notifications that are already scheduled. Switching on needs no
  // action here.
  if (!Settings().notificationOn) Platform::cancleAllNotification();
}

void SettingDlgCtr::SendFriendOptions() { NetMgr::Instance().ChangeSetting(); }

void SettingDlgCtr::SetPowerBar(bool isLeft) {
  // Stored before the event, so that listeners that read the setting find the new side.
  Settings().IsPowerBarLeft = isLeft;
  SettingData::onPowerBarSideChanged.Invoke();
}

// ---- buttons that lead to other screens

void SettingDlgCtr::CloseAndOpen(ScreenName screen) {
  // The callback must be set before `OnClose`. It opens the screen only when this dialog has gone,
  // and holds its own copy of the name because this method has returned by then.
  callBack_HideOver = [screen] { MenuLink::Open(screen); };
  OnClose();
}

void SettingDlgCtr::OnFacebook() { FacebookAccount::Connect(); }
void SettingDlgCtr::OnDisconnect() { FacebookAccount::Disconnect(); }
// Opens on top of the settings, which stay open, unlike the tutorial and the support.
void SettingDlgCtr::OnDeleteAccount() { MenuLink::Open("delete account"); }
void SettingDlgCtr::OnPrivacyPolicy() { Platform::ShowPrivacyPolicy(); }
void SettingDlgCtr::OnTermsOfService() { Platform::ShowTermsOfService(); }
