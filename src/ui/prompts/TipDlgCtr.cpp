/*
 * Shows the prompts for tips, lost connections, news, exit and leaving a match. Each fills its
 * labels and opens without animation; its buttons close it and then act. The exit dialog also
 * follows the state of its advert, and the leave dialog remembers whether it paused the match.
 */
#include "ui/prompts/TipDlgCtr.h"

#include <utility>

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

void TipDlgCtr::Show(const std::string& tip) {
  dsp_UILabel->setText(tip);
  Open();
}

void ConnectFailedDlgCtr::Show(const std::string& tip, bool cancle) {
  dsp_UILabel->setText(tip);
  Open();
  SetItemVisible(offLine_Btn, !cancle);
  SetItemVisible(cancle_Btn, cancle);
}

void GlobalNoticeDlgCtr::Show(const std::string& title, const std::string& dsp, const std::string& btnTxt) {
  title_UILabel->setText(title);
  dsp_UILabel->setText(dsp);
  // Without a text, the button keeps the one it has.
  if (!btnTxt.empty()) btnLabel->setText(btnTxt);
  PushToStack();
  Open();
}
// This notice was pushed on the panel stack, so it closes through the scene if there is one.
void GlobalNoticeDlgCtr::OnDone() { OnClose(); }

void ExitDlgCtr::ShowIn(float) {
  Open();
  moreGames->setActive(Platform::HasPage(Platform::Page::MoreGames));
  buttons->Apply();
  SetAdSpace(Platform::HasAd("overlay_exit"));
}
void ExitDlgCtr::Update(float) {
  // Space is only given up while the dialog is open: an advert that arrives later doesn't move the
  // buttons under the player's finger.
  if (hasAdSpace_ && !Platform::HasAd("overlay_exit")) SetAdSpace(false);
}

void ExitDlgCtr::SetAdSpace(bool hasAdSpace) {
  // With an advert, the window is higher, the question moves up and the buttons move down: design units.
  constexpr float kHigher = 180, kUp = 101, kDown = 98;
  // The shifts below are relative, so they must run only on a change. A window 400 high grows to
  // 580 with an advert and returns to 400 without it.
  if (std::exchange(hasAdSpace_, hasAdSpace) == hasAdSpace) return;
  const float direction = hasAdSpace ? 1 : -1;
  window->size.y += direction * kHigher;
  for (const auto& part : question) part->setY(part->position().y + direction * kUp);
  buttons->node().setY(buttons->node().position().y - direction * kDown);
}

void ExitDlgCtr::OnOk() {
  Close();
  GameMgr::Instance().Exit();
}
void ExitDlgCtr::OnCancel() { Close(); }
void ExitDlgCtr::OnMoreGame() {
  Close();
  Platform::ShowMoreGames();
}

void LeaveDlgCtr::ShowIn(float) {
  dsp_UILabel->setText(Dsp::LEAVE_DLG_DSP);
  Open();
  // Remembers whether this dialog asked for the pause, so that `Disable` resumes only then. An
  // online match goes on.
  paused_ = GameMgr::Instance().IsInPlay() && !GameData::Instance().poolData.isNetVs;
  if (paused_) GameMgr::Instance().PauseGame();
}

/// Continues a paused match, however the dialog has closed.
void LeaveDlgCtr::Disable() {
  SetVisible(false);
  // The flag is cleared as it is read, so a second `Disable` doesn't resume again.
  if (std::exchange(paused_, false) && GameMgr::Exists()) GameMgr::Instance().ResumeGame();
}

void LeaveDlgCtr::OnCancle() { Close(); }

void LeaveDlgCtr::OnLeave() {
  // Read once at the start, so that leaving and closing can't change which branch runs below.
  const bool online = GameData::Instance().poolData.isNetVs;
  const auto toMenu = [] { GameMgr::Instance().EnterScene_Menu(); };
  if (online) NetMgr::Instance().Leave(Var::LEAVE_IN_GAME);
  Close();
  // After an offline match, an advert comes before the menu. After an online match, it opens above the menu.
  if (!online) return Platform::ShowFullScreenSmall(toMenu);
  toMenu();
  Platform::ShowFullScreenSmall({});
}
