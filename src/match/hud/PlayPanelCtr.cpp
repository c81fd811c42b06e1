#include "match/hud/PlayPanelCtr.h"

#include "core/sound/AudioManager.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "dialogs/prompts/TipDlgCtr.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Scenes.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/OfflineResultDlgCtr.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr const char* kSelectPocket = "Select target pocket";
constexpr Color kPlayTip{1, 0.7960784f, 0.3568628f, 1};
}  // namespace

PlayPanelCtr* PlayPanelCtr::Instance() { return scenes().first<PlayPanelCtr>(); }

void PlayPanelCtr::InitView() {
  if (PlaySceneCtr* scene = PlaySceneCtr::Instance()) scene->poolCtr->SetHud(this);
  matchTip->busy = [this] { return potEffectView->IsShowing(); };
  SetItemVisible(&node(), false);
}

// ---- the match

void PlayPanelCtr::_Reset() {
  SetItemVisible(&node(), true);
  spinCtr->_Reset();
  forceCtr->_Reset();
  fineAdjustCtr->_Reset();
  SetItemVisible(moveBall_UISprite, false);
  SetItemVisible(freeBallHandTip_UIWidget, false);
  roleGroupCtr->_Reset();
  ballSlotMgr->SetAllGray(false);
  ballSlotMgr->ClearSlot();
  SetItemVisible(viewBtn, !PlaySceneCtr::Instance()->IsOnly3dView());
  playTip->Clear();
  matchTip->Clear();
  leftTimeTipCtr->Hide();
  SetItemVisible(leftTimeTipCtr, false);
  pushOutCtr->UpdateUI(PushOut::Hidden, false);
  settingSubPanelCtr->ForceHide();
  helpInfoGroupCtr->_Reset();
  potEffectView->Init();
}

void PlayPanelCtr::Enter() {
  if (!node().activeSelf()) _Reset();
}

void PlayPanelCtr::Exit() {
  playTip->Clear();
  matchTip->Clear();
  leftTimeTipCtr->Hide();
  SetItemVisible(&node(), false);
}

void PlayPanelCtr::Set_TopUI_Invalid() {
  roleGroupCtr->SetAllGray(true);
  ballSlotMgr->ClearSlot();
  ballSlotMgr->SetAllGray(true);
}
void PlayPanelCtr::Set_TopUI_Valid() {
  roleGroupCtr->SetAllGray(false);
  ballSlotMgr->SetAllGray(false);
}

void PlayPanelCtr::SetGray(bool isGray) {
  forceCtr->SetGray(isGray);
  fineAdjustCtr->SetGray(isGray);
  spinCtr->SetGray(isGray);
  view_UISprite->setGrey(isGray);
}

void PlayPanelCtr::UpdateUI_View(int viewType) {
  view_UISprite->setSprite(viewType == PlaySceneCtr::view_2d ? "play:3D_Camara_btn" : "play:2D_Camara_btn");
}

void PlayPanelCtr::ResetControls() {
  spinCtr->_Reset();
  forceCtr->_Reset();
}

// ---- buttons

void PlayPanelCtr::OnSwitchView() {
  PlaySceneCtr& scene = *PlaySceneCtr::Instance();
  if (scene.IsOnly3dView() || !scene.poolCtr->CanLocalSwitchView()) return;
  scene.OnSwitchView();
  AudioManager::PlaySound_Btn();
}

void PlayPanelCtr::OnSetting() {
  settingSubPanelCtr->ShowIn(0.5f);
  helpInfoGroupCtr->HandleCurTip(Var::HELP_LEAVE);
  AudioManager::PlaySound_Btn();
}
void PlayPanelCtr::OnHelp() {
  helpInfoGroupCtr->ShowIn();
  AudioManager::PlaySound_Btn();
}
void PlayPanelCtr::ShowHelpTip() {
  const auto& data = GameData::Instance();
  if (data.settingData.helpItemTipId < Var::HELP_OPPOSTATE || data.poolData.isNetVs)
    helpInfoGroupCtr->ShowTip();
}

// ---- pots

void PlayPanelCtr::OnBallInHole(const pool::RoundState& state, int, int holeId) {
  const Vec2 hole = TableView::pocket(holeId);
  const Vec3 pixel =
      PlaySceneCtr::Instance()->CurrentCamera().worldToScreen({hole.x, TableView::kRailHeight, hole.y});
  const Vec2 surface = surfaceSize();
  potEffectView->ShowBallInHoleEffect(state.IsSelfRound(),
                                      (Vec2(pixel) - surface / 2.0f) * (480 / surface.y));
}

// ---- ball in hand

/// The hand stays on the ball while the camera moves.
void PlayPanelCtr::LateUpdate(float) {
  if (freeBallHandTip_UIWidget->node().activeSelf()) SetFreeBallHandPos(PlaySceneCtr::Instance()->poolCtr->CueBallPixel());
}

void PlayPanelCtr::PlaceAt(Node& icon, Vec2 pixel) {
  const Vec2 surface = surfaceSize();
  const float unit = 480 / surface.y;
  icon.setPosition({(pixel.x - surface.x / 2) * unit, (pixel.y - surface.y / 2) * unit, 0});
}
void PlayPanelCtr::SetFreeBallHandVisible(bool visible, Vec2 pixel) {
  SetItemVisible(freeBallHandTip_UIWidget, visible);
  if (visible) SetFreeBallHandPos(pixel);
}
void PlayPanelCtr::SetFreeBallHandPos(Vec2 pixel) { PlaceAt(freeBallHandTip_UIWidget->node(), pixel); }
void PlayPanelCtr::SetMoveBallVisible(bool visible) { SetItemVisible(moveBall_UISprite, visible); }
void PlayPanelCtr::UpdateMoveBallPos(Vec2 pixel) { PlaceAt(moveBall_UISprite->node(), pixel); }

// ---- words

void PlayPanelCtr::ShowSelectPocket() {
  constexpr int kFlashes = 5;
  if (!matchTip->Has(kSelectPocket)) matchTip->AddTip(kSelectPocket, kPlayTip, kFlashes);
}
void PlayPanelCtr::CloseSelectPocket() { matchTip->CloseFlash(kSelectPocket); }

void PlayPanelCtr::ShowLeaveDlg() {
  if (auto* dialog = UIMgr2D::Instance().dlgPanelCtr->get<LeaveDlgCtr>()) dialog->OnShow();
}
void PlayPanelCtr::ShowResult() {
  if (auto* dialog = UIMgr2D::Instance().dlgPanelCtr->get<OfflineResultDlgCtr>()) dialog->Show();
}
