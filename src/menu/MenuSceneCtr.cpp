#include "menu/MenuSceneCtr.h"

#include <algorithm>
#include <utility>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/sound/MenuSceneMusicManager.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "data/records/SettingData.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/play/VsModeData.h"
#include "dialogs/DlgQueue.h"
#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/Tween.h"
#include "match/PlaySceneCtr.h"
#include "match/camera/CameraWatchCtr.h"
#include "menu/MenuPanelCtr.h"
#include "menu/tutorial/TutorialGroupCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/account.h"
#include "proto/match.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
/// Updates everything that depends on the player's record, including the table in the hall.
void UpdateMenuAndTable() {
  UIMgr2D::Instance().UpdateUI_Menu();
  if (const auto match = PlaySceneCtr::Instance()) match->SelectTable();
}
/// Starts or stops the camera that flies around the table behind the menu. It replaces the match's cameras.
void SwitchMenuCamera(bool on) {
  if (const auto match = PlaySceneCtr::Instance(); match && on) match->EnableCameras(false);
  if (auto* camera = scenes().first<CameraWatchCtr>()) on ? camera->StartPlay() : camera->PausePlay();
}
}  // namespace

MenuSceneCtr& MenuSceneCtr::Instance() { return mustExist(scenes().first<MenuSceneCtr>()); }

void MenuSceneCtr::Create() {
  NetMgr::Instance().onOfflineConnectFailed.AddListener(*this, [this] { OffLineConnectFailed(); });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] {
    loginTime_ = clockNow().real;
    hasRequestedConnection_ = false;
    if (isFreezeCheckPending_) NetMgr::Instance().CheckFreezeRequest();
  });
  NetMgr::Instance().messages.On<CCCheckAccountFreezeResponse>(
      *this, [this](auto&) { isFreezeCheckPending_ = false; });
  // The menu greets the player after all dialogs of the login. This empty entry makes sure that `onEmpty` is
  // called.
  NetMgr::Instance().onFirstLoginSuccess.AddListener(*this, [this] {
    GameData::Instance().poolData.isNeedCheckMenuPush = MenuPanelCtr::Instance().hasJustLoggedIn = true;
    DlgQueue::Add(*this, [] {});
  });
  // After a new level, the queue may also become empty on the result screen. There, the greeting would cover
  // the rematch button.
  DlgQueue::onEmpty.AddListener(*this, [] {
    MenuPanelCtr& menu = MenuPanelCtr::Instance();
    if (menu.mainGroupCtr->M_IsVisible()) menu.CheckPush();
  });
}

void MenuSceneCtr::Enter() {
  Platform::cancleAllNotification();
  ClearPanels();
  GameState::Instance().M_SceneState = SceneState::MENU;
  UpdateMenuAndTable();
  SwitchMenuCamera(true);
  if (m_IsFirstShow) {
    isFreezeCheckPending_ = true;
    // The login may refuse a frozen account. So request separately whether the account is frozen; the answer
    // opens a message for the player.
    if (NetMgr::Instance().CheckNetConnect()) NetMgr::Instance().CheckFreezeRequest();
    FirstShow();
  } else {
    // A player who returns to the home screen has left the tournament.
    if (m_EnterShowBasePanel) GameData::Instance().poolData.tourState = PoolData::TOURSTATE_NONE;
    // During an offline match, a login may have reported an interrupted match. Log in again to get its
    // current state.
    const bool wasInterrupted = m_EnterShowBasePanel && NData().playGameStateData.isvalid;
    MenuPanelCtr::Instance().Show(m_EnterShowBasePanel);
    m_EnterShowBasePanel = true;
    const bool isTutorialOn = GameMgr::Instance().IsTutorialing();
    const bool isLoggedIn = NetMgr::Instance().IsConnected() && NData().LoginSuccess();
    if ((wasInterrupted || !isLoggedIn) && !NData().isBackConnecting && !isTutorialOn) ReConnect();
  }
  MenuSceneMusicManager::Instance().PlayMusic();
  GlobalEvent::onEnterMenuScene.Invoke();
}

