#include "app/Game.h"

#include "analytics/Flurry.h"
#include "app/Hooks.h"
#include "app/PreLoadingCtr.h"
#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/module/ModuleManager.h"
#include "core/screen/DeviceUtil.h"
#include "core/time/TimeUtil.h"
#include "core/time/TimerScheduler.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "data/tables/play/VsModeData.h"
#include "dialogs/bonus/VideoDlgs.h"
#include "engine/base/Loop.h"
#include "engine/input/Touch.h"
#include "engine/play/App.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "menu/MenuSceneCtr.h"
#include "menu/tutorial/TutorialGroupCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/friends/FriendMgr.h"
#include "ui/GameState.h"
#include "ui/SceneCtr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr auto kTag = "Game";

/// Returns the controller of a scene. `cached` keeps it until the scene is reloaded.
SceneCtr* FindScene(Ref<SceneCtr>& cached, SceneState kind) {
  if (!cached)
    for (SceneCtr* scene : scenes().all<SceneCtr>())
      if (scene->Kind() == kind) {
        cached = scene;
        break;
      }
  return cached.get();
}
}  // namespace

void Game::Create() {
  if (InstanceRef()) return node().destroy();  // the start-up scene was loaded again: keep the first Game
  InstanceRef() = this;
  node().setParent(nullptr);  // without a parent, the node outlives the scene that created it
  node().survivesSceneChange = true;
  DeviceUtil::Init();
  touch().onResize.connect(*this, [] { DeviceUtil::updateByScreenResize(); });
  touch().onPause.connect(*this, [this] { OnPause(); });
  touch().onResume.connect(*this, [this] { OnResume(); });
  touch().onQuit.connect(*this, [] { GameData::Instance().Save(); });
  Platform::onBack.AddListener(*this, [this] {
    if (m_CurSceneCtr && m_UIEventEnable) m_CurSceneCtr->OnBack();  // disabled input includes the back key
  });
  Init();
  InitModules();
  GlobalEvent::onLogout.AddListener(*this, [this] { OnLogout(); });
  loop().on(Loop::Phase::GameManager, *this, [] { NetMgr::Instance().Update(); });
  loop().on(Loop::Phase::GameManager, *this, [this] { delayEventMgr.Update(); });
}

void Game::Destroy() {
  if (InstanceRef() != this) return;
  Debuger::Log(kTag, "ends");
  NetMgr::Instance().Close();
  GameData::Instance().Save();
}

void Game::Init() {
  GameData::Load();
  installHooks(*this);
  Debuger::Log(kTag, "starts, version {}", VersionMgr::CLIENT_VERSION);
  GameState::Instance().Reset();
  NetMgr::Instance().Init();
  Flurry::Listen();
}

void Game::InitModules() {
  auto& modules = ModuleManager::Instance();
  for (const auto name :
       {ModuleDef::EventModule, ModuleDef::HamperModule, ModuleDef::ChangeNameModule, ModuleDef::CreditModule,
        ModuleDef::FestivalModule, ModuleDef::MidsummerModule, ModuleDef::VipModule, ModuleDef::PiggyModule})
    if (modules.KnowsType(name)) modules.CreateModule(name);
}

// ---- scenes

SceneCtr* Game::M_MenuSceneCtr() { return FindScene(m_MenuSceneCtr, SceneState::MENU); }
SceneCtr* Game::M_PlaySceneCtr() { return FindScene(m_PlaySceneCtr, SceneState::PLAY); }

void Game::EnterScene(SceneCtr* scene) {
  if (m_CurSceneCtr) m_CurSceneCtr->Exit();
  m_CurSceneCtr = scene;
  if (scene) scene->Enter();
}
void Game::EnterScene_Menu() {
  EnterScene(M_MenuSceneCtr());
  NetMgr::Instance().SetNetMsgCallback_MenuScene();
}
void Game::EnterScene_Play() {
  EnterScene(M_PlaySceneCtr());
  NetMgr::Instance().SetNetMsgCallback_PlayScene();
}

// ---- matches

