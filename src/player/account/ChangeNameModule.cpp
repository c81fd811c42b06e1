/*
 * Adapts the player's name after a Facebook link. The connect event only sets a flag, and the next
 * login success uses it up, so the connect event must come first and ordinary logins leave the
 * name alone. Every change goes through `Rename`, which updates the local record, the server and
 * the visible UI.
 */
#include "player/account/ChangeNameModule.h"

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "data/GameData.h"
#include "data/records/PlayerBasicInfo.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "net/DealMgr.h"
#include "player/profile/ChangeNameDlgCtr.h"
#include "ui/GameMgr.h"
#include "ui/UIMsgBox.h"
#include "ui/host/UIMgr2D.h"

void ChangeNameModule::Rename(const std::string& name) {
  GameData::Instance().playerData.name = name;
  DealMgr::Instance().ChangeName(name);
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();
}

void ChangeNameModule::Create(const Args& args) {
  BusinessModule::Create(args);
  GlobalEvent::onFacebookConnected.AddListener(*this, [this] { hasConnectedFacebook_ = true; });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { OnLoginSuccess(); });
}

bool ChangeNameModule::CanChangeName(std::string_view srcName) {
  // The first test rejects both "" and "   ". The second works on bytes, so a name with an
  // accented letter in UTF-8 fails.
  return srcName.find_first_not_of(' ') != srcName.npos && std::ranges::all_of(srcName, [](char c) {
           return c == ' ' || (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
         });
}

void ChangeNameModule::OnLoginSuccess() {
  constexpr std::string_view kGuest = "guest", kFacebook = "FB";
  // Reads and clears the flag in one step, so one link renames once.
  if (!std::exchange(hasConnectedFacebook_, false)) return;
  GameData& data = GameData::Instance();
  std::string name = data.playerData.name;
  // Replaces each match, case-sensitively, and continues behind the inserted text: "guest12"
  // becomes "FB12", while "Guest12" stays.
  for (size_t position = 0; (position = name.find(kGuest, position)) != name.npos;
       position += kFacebook.size())
    name.replace(position, kGuest.size(), kFacebook);
  Rename(name);

  const std::string& facebookName = data.FacebookPlayer.FacebookName;
  if (!data.settingData.IsTutorialOver()) {
    // The check lets only single-byte characters through, so the cut can't split one.
    if (CanChangeName(facebookName)) Rename(facebookName.substr(0, ChangeNameDlgCtr::kMaxLength));
  } else if (GameMgr::Exists() && GameMgr::Instance().IsInMenu() && !facebookName.empty() &&
             facebookName != name) {
    OfferFacebookName(facebookName);
  }
}

void ChangeNameModule::OfferFacebookName(const std::string& name) {
  UIAPI::ShowMsgBox("Change Your Name",
                    "You are connected to Facebook. Do you want to use your Facebook name?\n(English letters "
                    "and digits only)",
                    "Yes|No", [name](int button) {
                      // The index follows the order of the labels in "Yes|No".
                      constexpr int kYes = 0;
                      if (button == kYes) DlgPanelCtr::Open<ChangeNameDlgCtr>(/*duration=*/0.5f, name);
                    });
}
