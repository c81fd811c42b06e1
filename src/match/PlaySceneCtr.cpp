#include "match/PlaySceneCtr.h"

#include <algorithm>
#include <utility>

#include "analytics/Flurry.h"
#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/items/TableData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "match/hud/OfflineResultDlgCtr.h"
#include "match/hud/PlayPanelCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/ResultSteps.h"
#include "ui/UIMsgBox.h"
#include "ui/host/UIMgr2D.h"

Ref<PlaySceneCtr> PlaySceneCtr::Instance() { return scenes().first<PlaySceneCtr>(); }

void PlaySceneCtr::Create() {
  poolCtr->playSceneCtr = this;
  camera3D->onFineTurn = [this](float degrees) {
    constexpr float kUnitsPerDegree = 25;  // design units
    poolCtr->Hud().TurnWheel(degrees * kUnitsPerDegree);
  };
  SelectTable();
  Adjust();
  touch().onResize.connect(*this, [this] { Adjust(); });
  PlayerData::onTableChanged.AddListener(*this, [this] { SelectTable(); });
  PlayerData::onCueChanged.AddListener(*this, [this] {
    if (GameMgr::Instance().IsInPlay()) poolCtr->ChangeCue();
  });
}

void PlaySceneCtr::Enter() {
  GameState::Instance().M_SceneState = SceneState::PLAY;
  ClearPanels();
  EnableCameras(true);
}

void PlaySceneCtr::Exit() {
  poolCtr->Hud().Exit();
  poolCtr->ExitPlayScene();
  GameState::Instance().M_PlayState = PlayState::EMPTY;
  EnableCameras(false);
  ClearAndHideAllPanel();
}

void PlaySceneCtr::EnableCameras(bool on) {
  camera2D->setEnabled(on);
  camera3D->camera().setEnabled(on);
}

void PlaySceneCtr::OnPause() {
  Flurry::Statis_Play_Leave(Flurry::LEAVE_REASON_HOME_LEAVE);
  // An offline match is paused while the player is away. A dialog may have paused it already.
  isPausedByLeaving_ = !GameData::Instance().poolData.isNetVs && loop().clock.scale > 0;
  if (isPausedByLeaving_) GameMgr::Instance().PauseGame();
}

void PlaySceneCtr::OnResume() {
  if (std::exchange(isPausedByLeaving_, false)) GameMgr::Instance().ResumeGame();
  Flurry::Statis_Play_Leave(Flurry::LEAVE_REASON_HOME_BACK);
  if (GameData::Instance().poolData.isNetVs) return poolCtr->OnResume();
  if (!GameMgr::Instance().NeedHandleResumeConnect()) return;
  // After a video ad, log in again even if the game is connected: the login requests the ad's reward.
  NetMgr& net = NetMgr::Instance();
  net.IsConnected() ? net.Login() : net.Connect();
}

bool PlaySceneCtr::IsCovered() const {
  if (hidePanel && hidePanel->M_IsVisible()) return true;
  return CurPanel() || (UIMgr2D::Exists() && !UIMgr2D::Instance().dlgPanelCtr->CanOnBack());
}

void PlaySceneCtr::OnBack() {
  DlgPanelCtr& dialogs = *UIMgr2D::Instance().dlgPanelCtr;
  if (dialogs.isVisible<UIMsgBox>()) return;
  if (dialogs.isVisible<OfflineResultDlgCtr>()) return dialogs.get<OfflineResultDlgCtr>()->OnMenu();
  if (!UIMgr2D::Instance().CanOnBack() || (hidePanel && hidePanel->M_IsVisible())) return;
  if (poolCtr->IsReloginState() || poolCtr->IsResultComing()) return;
  BasePanel* panel = RemovePanel();
  RemoveAllOf(panel);
  if (!panel) {
    if (dialogs.CanOnBack() && !GameMgr::Instance().IsTutorialing()) poolCtr->Hud().ShowLeaveDlg();
  } else if (!panel->IOnBackHide()) {
    AddPanel(panel);
  }
}

// ---- view

Camera& PlaySceneCtr::CurrentCamera() const { return IsView2D() ? *camera2D : camera3D->camera(); }

