#include "match/hud/OfflineResultDlgCtr.h"

#include <cmath>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "match/PlaySceneCtr.h"
#include "match/hud/RoleGroupCtr.h"

void OfflineResultDlgCtr::Show() {
  const auto& data = GameData::Instance();
  const auto& running = data.runningData;
  const bool first = running.winId == 0;
  ShowIn(0.3f);
  const float side = std::abs(winner->position().x);
  winner->setX(first ? -side : side);
  loser->setX(first ? side : -side);
  ShowFace(*winnerFace, first);
  ShowFace(*loserFace, !first);
  const std::string name = data.poolData.GetCurPlayerDspName(first ? 0 : 1);
  winnerName->setText(name);
  loserName->setText(data.poolData.GetCurPlayerDspName(first ? 1 : 0));
  const float inward = std::abs(cup->position().x);
  cup->setX(first ? inward : -inward);
  cup->setScale(0);
  sequence(*this).wait(0.35f).append(
      tween(*this, uniformScale(*cup), 1.0f, 0.45f).from(0.0f).ease(Ease::BackOut));
  result_UILabel->setText(name + " wins this round");
  score1->setText(std::to_string(running.play1Score));
  score2->setText(std::to_string(running.play2Score));
  constexpr Color kWon{1, 0.886f, 0.478f, 1}, kLost{1, 0.973f, 0.902f, 1};
  score1->color = first ? kWon : kLost;
  score2->color = first ? kLost : kWon;
}

void OfflineResultDlgCtr::OnRestart() {
  ForceHide();
  PlaySceneCtr::Instance()->RematchGame();
}

void OfflineResultDlgCtr::OnMenu() {
  ForceHide();
  PlaySceneCtr::Instance()->OnBack2Menu();
}
