/*
 * Fills the result dialog from the match data and handles its two buttons. Show derives sides,
 * faces, names and colors from one flag, whether player 0 has won; both button handlers hide the
 * dialog before they pass control to PlaySceneCtr.
 */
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
  const bool hasPlayer0Won = running.winId == 0;
  ShowIn(/*duration=*/0.3f);
  // An earlier call may have left the half on either side, so only the distance counts: from 150
  // or -150, a win of player 0 gives -150.
  const float x = std::abs(winner->position().x);
  winner->setX(hasPlayer0Won ? -x : x);
  loser->setX(hasPlayer0Won ? x : -x);
  ShowFace(*winnerFace, hasPlayer0Won);
  ShowFace(*loserFace, !hasPlayer0Won);
  const std::string name = data.poolData.GetCurPlayerDspName(hasPlayer0Won ? 0 : 1);
  winnerName->setText(name);
  loserName->setText(data.poolData.GetCurPlayerDspName(hasPlayer0Won ? 1 : 0));
  // The cup is a child of `winner`. It is beside the avatar, toward the middle of the dialog.
  const float cupX = std::abs(cup->position().x);
  cup->setX(hasPlayer0Won ? cupX : -cupX);
  // Keeps the cup invisible during the 0.35 s before its tween.
  cup->setScale(0);
  sequence(*this).wait(0.35f).append(
      tween(*this, uniformScale(*cup), 1.0f, 0.45f).from(0.0f).ease(Ease::BackOut));
  result_UILabel->setText(name + " wins this round");
  score1->setText(std::to_string(running.play1Score));
  score2->setText(std::to_string(running.play2Score));
  constexpr Color kWinnerColor{1, 0.886f, 0.478f, 1}, kLoserColor{1, 0.973f, 0.902f, 1};
  score1->color = hasPlayer0Won ? kWinnerColor : kLoserColor;
  score2->color = hasPlayer0Won ? kLoserColor : kWinnerColor;
}

void OfflineResultDlgCtr::OnRestart() {
  ForceHide();
  PlaySceneCtr::Instance()->RematchGame();
}

void OfflineResultDlgCtr::OnMenu() {
  ForceHide();
  PlaySceneCtr::Instance()->OnBack2Menu();
}
