#include "match/hud/RoleGroupCtr.h"

#include <fmt/format.h>

#include "core/util/MathUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/records/PlayerData.h"
#include "match/hud/PlayPanelCtr.h"
#include "player/profile/PlayerInfDlgCtr.h"

namespace {
constexpr float kAlone = 8, kUnderPrize = -14;  // y of the score
constexpr Color kCalm{0.49f, 1, 0.35f, 1}, kHurry{1, 0.83f, 0.2f, 1}, kLast{1, 0.23f, 0.16f, 1};
}  // namespace

void ShowFace(AvatarCtr& face, bool isSelf) {
  constexpr int kCool = 0, kFox = 2, kRobot = 4, kNoFrame = 0;
  const PlayerData& own = GameData::Instance().playerData;
  const PoolData& match = GameData::Instance().poolData;
  if (isSelf) return face.UpdateUi(own);
  if (match.isNetVs) return face.UpdateUi(match.GetOppoData());
  const int guest = match.isOpponentAI ? kRobot : kFox;
  face.UpdateUi(guest == own.avatar_id ? kCool : guest, kNoFrame);
}

void PlayRoleCtr::UpdateUI(bool self) {
  isSelf = self;
  const auto& match = GameData::Instance().poolData;
  ShowFace(*face, isSelf);
  face->SetEnabled(true, match.isNetVs);
  name_UILabel->setText(isSelf ? match.GetVsPlayer1Name() : match.GetVsPlayer2Name());
  const int level_ = match.GetVsPlayerLv(isSelf ? 0 : 1);
  lv_Num_UILabel->setText(std::to_string(level_));
  SetItemVisible(level, level_ > 0);  // 0: the player has never been online
  SetItemVisible(lv_Num_UILabel, level_ > 0);
}

void PlayRoleCtr::OnShowInf() {
  if (!isSelf) PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_OPPOSTATE);
  if (GameData::Instance().poolData.isNetVs)
    PlayerInfDlgCtr::Open(isSelf ? ShownPlayer::Self : ShownPlayer::Opponent);
}

void PlayRoleCtr::SetHighLight(bool light) {
  SetItemVisible(bar, light);
  SetItemVisible(barOff, !light);
  SetItemVisible(shade, !light);
  const Color text = light ? Color{1, 0.973f, 0.902f, 1} : Color{0.72f, 0.76f, 0.93f, 1};
  name_UILabel->color = text;
  lv_Num_UILabel->color = light ? Color{1, 0.85f, 0, 1} : Color{0.8f, 0.72f, 0.4f, 1};
}

void PlayRoleCtr::SetTime(float part) {
  time_UISprite->fillAmount = part;
  const float left = part * Var::FINAL_ROUNDTIME;
  time_UISprite->color = left < 5 ? kLast : left < 10 ? kHurry : kCalm;
}

void RoleGroupCtr::_Reset() {
  m_IsAllGray = false;
  GameData::Instance().poolData.isNetVs ? UpdateUI_Coin() : UpdateScore();
  playRole1Ctr->UpdateUI(true);
  playRole2Ctr->UpdateUI(false);
  playRole1Ctr->SetHighLight(false);
  playRole2Ctr->SetHighLight(false);
}

void RoleGroupCtr::UpdateUI() {
  const auto& running = GameData::Instance().runningData;
  if (!m_IsAllGray && running.curPlayId != 0 && running.curPlayId != 1) return;
  PlayRoleCtr* roles[] = {playRole1Ctr.get(), playRole2Ctr.get()};
  for (int i = 0; i < 2; ++i) {
    const bool turn = !m_IsAllGray && running.curPlayId == i;
    roles[i]->SetTime(turn ? running.RoundTimePrecent() : 0);
    roles[i]->SetHighLight(turn);
  }
}

void RoleGroupCtr::SetAllGray(bool gray) {
  m_IsAllGray = gray;
  if (gray) UpdateUI();
}

void RoleGroupCtr::UpdateScore() {
  const auto& running = GameData::Instance().runningData;
  SetItemVisible(coin_UIWidget, false);
  SetItemVisible(coinmask_UISprite, true);
  coinmask_UISprite->setY(kAlone);
  turn_UILabel->setText(fmt::format("{} - {}", running.play1Score, running.play2Score));
}

void RoleGroupCtr::UpdateUI_Coin() {
  const auto& match = GameData::Instance().poolData;
  SetItemVisible(coin_UIWidget, true);
  coinmask_UISprite->setY(kUnderPrize);
  score_UILabel->setText(MathUtil::GetNumByUnit(match.GetWinCoin()));
  const int a = match.playScores[0], b = match.playScores[1];
  SetItemVisible(coinmask_UISprite, match.isTour || a || b);
  turn_UILabel->setText(match.isTour ? fmt::format("Round {}", match.tourTurn + 1)
                                     : fmt::format("{} : {}", a, b));
}