void PlaySceneCtr::Adjust() {
  // Shows the whole table with its rails. On screens narrower than 5:3, there is free space above and below
  // the table. On wider screens, the table is moved down a little, to make room for the players' names.
  constexpr float kHalfHeight = 82, kMoveDown = 5;  // scene units
  constexpr float kAspect = 5.0f / 3;
  const float aspect = surfaceSize().x / surfaceSize().y;
  camera2D->halfHeight = kHalfHeight * std::max(1.0f, kAspect / aspect);
  // On the screen, -x is up. When the camera moves up, the table moves down.
  camera2D->node().setX(aspect >= kAspect ? -kMoveDown : 0);
}

void PlaySceneCtr::OnSwitchView() { OnSwitchView(IsView2D() ? kViewState3D : kViewState2D); }
void PlaySceneCtr::OnSwitchView(int viewState) {
  viewType = viewState == kViewState3D ? view_3d : view_2d;
  SwitchView();
}

void PlaySceneCtr::SwitchView() {
  camera3D->node().setActive(!IsView2D());
  camera2D->node().setActive(IsView2D());
  if (!IsView2D()) camera3D->InitCameraDir(poolCtr->GetAimAngle());
  poolCtr->Hud().UpdateUI_View(viewType);
}

bool PlaySceneCtr::IsOnly3dView() const {
  const auto& match = GameData::Instance().poolData;
  return match.isNetVs && match.vsModeData && match.vsModeData->IsOnlyIn3dView();
}

void PlaySceneCtr::ResetSwitchView() {
  // An interrupted match continues in the view that it had. Every other match starts in the 2D view.
  const int last = std::exchange(GameData::Instance().poolData.viewState, kViewState2D);
  OnSwitchView(IsOnly3dView() ? kViewState3D : last);
}

void PlaySceneCtr::SelectTable() {
  if (const TableData* table = TableData::GetTableDataById(GameData::Instance().playerData.table_id))
    if (table->m_IconId < TableView::kStyles) tableView->style = table->m_IconId;
}

// ---- the match

void PlaySceneCtr::PlayReset() {
  ResetSwitchView();
  GameState::Instance().M_PlayState = PlayState::PLAY;
}

void PlaySceneCtr::ResumeGame() {
  SelectTable();
  GameData::Instance().runningData.Init();
  poolCtr->SetHud(UIMgr2D::Exists() ? UIMgr2D::Instance().get<PlayPanelCtr>() : nullptr);
  poolCtr->PrepareStartGame();
  PlayReset();
  poolCtr->Hud().Enter();
}

void PlaySceneCtr::StartGame() {
  ResumeGame();
  poolCtr->StartGame();
}

void PlaySceneCtr::RematchGame() {
  PlayReset();
  poolCtr->Rematch();
  poolCtr->StartGame();
}

void PlaySceneCtr::OnBack2Menu() { GameMgr::Instance().EnterScene_Menu(); }

// ---- the end

void PlaySceneCtr::ShowGameReulst() {
  auto& data = GameData::Instance();
  data.Save();  // offline, only this device knows what the match has counted for the achievements
  // After an online win (`winId` 0), the banner of an event may come before the result.
  if (!data.poolData.isNetVs || data.runningData.winId != 0) return ShowVsResult();
  ResultSteps::Run("event banner", *this, [this] { ShowVsResult(); });
}

void PlaySceneCtr::ShowVsResult() {
  const auto& data = GameData::Instance();
  // If two players share this device, one of them has won.
  const bool won = data.runningData.winId == 0 || !poolCtr->IsVs();
  data.poolData.isNetVs ? GameMgr::Instance().M_MenuSceneCtr()->EnterResultScreen()
                        : poolCtr->Hud().ShowResult();
  SoundManager::Instance().PlaySound2D(won ? SoundManager::win_ID : SoundManager::lose_ID);
}

void PlaySceneCtr::HandleADAndRate(std::function<void()> showBack) {
  auto& data = GameData::Instance();
  const bool asksForRating = Platform::HasPage(Platform::Page::Rating) && !data.settingData.isRateTipped &&
                             !data.netData.playOnOffline && data.runningData.winId == 0;
  if (asksForRating) {
    data.settingData.isRateTipped = true;
    data.Save();
  }
  ResultSteps::Run(asksForRating ? "rating" : "advert", *this, std::move(showBack));
}
