#include "menu/MenuPanelCtr.h"

#include <utility>
#include <vector>

#include "analytics/Flurry.h"
#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "dialogs/DlgQueue.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "menu/MenuSceneCtr.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/MenuLink.h"
#include "ui/host/UIMgr2D.h"

MenuPanelCtr& MenuPanelCtr::Instance() { return mustExist(scenes().first<MenuPanelCtr>()); }

void MenuPanelCtr::InitView() {
  for (auto& rooms : {eightBall1V1ModesCtr, eightBallTourModdsCtr, nineBall1v1ModesCtr}) rooms->Init();
  // Light runs over the buttons that open these screens.
  for (const ScreenName screen :
       {ScreenName("shop"), ScreenName("gem store"), ScreenName("cue boxes"), ScreenName("prize wheel")})
    MenuLink::SetShining(screen, true);
  SetItemVisible(&node(), false);
}

void MenuPanelCtr::UpdateUI_Out() {
  topGroupCtr->UpdateUI();
  bottomGroupCtr->UpdateUI();
  mainGroupCtr->UpdateUI_Out();
  for (auto& rooms : {eightBall1V1ModesCtr, eightBallTourModdsCtr, nineBall1v1ModesCtr})
    if (rooms->M_IsVisible()) rooms->vsGroupDragCtr->ResetItems();
}

/// When a full screen opens above the menu, the menu fades out. Behind the screen, only the hall with the
/// pool table is visible. The menu stays active, so that its animations end correctly.
void MenuPanelCtr::OnCovered(bool covered) {
  constexpr float kFadeSeconds = 0.2f;
  tween(*this, alpha(*node().get<Panel>()), covered ? 0.0f : 1.0f, kFadeSeconds).realTime();
}

// ---- showing

void MenuPanelCtr::SetVisible() {
  node().setPosition({0, 0, 0});
  ShowAsInLayout(node());
  for (const auto& child : node().children())
    if (auto* screen = child->get<DoTweenAnimationPanel>()) screen->ForceHide();
  GameMgr::Instance().M_UIEventEnable(true);  // a hidden screen may have left touches disabled
  HideBars();
}

void MenuPanelCtr::HideBars() {
  topGroupCtr->Hide();
  bottomGroupCtr->Hide();
}

void MenuPanelCtr::FirstShow() {
  SetVisible();
  MenuSceneCtr::Instance().AddPanel(mainGroupCtr.get());
  mainGroupCtr->FirstShowIn(/*duration=*/1);
}

void MenuPanelCtr::Show(bool showMainPanel) {
  SetVisible();
  MenuSceneCtr::Instance().AddPanel(mainGroupCtr.get());
  if (showMainPanel) mainGroupCtr->ShowIn(/*duration=*/1);
}

void MenuPanelCtr::ShowMainOffline() {
  SetVisible();
  MenuSceneCtr::Instance().AddPanel(mainGroupCtr.get());
  mainGroupCtr->ShowAt(MainGroupBtn::VSOFFLINE_8BALL);
  topGroupCtr->ShowOffline();
  bottomGroupCtr->ShowOffline();
}

/// A dialog may have opened by itself while the player was tapping, or while the last screen faded out. It
/// stays above the next screen, so that the back key closes the dialog first.
void MenuPanelCtr::PushAndShow(DoTweenAnimationPanel& next) {
  MenuSceneCtr& scene = MenuSceneCtr::Instance();
  const Node& dialogs = UIMgr2D::Instance().dlgPanelCtr->node();
  std::vector<BasePanel*> above;
  while (scene.CurPanel() && scene.CurPanel()->node().parent() == &dialogs)
    above.push_back(scene.RemovePanel());
  scene.AddPanel(&next);
  for (auto dialog = above.rbegin(); dialog != above.rend(); ++dialog) scene.AddPanel(*dialog);
  next.ShowIn(/*duration=*/1);
}

void MenuPanelCtr::SwitchScreen(BarsPanel& from, DoTweenAnimationPanel& next) {
  GameMgr& game = GameMgr::Instance();
  if (!game.M_UIEventEnable() || !GameMgr::CanNextPanelShow()) return;
  from.Delegate_OnHideOver = [this, next = Ref<DoTweenAnimationPanel>(&next)] {
    PushAndShow(*next);
    GameMgr::Instance().M_UIEventEnable(true);
  };
  from.HideOut(/*duration=*/1);
  game.M_UIEventEnable(false);
}

// ---- offline

void MenuPanelCtr::OnPlayeMode_Offline_8Ball() {
  GameData::Instance().poolData.poolType = PoolType::EIGHTBALL;
  SwitchScreen(*mainGroupCtr, *offlineModesCtr);
}
void MenuPanelCtr::OnPlayMode_Offline_9Ball() {
  GameData::Instance().poolData.poolType = PoolType::NINEBALL;
  SwitchScreen(*mainGroupCtr, *offlineModesCtr);
}
void MenuPanelCtr::PlayOffline(bool withAI) {
  GameData::Instance().poolData.isOpponentAI = withAI;
  GameMgr::Instance().StartPlay_Offline();
}

void MenuPanelCtr::OnMoreGame() {
  Platform::ShowMoreGames();
  Flurry::FlurryLogEvent(Flurry::VIEW_MOREGAME, 1);
  GameData::Instance().settingData.isShowedMoreGame = true;
  mainGroupCtr->HideMoreGameTip();
}