void MenuSceneCtr::FirstShow() {
  m_IsFirstShow = false;
  isMenuPending_ = TutorialGroupCtr::IsPending();
  isMenuPending_ ? MenuPanelCtr::Instance().Show(/*showMainPanel=*/false)
                 : MenuPanelCtr::Instance().FirstShow();
  // `playOnOffline` is true here if the player has changed the account while offline.
  if (GameMgr::Instance().IsLoadingOffline() || NData().playOnOffline) {
    NData().loginState = LoginState::FAILED;
    OffLine_Reconnect();
    OffLine_ShowMainPanel();
  } else {
    NData().loginState = LoginState::NONE;
    ReStartLogin();
  }
  GameData::Instance().settingData.newVersionFirstLoadingFinish = true;
}

void MenuSceneCtr::Exit() {
  SetItemVisible(&MenuPanelCtr::Instance(), false);
  SwitchMenuCamera(false);
  HideAllUI();
  MenuPanelCtr::Instance().HideBars();
  MenuSceneMusicManager::Instance().PauseMusic();
  GameData::Instance().poolData.isNeedCheckMenuPush = true;
}

void MenuSceneCtr::HideAllUI() {
  ClearPanels();
  UIMgr2D::Instance().HideAllViews();
}

void MenuSceneCtr::OnDisConnect() {
  // The tap that ends the tutorial connects again, and so does each button of the connect dialog.
  if (GameMgr::Instance().IsTutorialing() ||
      UIMgr2D::Instance().dlgPanelCtr->isVisible<ConnectFailedDlgCtr>())
    return;
  // A login or reconnect that is running connects again by itself. If it started over after each loss, a
  // server that always closes the connection would block the player for ever.
  if (NetMgr::Instance().IsNetState_Handling()) return;
  // The server may allow each account a single connection. If the player has started the game twice, or on
  // two devices, each login closes the other game's connection. So one of the games must stop connecting.
  constexpr double kShortSeconds = 10;
  constexpr int kMaxShortConnections = 5;
  const bool wasShort = clockNow().real - loginTime_ < kShortSeconds;
  shortConnections_ = wasShort ? shortConnections_ + 1 : 0;
  if (shortConnections_ < kMaxShortConnections) return ReConnect();
  shortConnections_ = 0;
  NetMgr::Instance().onReconnectFailed.Invoke(
      "The connection breaks again and again. Is your game open twice?");
}

void MenuSceneCtr::ShowVsFriendMatchPanel(const Friend& opponent) {
  HideAllUI();
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  menu.Show(/*showMainPanel=*/false);
  menu.vsFriendMatchGroupCtr->SetFriendData(opponent);
  AddPanel(menu.vsFriendMatchGroupCtr.get());
  menu.vsFriendMatchGroupCtr->ShowIn(/*duration=*/0.5f);
}

void MenuSceneCtr::OnBack() {
  GameMgr& game = GameMgr::Instance();
  UIMgr2D& ui = UIMgr2D::Instance();
  if (game.IsTutorialing() || !ui.CanOnBack() || !ui.dlgPanelCtr->CanOnBack()) return;
  if (hidePanel && hidePanel->M_IsVisible()) return;  // the last screen is still closing
  BasePanel* closing = RemovePanel();
  RemoveAllOf(closing);
  BasePanel* next = CurPanel();
  if (!closing || !next) {  // only the home screen was open: ask whether the player wants to leave the game
    AddPanel(MenuPanelCtr::Instance().mainGroupCtr.get());
    DlgPanelCtr::Open<ExitDlgCtr>(/*duration=*/0.5f);
    return;
  }
  if (!closing->IOnBackHide()) return AddPanel(closing);  // it refuses to close
  ShowNextScreenWhenClosed(*closing);
}

void MenuSceneCtr::OnBackButton() {
  if (dynamic_cast<DlgPanel*>(hidePanel.get())) hidePanel = nullptr;
  OnBack();
}

void MenuSceneCtr::ClosePanel(BasePanel& panel) {
  const bool wasOnTop = CurPanel() == &panel;
  SceneCtr::ClosePanel(panel);
  // The player can already use the screen below while the panel disappears. So the back button must work.
  if (hidePanel == &panel) hidePanel = nullptr;
  if (wasOnTop) ShowNextScreenWhenClosed(panel);
}

/// When `closing` has closed, shows the screen below it, unless that screen is already visible.
void MenuSceneCtr::ShowNextScreenWhenClosed(BasePanel& closing) {
  BasePanel* next = CurPanel();
  if (!next || next == &closing) return;
  const auto showNext = [this, next = Ref<BasePanel>(next)] {
    if (next && next.get() == CurPanel() && !next->M_IsVisible()) next->IOnBackShow();
  };
  // A notice closes at once, so it doesn't call `Delegate_OnHideOver` any more. It may have opened while a
  // screen was fading out, which then couldn't show `next`. That screen must have disappeared first, because
  // it also hides the bars.
  constexpr float kLongestFadeSeconds = 1;
  if (closing.M_IsVisible())
    closing.Delegate_OnHideOver = showNext;
  else
    after(*this, kLongestFadeSeconds, showNext);
}

