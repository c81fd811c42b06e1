/*
 * Fills both players' bars and the field between them from GameData. _Reset prepares a match: it
 * draws the score or the prize, then names, levels and faces, and leaves both bars dark. After
 * that, UpdateUI moves the highlight and the time ring to the player who has the turn, unless
 * `m_IsAllGray` overrides it. The scores are drawn only through _Reset, so a changed score appears
 * after the next call of it.
 */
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
constexpr float kCentredY = 8, kUnderPrizeY = -14;  // y of the score
constexpr Color kPlentyOfTime{0.49f, 1, 0.35f, 1}, kLittleTime{1, 0.83f, 0.2f, 1},
    kLastSeconds{1, 0.23f, 0.16f, 1};
}  // namespace

void ShowFace(AvatarCtr& face, bool isSelf) {
  constexpr int kCool = 0, kFox = 2, kRobot = 4;  // avatars
  constexpr int kNoFrame = 0;
  const PlayerData& own = GameData::Instance().playerData;
  const PoolData& match = GameData::Instance().poolData;
  if (isSelf) return face.UpdateUi(own);
  if (match.isNetVs) return face.UpdateUi(match.GetOppoData());
  // Offline, the opponent gets avatar 4 if it is an AI, otherwise 2. So a player with avatar 2
  // meets avatar 0 when the opponent is no AI.
  const int avatar = match.isOpponentAI ? kRobot : kFox;
  // The opponent must not have the same avatar as the player.
  face.UpdateUi(avatar == own.avatar_id ? kCool : avatar, kNoFrame);
}

void PlayRoleCtr::UpdateUI(bool self) {
  isSelf = self;
  const auto& match = GameData::Instance().poolData;
  ShowFace(*face, isSelf);
  face->SetEnabled(true, /*clickEnabled=*/match.isNetVs);
  name_UILabel->setText(isSelf ? match.GetVsPlayer1Name() : match.GetVsPlayer2Name());
  const int levelNumber = match.GetVsPlayerLv(isSelf ? 0 : 1);
  lv_Num_UILabel->setText(std::to_string(levelNumber));
  SetItemVisible(level, levelNumber > 0);  // 0: the player has never been online
  SetItemVisible(lv_Num_UILabel, levelNumber > 0);
}

void PlayRoleCtr::OnShowInf() {
  // The player has touched the opponent's bar, so the help tip for it can disappear.
  if (!isSelf) PlayPanelCtr::Instance()->helpInfoGroupCtr->HandleCurTip(Var::HELP_OPPOSTATE);
  if (GameData::Instance().poolData.isNetVs)
    PlayerInfDlgCtr::Open(isSelf ? ShownPlayer::Self : ShownPlayer::Opponent);
}

void PlayRoleCtr::SetHighLight(bool isOn) {
  SetItemVisible(bar, isOn);
  SetItemVisible(barOff, !isOn);
  SetItemVisible(shade, !isOn);
  const Color text = isOn ? Color{1, 0.973f, 0.902f, 1} : Color{0.72f, 0.76f, 0.93f, 1};
  name_UILabel->color = text;
  lv_Num_UILabel->color = isOn ? Color{1, 0.85f, 0, 1} : Color{0.8f, 0.72f, 0.4f, 1};
}

void PlayRoleCtr::SetTime(float fraction) {
  time_UISprite->fillAmount = fraction;
  const float secondsLeft = fraction * Var::FINAL_ROUNDTIME;
  // Exactly 5 seconds still gives `kLittleTime`, and exactly 10 gives `kPlentyOfTime`. If a turn
  // lasted 30 seconds, a fraction of 0.3 would mean 9 seconds left, so `kLittleTime`.
  time_UISprite->color = secondsLeft < 5 ? kLastSeconds : secondsLeft < 10 ? kLittleTime : kPlentyOfTime;
}

void RoleGroupCtr::_Reset() {
  m_IsAllGray = false;
  GameData::Instance().poolData.isNetVs ? UpdateUI_Coin() : UpdateScore();
  playRole1Ctr->UpdateUI(/*self=*/true);
  playRole2Ctr->UpdateUI(/*self=*/false);
  playRole1Ctr->SetHighLight(false);
  playRole2Ctr->SetHighLight(false);
}

void RoleGroupCtr::UpdateUI() {
  const auto& running = GameData::Instance().runningData;
  // With another `curPlayId`, the bars keep their last state. All gray must get past this check,
  // because it darkens both bars whatever the id is.
  if (!m_IsAllGray && running.curPlayId != 0 && running.curPlayId != 1) return;
  PlayRoleCtr* roles[] = {playRole1Ctr.get(), playRole2Ctr.get()};
  for (int i = 0; i < 2; ++i) {
    const bool hasTurn = !m_IsAllGray && running.curPlayId == i;
    roles[i]->SetTime(hasTurn ? running.RoundTimePrecent() : 0);
    roles[i]->SetHighLight(hasTurn);
  }
}

void RoleGroupCtr::SetAllGray(bool gray) {
  m_IsAllGray = gray;
  // The end of gray redraws nothing here. The next UpdateUI lights the bar of the player who has
  // the turn.
  if (gray) UpdateUI();
}

void RoleGroupCtr::UpdateScore() {
  const auto& running = GameData::Instance().runningData;
  SetItemVisible(coin_UIWidget, false);
  // UpdateUI_Coin may have hidden it at 0 : 0.
  SetItemVisible(coinmask_UISprite, true);
  coinmask_UISprite->setY(kCentredY);
  turn_UILabel->setText(fmt::format("{} - {}", running.play1Score, running.play2Score));
}

void RoleGroupCtr::UpdateUI_Coin() {
  const auto& match = GameData::Instance().poolData;
  SetItemVisible(coin_UIWidget, true);
  coinmask_UISprite->setY(kUnderPrizeY);
  score_UILabel->setText(MathUtil::GetNumByUnit(match.GetWinCoin()));
  const int score1 = match.playScores[0], score2 = match.playScores[1];
  // Outside a tournament, the score stays hidden until one player has a point.
  SetItemVisible(coinmask_UISprite, match.isTour || score1 || score2);
  // `tourTurn` counts from 0, so 1 is shown as Round 2.
  turn_UILabel->setText(match.isTour ? fmt::format("Round {}", match.tourTurn + 1)
                                     : fmt::format("{} : {}", score1, score2));
}