// ---- online

void MenuPanelCtr::OnPlayMode(int type) {
  NetMgr& net = NetMgr::Instance();
  if (!net.IsConnected() || !net.IsLoginSuccessed())
    return net.StartReconnect(/*inPvp=*/false, [this, type] {
      // The player has paid for an interrupted match, so it comes first.
      const bool wasInterrupted = GameData::Instance().netData.playGameStateData.isvalid;
      wasInterrupted ? MenuSceneCtr::Instance().CheckAndHandleResumeGame() : OnPlayMode(type);
    });
  if (!CheckVsCondition()) return;
  if (type == kTournamentRooms) return SwitchScreen(*eightBallTourModdsCtr, *tourPrepareGroupCtr);
  SwitchScreen(type == k8BallRooms ? *eightBall1V1ModesCtr : *nineBall1v1ModesCtr, *vsMatchGroupCtr);
}

void MenuPanelCtr::StartEnter8BallTourRoom() {
  MenuSceneCtr::Instance().RemovePanel(tourPrepareGroupCtr.get());
  ShowTourVsMatchPanel().FirstEnter();
}

TourVsMatchGroupCtr& MenuPanelCtr::ShowTourVsMatchPanel() {
  PushAndShow(*tourVsMatchGroupCtr);
  return *tourVsMatchGroupCtr;
}

bool MenuPanelCtr::CheckVsCondition() {
  const auto& match = GameData::Instance().poolData;
  if (!VersionMgr::CheckVersionVaild()) {
    MenuLink::Open("version update");
    return false;
  }
  if (!match.IsVsCoinEnough()) {
    Flurry::LogStoreOpened(match.Is9BallMode() ? Flurry::CHARGESOURCE_9BALL1V1
                           : match.isTour      ? Flurry::CHARGESOURCE_TOUR
                                               : Flurry::CHARGESOURCE_8BALL1V1);
    // Mention the free coins, so that the player can continue without paying.
    const bool hasFreeCoins = GameData::Instance().playerData.other_data.IsFreeCoinEnable();
    Platform::ToastShort(hasFreeCoins ? "Not enough coins. FREE COINS has some for you!"
                                      : Dsp::ERROR_NOCOINS);
    MenuLink::Open("coin store");
    return false;
  }
  if (!match.IsCueDurabilityEnough(match.selfData.cue_id)) {
    MenuLink::Open("cue energy");
    return false;
  }
  return true;
}

void MenuPanelCtr::OnVsResultGroup1v1CtrShow() {
  MenuSceneCtr& scene = MenuSceneCtr::Instance();
  const int modeId = GameData::Instance().poolData.contestType();
  scene.AddPanel(modeId < Var::TYPE_9BALL_START_ID        ? eightBall1V1ModesCtr.get()
                 : modeId < Var::TYPE_8BALL_TOUR_START_ID ? nineBall1v1ModesCtr.get()
                                                          : eightBallTourModdsCtr.get());
  scene.AddPanel(vsResultGroup1v1Ctr.get());
  vsResultGroup1v1Ctr->ShowIn(/*duration=*/0.5f);
}

// ---- dialogs that open by themselves after a login or a match

/// Returns whether a dialog may open by itself now. `CanOnBack` returns false while a dialog is open that the
/// back key can't close.
bool MenuPanelCtr::CanPush() const {
  const GameMgr& game = GameMgr::Instance();
  return game.IsInMenu() && game.IsPreconditionOk() && !game.IsTutorialing() && !DlgQueue::IsBusy() &&
         UIMgr2D::Instance().dlgPanelCtr->CanOnBack();
}

void MenuPanelCtr::CheckPush() {
  if (!CanPush()) return;
  topGroupCtr->CheckTutorial();  // shows or hides the hand that points at the avatar
  if (!std::exchange(GameData::Instance().poolData.isNeedCheckMenuPush, false)) return;
  const bool returnsFromMatch = !std::exchange(hasJustLoggedIn, false);
  if (!CheckPushDailyFree() && returnsFromMatch) CheckPushPromotion();
}

bool MenuPanelCtr::CheckPushDailyFree() {
  if (!CanPush()) return false;
  topGroupCtr->CheckTutorial();
  const GameData& data = GameData::Instance();
  if (data.netData.loginState != LoginState::SUCCESS) return false;
  const struct {
    ScreenName screen;
    bool hasReward;
  } screens[] = {{"prize wheel", data.assetData.freeSpinTimes > 0},
                 {"daily bonus", data.playerData.other_data.HasDailyBounsNotGet()}};
  for (const auto& [screen, hasReward] : screens)
    if (hasReward && MenuLink::IsRegistered(screen)) {
      MenuLink::Open(screen);
      return true;
    }
  return false;
}

void MenuPanelCtr::CheckPushPromotion() {
  constexpr int kReturnsPerOffer = 5;  // an offer is shown once per this many returns to the menu
  auto& settings = GameData::Instance().settingData;
  if (!settings.IsTutorialOver()) return;
  if (MenuBar::IsEnable() && settings.backMenuTimes == 0 && MenuLink::IsRegistered("offers")) {
    MenuLink::Open("offers");
    constexpr int kAutomatically = 0;
    Flurry::FlurryLogEvent(Flurry::LTO_SHOW, kAutomatically);
  }
  settings.backMenuTimes = (settings.backMenuTimes + 1) % kReturnsPerOffer;
}
