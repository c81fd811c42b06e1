/*
 * Switches one panel between two faces, a progress display and a set of login buttons. The
 * caller's callback is stored when loading finishes, and either login path runs it after saving
 * the "don't ask again" choice. A sample component drives the panel with a timer.
 */
#include "workbench/loading/LoadingPanelCtr.h"

#include <utility>

#include "core/log/Debuger.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "platform/Platform.h"

void LoadingPanelCtr::Show() {
  SetItemVisible(&node(), true);
  view->SetProgress(0);
  view->SetText("");
  ShowLogins(false);
}

// Takes a fraction from 0 to 1 and cuts off decimals: 0.257 shows as 25.
void LoadingPanelCtr::UpdateUI_Progress(float value) { view->SetProgress(int(value * 100)); }

void LoadingPanelCtr::ShowLogins(bool shown) {
  view->loadingBar->node().setActive(!shown);
  view->infoLabel->node().setActive(!shown);
  spinner->setActive(!shown);
  for (Node* login : {facebook.get(), guest.get(), &notAgain->node()}) login->setActive(shown);
}

void LoadingPanelCtr::LoadFinished(std::function<void()> afterLogin) {
  afterLogin_ = std::move(afterLogin);
  notAgain->set(false, /*notify=*/false);
  ShowLogins(true);
}

void LoadingPanelCtr::SaveDoNotAskAgain() {
  GameData::Instance().playerData.guestLoginDoNotAskAgain = notAgain->on;
  GameData::Instance().Save();
}

void LoadingPanelCtr::LoginAsGuest() {
  Debuger::Log("LoadingPanelCtr", "Guest Pressed");
  SaveDoNotAskAgain();
  if (!afterLogin_) return;
  Debuger::Log("LoadingPanelCtr", "Guest Login");
  afterLogin_();
}

void LoadingPanelCtr::LoginWithFacebook() {
  SaveDoNotAskAgain();
  Platform::FacebookLink(/*isLogin=*/true, [panel = Ref(this)](std::string id, std::string token) {
    // The answer arrives through a callback, so the panel is tested before use.
    if (!panel || id.empty()) return;  // the player has not logged in: the buttons stay
    panel->isLinkedAfterLogin = false;
    // The id and token are stored first, so that afterLogin_ can already read them.
    panel->facebookId = std::move(id);
    panel->facebookToken = std::move(token);
    if (panel->afterLogin_) panel->afterLogin_();
  });
}

void LoadingSample::Update(float dt) {
  // Once time_ has reached the limit, this return keeps LoadFinished from being called again.
  if (time_ >= seconds) return;
  time_ += dt;
  if (time_ < seconds) return panel->UpdateUI_Progress(time_ / seconds);
  panel->LoadFinished([this] { panel->Hide(); });
}