// ---- online and offline

void MenuSceneCtr::Connect() {
  hasRequestedConnection_ = true;
  OffLine_Reconnect();
}
void MenuSceneCtr::LoginSuccess() {
  if (GameMgr::Instance().IsInPlay()) return;
  UpdateMenuAndTable();
  CheckAndHandleResumeGame();
  if (std::exchange(isMenuPending_, false) && !GameMgr::Instance().IsInPlay() && !CheckTutorial())
    MenuPanelCtr::Instance().FirstShow();
}

/// Starts the tutorial for a new player. Call after the login, which shows whether the player has played on
/// another device.
bool MenuSceneCtr::CheckTutorial() {
  if (!GameMgr::Instance().IsPreconditionOk() || !TutorialGroupCtr::IsPending()) return false;
  TutorialGroupCtr::Instance()->StartPlayTutorail();
  return true;
}
void MenuSceneCtr::ReConnect() {
  NetMgr::Instance().StartReconnect(/*inPvp=*/false, [this] { LoginSuccess(); });
}
void MenuSceneCtr::ReStartLogin() {
  NetMgr::Instance().StartLogin([this] { LoginSuccess(); });
}
void MenuSceneCtr::OffLine_Reconnect() {
  NData().playOnOffline = NData().isBackConnecting = true;
  UpdateMenuAndTable();
  ReConnect();
}
void MenuSceneCtr::OnOffLine_Reconnect() {
  OffLine_Reconnect();
  OffLine_ShowMainPanel();
}
void MenuSceneCtr::OnOffLine_Login() {
  NData().playOnOffline = NData().isBackConnecting = true;
  UpdateMenuAndTable();
  ReStartLogin();
  OffLine_ShowMainPanel();
}
void MenuSceneCtr::OffLineConnectFailed() {
  NData().playOnOffline = true;
  NData().isBackConnecting = false;
  UpdateMenuAndTable();
  const NetMgr& net = NetMgr::Instance();
  if (std::exchange(hasRequestedConnection_, false))
    Platform::ToastShort(net.IsAccountRefused() ? net.GetDisConnectReason()
                                                : "No connection. Offline games still work.");
}
void MenuSceneCtr::OffLine_ShowMainPanel() {
  if (GameMgr::Instance().IsInPlay()) return;
  HideAllUI();
  m_EnterShowBasePanel = true;
  GameData::Instance().poolData.tourState = PoolData::TOURSTATE_NONE;
  isMenuPending_ = false;
  if (!TutorialGroupCtr::IsPending()) return MenuPanelCtr::Instance().ShowMainOffline();
  // `Enter` may have called this function, and must finish before the tutorial leaves the menu.
  MenuPanelCtr::Instance().Show(/*showMainPanel=*/false);
  loop().atStepEnd(*this, [] { TutorialGroupCtr::Instance()->StartPlayTutorail(); });
}

// ---- a match that was interrupted

void MenuSceneCtr::CheckAndHandleResumeGame() {
  PlayGameStateData interrupted = std::exchange(NData().playGameStateData, {});
  if (interrupted.isvalid && !VsModeData::GetVsModeDataById(interrupted.room_type)) {
    Debuger::LogWarning("MenuSceneCtr", "ignored a match in an unknown mode: {}", interrupted.room_type);
    interrupted = {};
  }
  auto& match = GameData::Instance().poolData;
  if (interrupted.isvalid)
    return interrupted.isTour ? HandleResumeTour(interrupted) : HandleResumePvp(interrupted);
  // The player isn't in a tournament, or is still in the waiting room, which sends its request again by
  // itself.
  if (match.tourState < PoolData::TOURSTATE_RUNNING) return;
  // The server may have started the player's next match after the login. Then NetAnswers has replaced the
  // login's data, and has set only `isTour` and `state`. That match is about to begin, or the player has
  // already won it because the opponent has left.
  const bool isPaired = interrupted.isTour && interrupted.state == PlayGameStateData::kInProgress;
  if (isPaired) return;
  match.loseConnectInTour = true;
  auto& bracket = *MenuPanelCtr::Instance().tourVsMatchGroupCtr;
  if (bracket.M_IsVisible()) bracket.TourIsOver();
}

