/*
 * Connects the match with the controls around the table, in both directions. InitView registers
 * the panel with the match and wires up messages and settings. After that, Enter and Exit show and
 * hide it, and the node's active flag, which Exit clears, tells Enter whether a reset is due.
 * OnSwitchView and OnSetting ask the match whether the action fits the moment before they act on
 * the scene or a child control. Methods that place something over the table turn pixels into
 * design units measured from the middle of the surface.
 */
#include "match/hud/PlayPanelCtr.h"

#include "core/values/Dsp.h"
#include "core/values/MColor.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/SettingData.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/OfflineResultDlgCtr.h"
#include "net/NetMgr.h"
#include "proto/match.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

// Searches the scenes on each call instead of keeping a pointer, so no stored pointer can outlive
// the panel.
PlayPanelCtr* PlayPanelCtr::Instance() { return scenes().first<PlayPanelCtr>(); }

void PlayPanelCtr::InitView() {
  if (const auto scene = PlaySceneCtr::Instance()) scene->poolCtr->SetHud(this);
  // The text about solids and stripes comes first, then praise, then all other texts.
  const auto saysSolidsOrStripes = [this] {
    return matchTip->HasTip(Dsp::PLAY_SOLIDE) || matchTip->HasTip(Dsp::PLAY_STRIP);
  };
  // The two conditions can't both hold, because the second one requires that no text about solids
  // or stripes is there. Without that part, such a text added during an effect would make each
  // side wait for the other.
  potEffectView->mustWait = saysSolidsOrStripes;
  matchTip->mustWait = [=, this] { return potEffectView->IsShowing() && !saysSolidsOrStripes(); };
  NetMgr::Instance().messages.On<CCOppoNetStateResponse>(
      *this,
      [this](auto& answer) {
        UpateUI_OppoNetStateCtr(answer.oppo_net_state(), answer.oppo_offline_time() / 1000);  // ms to s
      },
      NetScene::Play);
  SettingData::onPowerBarSideChanged.AddListener(*this, [this] {
    fineAdjustCtr->InitPos();
    forceCtr->InitPos();
  });
  // The panel stays hidden until Enter, which takes the inactive node as the sign that a reset is
  // due.
  SetItemVisible(&node(), false);
}

// ---- the match

void PlayPanelCtr::_Reset() {
  ShowAsInLayout(node());
  spinCtr->_Reset();
  forceCtr->_Reset();
  fineAdjustCtr->InitPos();
  SetItemVisible(moveBall_UISprite, false);
  SetItemVisible(freeBallHandTip_UIWidget, false);
  roleGroupCtr->_Reset();
  ballSlotMgr->SetAllGray(false);
  ballSlotMgr->ClearSlot();
  auto& scene = *PlaySceneCtr::Instance();
  SetItemVisible(viewBtn, !scene.IsOnly3dView());
  playTip->Clear();
  matchTip->Clear();
  leftTimeTipCtr->Hide();
  // Hide returns early when no countdown is running, so it can't be relied on to hide the node
  // here.
  SetItemVisible(leftTimeTipCtr, false);
  pushOutCtr->UpdateUI(PushOut::Hidden, /*enabled=*/false);
  // OnSetting and OnHelp add these panels to the scene. A reset can come while one is open, so
  // each is taken out of the scene as well as hidden.
  scene.RemovePanel(settingSubPanelCtr.get());
  settingSubPanelCtr->ForceHide();
  scene.RemovePanel(helpInfoGroupCtr.get());
  helpInfoGroupCtr->_Reset();
  potEffectView->Init();
  chatGroupCtr->_Reset();
  waitingOppoTipCtr->_Reset();
  oppoNetStateCtr->_Reset();
}

void PlayPanelCtr::Enter() {
  // Exit deactivates the node, so the next Enter starts fresh, while Enter on a panel that is
  // still active keeps its state.
  if (!node().activeSelf()) _Reset();
  const auto& data = GameData::Instance();
  if (data.poolData.poolType != PoolType::TUTORIAL) return;
  // This has to follow _Reset, which can make parts such as `viewBtn` visible.
  for (auto& part : notInTutorial) SetItemVisible(part, false);
  SetItemVisible(settingBtn, data.settingData.IsTutorialOver());
}

void PlayPanelCtr::Exit() {
  playTip->Clear();
  matchTip->Clear();
  potEffectView->Init();
  leftTimeTipCtr->Hide();
  waitingOppoTipCtr->_Reset();
  oppoNetStateCtr->_Reset();
  SetItemVisible(&node(), false);
}

void PlayPanelCtr::Set_TopUI_Invalid() {
  roleGroupCtr->SetAllGray(true);
  // Set_TopUI_Valid removes only the gray. The slots stay as they are until the match fills them
  // again with FillBall.
  ballSlotMgr->ClearSlot();
  ballSlotMgr->SetAllGray(true);
}
void PlayPanelCtr::Set_TopUI_Valid() {
  roleGroupCtr->SetAllGray(false);
  ballSlotMgr->SetAllGray(false);
}

void PlayPanelCtr::CloseMenu() {
  if (settingSubPanelCtr->M_IsVisible()) settingSubPanelCtr->OnBeside();
}

void PlayPanelCtr::SetGray(bool isGray) {
  forceCtr->SetGray(isGray);
  fineAdjustCtr->SetGray(isGray);
  spinCtr->SetGray(isGray);
  view_UISprite->setGrey(isGray);
  viewBtn->get<Sprite>()->setGrey(isGray);  // the icon alone is white, so its gray wouldn't show
}

void PlayPanelCtr::UpdateUI_View(int viewType) {
  view_UISprite->setSprite(viewType == PlaySceneCtr::view_2d ? "play:3D_Camara_btn" : "play:2D_Camara_btn");
}

