#include "app/NetScreens.h"

#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/downloads/ResourcesCtr.h"
#include "dialogs/DlgQueue.h"
#include "engine/scene/Scenes.h"
#include "menu/MenuSceneCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/UIMsgBox.h"
#include "ui/host/UIMgr2D.h"
#include "ui/inf/ConnectLoadingCtr.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
/// Opens the dialog for a failed login or connection. The player can try again or play offline.
void OpenConnectDialog(const std::string& text, void (MenuSceneCtr::*onTryAgain)(),
                       void (MenuSceneCtr::*onPlayOffline)()) {
  auto* dialog = DlgPanelCtr::Open<ConnectFailedDlgCtr>(text, /*cancle=*/false);
  if (!dialog) return;
  // The server may refuse the login because the account is frozen. If a message that says so is open, show it
  // in front of this dialog.
  auto* message = DlgPanelCtr::Instance()->getIfLoaded<UIMsgBox>();
  if (NetMgr::Instance().IsFreezed && message && message->IsOpen()) message->ShowIn(0.3f);
  dialog->Delegate_OnTry = [onTryAgain] { (MenuSceneCtr::Instance().*onTryAgain)(); };
  dialog->Delegate_OnOffline = [onPlayOffline] { (MenuSceneCtr::Instance().*onPlayOffline)(); };
}
}  // namespace

void NetScreens::Create() {
  ListenToDealMgr();
  GameData::onSaveStateChanged.AddListener(*this, [this] { WarnUnsaved(); });
  WarnUnsaved();  // saving may have failed before this scene was loaded
  NetMgr& net = NetMgr::Instance();
  const auto overlay = [] { return scenes().first<ConnectLoadingCtr>(); };

  net.onConnecting.AddListener(*this, [overlay](const std::string& text) {
    overlay()->Show(text);
    GameMgr::Instance().M_UIEventEnable(false);
  });
  net.onOfferOffline.AddListener(*this, [overlay] { overlay()->ShowOffLineBtn(); });
  net.onConnectingEnded.AddListener(*this, [overlay] {
    overlay()->ForceHide();
    GameMgr::Instance().M_UIEventEnable(true);
  });
  net.onLoginFailed.AddListener(*this, [](const std::string& reason) {
    OpenConnectDialog(reason, &MenuSceneCtr::ReStartLogin, &MenuSceneCtr::OnOffLine_Login);
  });
  net.onReconnectFailed.AddListener(*this, [](const std::string& reason) {
    OpenConnectDialog(reason, &MenuSceneCtr::ReConnect, &MenuSceneCtr::OnOffLine_Reconnect);
  });
  net.onDisConnect.AddListener(*this, [] {
    if (SceneCtr* scene = GameMgr::Instance().M_CurSceneCtr()) scene->OnDisConnect();
  });
  net.onPlayerUpdated.AddListener(*this, [] { UIMgr2D::Instance().UpdateUI_Menu(); });
  net.onRefreshAfterLogin.AddListener(*this, [] {
    UIMgr2D::Instance().UpdateUI_Out();
    UIMgr2D::Instance().ReInit();
    // After an offline start or a failure, images from the server are missing.
    if (const auto& answer = NetMgr::Instance().loginOtherInfo)
      ResourcesCtr::Instance().DownloadResources(*answer, /*downloadOver=*/{});
  });
  net.onForcedExit.AddListener(*this, [] { GameMgr::Instance().Exit(); });
  net.onShowMessageBox.AddListener(
      *this, [](const std::string& title, const std::string& text, const std::string& button) {
        UIAPI::ShowMsgBox(title, text, button);
      });
  net.onGlobalNotice.AddListener(*this, [this](const std::string& title, const std::string& text) {
    DlgQueue::AddFollowUpDialog(
        *this, [=] { return DlgPanelCtr::Open<GlobalNoticeDlgCtr>(title, text, /*btnTxt=*/""); });
  });
  net.onMatchFound.AddListener(*this, [] { FoundMatch::OnMatchFound(); });
  net.onResumeGame.AddListener(*this, [] {
    if (GameMgr::Instance().IsInMenu()) MenuSceneCtr::Instance().CheckAndHandleResumeGame();
  });
}

/// Warns the player if the game can't save. Called when saving begins to fail or works again.
void NetScreens::WarnUnsaved() {
  if (GameData::Instance().IsSaved()) return;
  DlgQueue::Add(*this, [] { return DlgPanelCtr::Open<TipDlgCtr>(Dsp::NOT_SAVED); });
}

/// Opens the coin store or gem store when the player can't afford something, and shows the tips of `DealMgr`.
void NetScreens::ListenToDealMgr() {
  auto& deals = DealMgr::Instance();
  deals.onOpenCoinStore.AddListener(*this, [] { MenuLink::Open("coin store"); });
  deals.onOpenGemStore.AddListener(*this, [] { MenuLink::Open("gem store"); });
  deals.onShowTip.AddListener(*this, [](const std::string& text) { DlgPanelCtr::Open<TipDlgCtr>(text); });
}

void NetScreens::Start() {
  scenes().first<ConnectLoadingCtr>()->onPlayOffline.connect(*this, [] {
    MenuSceneCtr::Instance().OnOffLine_Reconnect();
    GameMgr::Instance().M_UIEventEnable(true);
  });
}
