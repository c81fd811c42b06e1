#include "match/hud/OfflineResultDlgCtr.h"

#include "core/sound/AudioManager.h"
#include "data/GameData.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/RoleGroupCtr.h"

void OfflineResultDlgCtr::Show() {
  const auto& data = GameData::Instance();
  const auto& running = data.runningData;
  const bool first = running.winId == 0;
  ShowIn(0.3f);
  for (auto& face : oppoFaces) face->setText(FaceOf(false));
  SetItemVisible(winner1, first);
  SetItemVisible(loser1, !first);
  SetItemVisible(winner2, !first);
  SetItemVisible(loser2, first);
  result_UILabel->setText(data.poolData.GetCurPlayerDspName(first ? 0 : 1) + " wins this round");
  score1->setText(std::to_string(running.play1Score));
  score2->setText(std::to_string(running.play2Score));
}

void OfflineResultDlgCtr::OnRestart() {
  ForceHide();
  AudioManager::PlaySound_Btn();
  PlaySceneCtr::Instance()->RematchGame();
}

void OfflineResultDlgCtr::OnMenu() {
  ForceHide();
  AudioManager::PlaySound_Btn();
  PlaySceneCtr::Instance()->OnBack2Menu();
}
