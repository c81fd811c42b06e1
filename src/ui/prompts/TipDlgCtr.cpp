#include "ui/prompts/TipDlgCtr.h"

#include <utility>

#include "core/values/Dsp.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "net/NetMgr.h"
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
  if (!btnTxt.empty()) btnLabel->setText(btnTxt);
  ToStack();
  Open();
}
void GlobalNoticeDlgCtr::OnDone() { OnClose(); }

void ExitDlgCtr::OnOk() {
  Close();
  GameMgr::Instance().Exit();
}
void ExitDlgCtr::OnCancel() { Close(); }

void LeaveDlgCtr::ShowIn(float) {
  dsp_UILabel->setText(Dsp::LEAVE_DLG_DSP);
  Open();
  paused_ = GameMgr::Instance().IsInPlay() && !GameData::Instance().poolData.isNetVs;
  if (paused_) GameMgr::Instance().PauseGame();
}

/// However it goes: the match goes on.
void LeaveDlgCtr::Disable() {
  m_IsVisible = false;
  if (std::exchange(paused_, false) && GameMgr::Exists()) GameMgr::Instance().ResumeGame();
}

void LeaveDlgCtr::OnCancle() {
  Close();
}

void LeaveDlgCtr::OnLeave() {
  constexpr int kInGame = 1;
  if (GameData::Instance().poolData.isNetVs) NetMgr::Instance().Leave(kInGame);
  Close();
  GameMgr::Instance().EnterScene_Menu();
}