void MenuSceneCtr::HandleResumeTour(const PlayGameStateData& interrupted) {
  auto& match = GameData::Instance().poolData;
  const int round = std::clamp(interrupted.tour_turn, 1, 3);  // the last round that the player has begun
  const int state = interrupted.ccsyncdata ? interrupted.ccsyncdata->game_state() : SyncData::kNoGame;
  if (state == SyncData::kNoGame) return;  // the server sends the next match by itself
  match.SetVsModeData(VsModeData::GetVsModeDataById(interrupted.room_type));
  NData().tourData.Update(interrupted.tourPlayerStates);
  if (state == SyncData::kRunning) {
    match.tourTurn = round - 1;  // counts from 0
    match.tourState = PoolData::TOURSTATE_PAUSE;
    return HandleResumePvp(interrupted);
  }
  // The result screen leads to the bracket by itself.
  if (match.tourState == PoolData::TOURSTATE_PAUSE &&
      MenuPanelCtr::Instance().vsResultGroup1v1Ctr->M_IsVisible())
    return;
  match.tourTurn = round;  // the next round, because this round is over
  EnterInUI_TOUR();
  MenuPanelCtr::Instance().tourVsMatchGroupCtr->ResumeEnter(state == SyncData::kWon);
}

// ---- from a match to another screen than the home screen

void MenuSceneCtr::EnterWithoutHomeScreen() {
  m_EnterShowBasePanel = false;
  GameMgr::Instance().EnterScene_Menu();
}
void MenuSceneCtr::EnterResultScreen() {
  EnterWithoutHomeScreen();
  MenuPanelCtr::Instance().OnVsResultGroup1v1CtrShow();
}
void MenuSceneCtr::EnterToResumeMatch() {
  EnterWithoutHomeScreen();
  CheckAndHandleResumeGame();
}
void MenuSceneCtr::EnterTourBracket() {
  if (!GameMgr::Instance().IsInMenu()) EnterWithoutHomeScreen();
  EnterInUI_TOUR();
  MenuPanelCtr::Instance().tourVsMatchGroupCtr->FirstEnter();
}

/// Shows the bracket. Below it on the stack is the screen with the tournaments.
void MenuSceneCtr::EnterInUI_TOUR() {
  MenuPanelCtr& menu = MenuPanelCtr::Instance();
  if (menu.tourVsMatchGroupCtr->M_IsVisible()) return;
  HideAllUI();
  menu.Show(/*showMainPanel=*/false);
  AddPanel(menu.eightBallTourModdsCtr.get());
  menu.ShowTourVsMatchPanel();
}

void MenuSceneCtr::HandleResumePvp(const PlayGameStateData& interrupted) {
  const CCSyncData& sync = *interrupted.ccsyncdata;
  auto& match = GameData::Instance().poolData;
  match.SetVsModeData(VsModeData::GetVsModeDataById(interrupted.room_type));
  match.UpdateTable(sync);
  if (interrupted.oppoPlayer) match.UpdateOpponentData(*interrupted.oppoPlayer);
  match.viewState = sync.view_state();
  if (sync.has_roundlefttime()) {
    // The server waits longer for a shot than the player sees.
    const float remainingMs = sync.roundlefttime() - float(ServerConfigureData::SERVER_ROUND_TIME_ADD);
    match.roundTime = std::clamp(remainingMs / 1000, 1.0f, Var::MAXROUNDTIME);
  }
  NData().playGameStateData = interrupted;  // the match reads the rest
  GameMgr::Instance().ResumeStartPlay();
  NData().playGameStateData.Init();
}

void MenuSceneCtr::OnResume() {
  if (GameMgr::Instance().IsTutorialing() ||
      UIMgr2D::Instance().dlgPanelCtr->isVisible<ConnectFailedDlgCtr>())
    return;
  // After a video ad or Facebook, log in again even if the game is connected: the login requests the ad's
  // reward, or links the Facebook account.
  const bool isPlainReturn = Var::last_resumeState == Var::RESUME_STATE_OTHER;
  if (isPlainReturn && NetMgr::Instance().IsConnected()) return;
  if (NData().playOnOffline) return OffLine_Reconnect();
  if (!NetMgr::Instance().IsNetState_Handling()) ReConnect();
}
