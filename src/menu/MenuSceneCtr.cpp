#include "menu/MenuSceneCtr.h"

#include "core/module/GlobalEvent.h"
#include "core/sound/MenuSceneMusicManager.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "match/camera/CameraWatchCtr.h"
#include "menu/MenuPanelCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
NetData& Net() { return GameData::Instance().netData; }
void Refresh() { UIMgr2D::Instance().UpdateUI_Menu(); }
/// The menu's camera looks at the table in place of the match's.
void Watch(bool on) {
  if (auto* match = PlaySceneCtr::Instance(); match && on) match->Watch(false);
  if (auto* camera = scenes().first<CameraWatchCtr>()) on ? camera->StartPlay() : camera->PausePlay();
}
}  // namespace

MenuSceneCtr& MenuSceneCtr::Instance() { return *Ref<MenuSceneCtr>(scenes().first<MenuSceneCtr>()); }

void MenuSceneCtr::Create() {
  NetMgr::Instance().onOfflineConnectFailed.AddListener(*this, [this] { OffLineConnectFailed(); });
  NetMgr::Instance().onFirstLoginSuccess.AddListener(*this,
                                                     [] { MenuPanelCtr::Instance().CheckPushDailyFree(); });
}

void MenuSceneCtr::Enter() {
  Platform::cancleAllNotification();
  ClearPanels();
  GameState::Instance().M_SceneState = SceneState::MENU;
  Refresh();
  Watch(true);
  if (m_IsFirstShow) {
    NetMgr::Instance().CheckFreezeRequest();
    FirstShow();
  } else {
    MenuPanelCtr::Instance().Show(m_EnterShowBasePanel);
    m_EnterShowBasePanel = true;
    if (!NetMgr::Instance().IsConnected() && !Net().isBackConnecting) ReConnect();
  }
  MenuSceneMusicManager::Instance().PlayMusic();
  GlobalEvent::onEnterMenuScene.Invoke();
}

void MenuSceneCtr::FirstShow() {
  m_IsFirstShow = false;
  auto& settings = GameData::Instance().settingData;
  settings.isTutorialOver =
      true;  // the tutorial match is still to come: until then everybody has finished it
  MenuPanelCtr::Instance().FirstShow();
  if (GameMgr::Instance().IsLoadingOffline()) {
    Net().loginState = LoginState::FAILED;
    OffLine_Reconnect();
    OffLine_ShowMainPanel();
  } else {
    Net().loginState = LoginState::NONE;
    ReStartLogin();
  }
  settings.newVersionFirstLoadingFinish = true;
}

void MenuSceneCtr::Exit() {
  SetItemVisible(&MenuPanelCtr::Instance(), false);
  Watch(false);
  HideAllUI();
  MenuPanelCtr::Instance().HideBars();
  MenuSceneMusicManager::Instance().PauseMusic();
  GameData::Instance().poolData.isNeedCheckMenuPush = true;
}

void MenuSceneCtr::HideAllUI() {
  ClearPanels();
  UIMgr2D::Instance().HideAllViews();
}

void MenuSceneCtr::OnBack() {
  GameMgr& game = GameMgr::Instance();
  UIMgr2D& ui = UIMgr2D::Instance();
  if (game.IsTutorialing() || !ui.CanOnBack() || !ui.dlgPanelCtr->CanOnBack()) return;
  if (hidePanel && hidePanel->M_IsVisible()) return;  // the last one is still closing
  BasePanel* popped = RemovePanel();
  BasePanel* next = CurPanel();
  if (!popped || !next) {
    AddPanel(MenuPanelCtr::Instance().mainGroupCtr.get());
    DlgPanelCtr::Open<ExitDlgCtr>(0.5f);
    return;
  }
  if (!popped->IOnBackHide()) return AddPanel(popped);
  // Armed only while it still closes: one that is gone at once would fire at a later close.
  if (popped->M_IsVisible())
    popped->Delegate_OnHideOver = [next = Ref<BasePanel>(next)] {
      if (next) next->IOnBackShow();
    };
}

// ---- online and offline

void MenuSceneCtr::LoginSuccess() {
  if (!GameMgr::Instance().IsInPlay()) Refresh();
}
void MenuSceneCtr::ReConnect() {
  NetMgr::Instance().StartReconnect(false, [this] { LoginSuccess(); });
}
void MenuSceneCtr::ReStartLogin() {
  NetMgr::Instance().StartLogin([this] { LoginSuccess(); });
}
void MenuSceneCtr::OffLine_Reconnect() {
  Net().playOnOffline = Net().isBackConnecting = true;
  Refresh();
  ReConnect();
}
void MenuSceneCtr::OnOffLine_Reconnect() {
  OffLine_Reconnect();
  OffLine_ShowMainPanel();
}
void MenuSceneCtr::OnOffLine_Login() {
  Net().playOnOffline = Net().isBackConnecting = true;
  Refresh();
  ReStartLogin();
  OffLine_ShowMainPanel();
}
void MenuSceneCtr::OffLineConnectFailed() {
  Net().playOnOffline = true;
  Net().isBackConnecting = false;
  Refresh();
}
void MenuSceneCtr::OffLine_ShowMainPanel() {
  if (GameMgr::Instance().IsInPlay()) return;
  HideAllUI();
  m_EnterShowBasePanel = true;
  MenuPanelCtr::Instance().ShowMainOffline();
}

void MenuSceneCtr::OnResume() {
  if (GameMgr::Instance().IsTutorialing() || UIMgr2D::Instance().dlgPanelCtr->visible<ConnectFailedDlgCtr>())
    return;
  if (Var::last_resumeState == -1 && NetMgr::Instance().IsConnected()) return;
  if (Net().playOnOffline) return OffLine_Reconnect();
  if (!NetMgr::Instance().IsNetState_Handling()) NetMgr::Instance().StartReconnect(false, Refresh);
}