void Game::StartPlay_Offline() {
  auto& match = GameData::Instance().poolData;
  match.isNetVs = false;
  match.isTour = false;
  // This mode's `m_Rule` applies: guide lines, and no called pockets. The menu has already chosen 8-ball or
  // 9-ball.
  constexpr int kRulesMode = 1;
  match.vsModeData = VsModeData::GetVsModeDataById(kRulesMode);
  match.UpdateLocalOppoData();
  Flurry::Statis_Mode_Start_OffLine();
  EnterScene_Play();
  if (m_CurSceneCtr) m_CurSceneCtr->StartGame();
}
void Game::StartPlay_Online() {
  GameData& data = GameData::Instance();
  data.poolData.isNetVs = true;
  // A cancelled search may still find an opponent during an offline match. Then everything above that match
  // closes, as in the menu.
  if (IsInPlay()) UIMgr2D::Instance().HideAllViews();
  EnterScene_Play();
  if (m_CurSceneCtr) m_CurSceneCtr->StartGame();
  data.poolData.vsStartTime = TimeUtil::CurrentTimeMills();
  Flurry::Statis_Mode_Start_OnLine();
}
void Game::ResumeStartPlay() {
  GameData& data = GameData::Instance();
  const PlayGameStateData interrupted =
      data.netData.playGameStateData;  // a copy, because a new match clears it
  data.poolData.isNetVs = true;
  EnterScene_Play();
  if (!m_CurSceneCtr || !interrupted.ccsyncdata) return;
  m_CurSceneCtr->ResumeGame();
  data.poolData.vsStartTime = TimeUtil::CurrentTimeMills();
  data.netData.resume_SyncData.Update(*interrupted.ccsyncdata);
  PlaySceneCtr::Instance()->poolCtr->ResumeOnline();
}
void Game::PauseGame() { loop().clock.scale = 0; }
void Game::ResumeGame() { loop().clock.scale = 1; }

void Game::M_UIEventEnable(bool enable) {
  m_UIEventEnable = enable;
  if (UIMgr2D::Exists()) UIMgr2D::Instance().SetTouchesBlocked(!enable);
}

// ---- state of the game

bool Game::IsTutorialing() const {
  const auto* lesson = TutorialGroupCtr::Instance();
  return lesson && lesson->tutorailing;
}
bool Game::IsPreconditionOk() const {
  return Var::token_state != Var::TOKEN_STATE_INVALID && VersionMgr::CheckVersionVaild();
}
bool Game::IsLoadingOffline() const {
  const auto* loader = scenes().first<PreLoadingCtr>();
  return loader && loader->IsLoadingOffline();
}
bool Game::NeedHandleResumeConnect() const { return Var::last_resumeState != Var::RESUME_STATE_OTHER; }

void Game::Exit() {
  GameData::Instance().Save();
  quitApp();
}
bool Game::CheckFacebookVersion() {
  const bool isAvailable = Platform::CanFacebook();
  if (!isAvailable) Platform::ToastShort("Not available on this device.");
  return isAvailable;
}
void Game::PlayVideo(bool isVideoAvailable) {
  if (isVideoAvailable)
    Platform::playVideo();
  else
    DlgPanelCtr::Open<VideoDlgCtr>(/*duration=*/0.5f);
}

// ---- leaving and coming back

void Game::OnPause() {
  Debuger::Log(kTag, "goes to the background");
  GameData::Instance().Save();
  Platform::SetNotification();
  if (m_CurSceneCtr) m_CurSceneCtr->OnPause();
}

void Game::OnResume() {
  Debuger::Log(kTag, "is back");
  const bool isPlainReturn = Var::last_resumeState == Var::RESUME_STATE_OTHER;  // not from an ad or Facebook
  if (m_CurSceneCtr) m_CurSceneCtr->OnResume();  // before the reset of `last_resumeState`, which it needs
  Var::last_resumeState = Var::RESUME_STATE_OTHER;
  Platform::cancleAllNotification();
  if (isPlainReturn && !Platform::IsResumeInterstitialBlocked())
    loop().post([] { Platform::onReturned.Invoke(); });  // later, when the screen has its size again
}

void Game::OnLogout() {
  GlobalEvent::Release();
  TimerScheduler::Instance().ClearAll();
  ResourcesCtr::Instance().Release();
  if (UIMgr2D::Exists()) UIMgr2D::Instance().Release();
  GameData::Instance().settingData.GuestLoginDoNotAskAgain = false;
  GameData::Instance().SwitchToGuestPlayer();
  ModuleManager::Instance().ReleaseAll();
  InitModules();
  GlobalEvent::onLogout.AddListener(*this, [this] { OnLogout(); });  // `Release` has removed this listener
  ResumeGame();
  scenes().loadAlone("scene/Start");
}

void Game::RestartGameWhenChangeAccount() {
  NetMgr::Instance().Disconnect();  // late answers belong to the old account
  FriendMgr::Instance().Clear();    // the friend list belongs to the old account, too
  auto& menu = MenuSceneCtr::Instance();
  menu.m_EnterShowBasePanel = true;
  menu.SetFirstShow(true);
  EnterScene_Menu();
  menu.ReConnect();
}