void PlayPanelCtr::ResetControls() {
  spinCtr->_Reset();
  // Both methods reset the power bar. A pull in progress then ends without a shot, and dragging on
  // with the same finger has no effect until it is lifted and pressed again.
  forceCtr->_Reset();
}
void PlayPanelCtr::ReleaseControls() {
  spinCtr->spinBigCtr->Hide();  // only the disc: the small ball keeps the hit point
  forceCtr->_Reset();
}

// ---- buttons

void PlayPanelCtr::OnSwitchView() {
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (scene.IsOnly3dView() || !scene.poolCtr->CanLocalSwitchView()) return;
  scene.OnSwitchView();
  scene.poolCtr->Listener().ViewSwitched();
  Button::PlayClick();  // only if the view has changed
}

void PlayPanelCtr::OnSetting() {
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (scene.poolCtr->IsResultComing()) return;
  if (scene.poolCtr->IsTutorial()) return onTutorialExit();  // new players don't have this button
  settingSubPanelCtr->ShowIn(/*duration=*/0.5f);
  scene.AddPanel(settingSubPanelCtr.get());
  helpInfoGroupCtr->HandleCurTip(Var::HELP_LEAVE);
}
void PlayPanelCtr::OnHelp() {
  helpInfoGroupCtr->ShowIn(/*duration=*/0);
  PlaySceneCtr::Instance()->AddPanel(helpInfoGroupCtr.get());
}
void PlayPanelCtr::ShowHelpTip() {
  const auto& data = GameData::Instance();
  // From HELP_OPPOSTATE on, the tips are for online matches.
  if (data.settingData.helpItemTipId < Var::HELP_OPPOSTATE || data.poolData.isNetVs)
    helpInfoGroupCtr->ShowTip();
}

void PlayPanelCtr::UpateUI_OppoNetStateCtr(int state, float leftTime) {
  if (!GameData::Instance().poolData.isNetVs || GameState::Instance().M_SceneState != SceneState::PLAY)
    return;
  oppoNetStateCtr->UpdateState(state, leftTime);
  // An opponent who is away can't release the controls. But while the player aims, the player uses them.
  const bool isPlayerAiming = PlaySceneCtr::Instance()->CanResponsePlayUIEvent();
  if (state >= kReconnecting && !isPlayerAiming) ReleaseControls();
}

// ---- pots

void PlayPanelCtr::OnBallInHole(const pool::RoundState& state, int, int holeId) {
  const Vec2 hole = TableView::pocketPosition(holeId);
  const PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  // The table's coordinates are flat: `hole.y` becomes the world's z, and the height of the rail
  // is the world's y.
  const Vec3 pixel = scene.CurrentCamera().worldToScreen({hole.x, TableView::kRailHeight, hole.y});
  // Moves the origin to the middle of the surface, then scales. On a surface 1920 pixels wide with
  // 0.5 units per pixel, x = 1160 becomes (1160 - 960) * 0.5 = 100.
  const Vec2 position = (Vec2(pixel) - surfaceSize() / 2.0f) * UIRoot::unitsPerPixel();
  // New players have a cue without effects, but their first pots get an effect all the same.
  if (scene.poolCtr->IsTutorial()) return potEffectView->ShowTutorialEffect(position);
  potEffectView->ShowBallInHoleEffect(state.IsSelfRound(), position);
}

// ---- ball in hand

/// Keeps the hand on the ball while the camera moves.
void PlayPanelCtr::LateUpdate(float) {
  if (freeBallHandTip_UIWidget->node().activeSelf())
    SetFreeBallHandPos(PlaySceneCtr::Instance()->poolCtr->CueBallPixel());
}

void PlayPanelCtr::PlaceAt(Node& icon, Vec2 pixel) {
  icon.setPosition(Vec3((pixel - surfaceSize() / 2.0f) * UIRoot::unitsPerPixel(), 0));
}
void PlayPanelCtr::SetFreeBallHandVisible(bool visible, Vec2 pixel) {
  SetItemVisible(freeBallHandTip_UIWidget, visible);
  // LateUpdate skips a hidden hand, so its old position may be out of date when it appears.
  if (visible) SetFreeBallHandPos(pixel);
}
void PlayPanelCtr::SetFreeBallHandPos(Vec2 pixel) { PlaceAt(freeBallHandTip_UIWidget->node(), pixel); }
void PlayPanelCtr::SetMoveBallVisible(bool visible) { SetItemVisible(moveBall_UISprite, visible); }
void PlayPanelCtr::UpdateMoveBallPos(Vec2 pixel) { PlaceAt(moveBall_UISprite->node(), pixel); }

// ---- texts

void PlayPanelCtr::ShowSelectPocket() {
  constexpr int kFlashes = 5;
  // A repeated call while the text is there adds no second copy.
  if (!matchTip->HasTip(Dsp::TIP_SELECT_POCKET))
    matchTip->AddTip(Dsp::TIP_SELECT_POCKET, MColor::YELLOW_PLAY_TIP, kFlashes);
}
void PlayPanelCtr::CloseSelectPocket() { matchTip->RemoveTip(Dsp::TIP_SELECT_POCKET); }

void PlayPanelCtr::ShowLeaveDlg() {
  if (PlaySceneCtr::Instance()->poolCtr->IsResultComing()) return;
  SpinBigCtr& spin = *spinCtr->spinBigCtr;
  if (spin.node().activeSelf()) return spin.Close();  // the back key closes the disc first
  DlgPanelCtr::Open<LeaveDlgCtr>(/*duration=*/0.5f);
}
void PlayPanelCtr::ShowResult() {
  roleGroupCtr->_Reset();  // the new score
  DlgPanelCtr::Open<OfflineResultDlgCtr>();
}
