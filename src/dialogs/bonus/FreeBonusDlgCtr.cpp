#include "dialogs/bonus/FreeBonusDlgCtr.h"

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/PlayerData.h"
#include "dialogs/rewards/PackRewardDlgCtr.h"
#include "platform/Platform.h"
#include "proto/offers.h"
#include "ui/GameMgr.h"
#include "ui/SpriteName.h"
#include "ui/host/UIMgr2D.h"

void VideoBtn::UpdateUI(bool isOnline, bool isVideoAvailable) {
  const VideoData& videos = GameData::Instance().playerData.videoData;
  auto* button = node().get<Button>();
  button->setClickable(isOnline);
  // Without a connection, setClickable has already made the button grey.
  if (isOnline) node().get<Sprite>()->setGrey(!isVideoAvailable);
  const size_t nextVideo = size_t(std::max(videos.nth, 0));
  if (nextVideo >= videos.reward_items.size()) return;
  const auto& reward = videos.reward_items[nextVideo];
  if (bonusIcon) {
    bonusIcon->setSprite("");  // a type without an icon must not keep the previous icon
    SpriteName::UpdateUISpriteName(reward.type, reward.id, bonusIcon);
  }
  if (bonusNum) bonusNum->setText("+" + std::to_string(reward.num));
}

void FreeBonusDlgCtr::Create() {
  AnswerDlg::Create();  // connects `ok`, which is the video button in the layout
  done->onClick.connect(*this, [this] { OnClose(); });
}

void FreeBonusDlgCtr::ShowIn(float) { ShowIn(0.5f, Var::REWARD_TYPE_FREECOIN); }

void FreeBonusDlgCtr::ShowIn(float, int type) {
  Open(/*keepsLightOn=*/false, /*onStack=*/true);  // the window lights up when the reward arrives
  rewardType_ = type;
  const bool isVideo = type == Var::REWARD_TYPE_AD;
  title->setText(isVideo ? Dsp::AD_REWARD_TITLE : Dsp::FREE_COINS_REWARD_TITLE);
  operation->setText(Dsp::OPERATION_REWARD_TITLE_HANDING);
  vipBadge->UpdateUi(isVideo ? Var::VIP_BONUS_ID_WATCH_VIDEO : Var::VIP_BONUS_ID_HOURLY_FREE_CHIPS);
  // `Open` shows everything as in the layout. Hide what the player must not see before the answer.
  for (Node* node : {&reason->node(), &thing->node(), &success->node(), &more->node(), &videoBtn->node()})
    SetItemVisible(node, false);
  isRewardShown_ = false;
  StartTimeout();
}

void FreeBonusDlgCtr::OnResponse_GetFreeReward(const CCGetRewardResponse& answer) {
  const bool isVideo = answer.type() == Var::REWARD_TYPE_AD;
  const bool isAwaited = IsOpen() && !isRewardShown_ && answer.type() == rewardType_;
  // The dialog is closed, already shows a reward, or waits for a reward of another type.
  if (!isAwaited && answer.result() == Var::RESULT_OK)
    PackRewardDlgCtr::ShowInMenu(*this, {RewardItem1::ConvertFrom(answer.item())});
  if (!isAwaited) return;
  timeout_.Stop();
  SetItemVisible(waiting, false);
  Refresh();
  UIMgr2D::Instance().UpdateUI_Out();  // shows the new balances
  if (answer.result() != Var::RESULT_OK)
    return ShowFailure(Dsp::OPERATION_REWARD_TITLE_FAILED, Dsp::ERROR_INVALID);
  const RewardItem1 reward = RewardItem1::ConvertFrom(answer.item());
  for (Node* node : {&thing->node(), &success->node(), &more->node()}) SetItemVisible(node, true);
  for (Node* node : {&operation->node(), &reason->node(), &vipBadge->node()}) SetItemVisible(node, false);
  thing->UpdateUI(reward);
  const char* text = !isVideo                             ? Dsp::FREE_COINS_REWARD_TITLE_SUCCESS
                     : reward.Type == Var::ITEM_TYPE_COIN ? Dsp::AD_REWARD_TITLE_SUCCESS
                     : reward.Type == Var::ITEM_TYPE_GEM  ? Dsp::AD_REWARD_TITLE_SUCCESS_GEM
                                                          : "";
  if (*text) {  // the text already contains the amount and the name
    SetItemVisible(thing->amount, false);
    SetItemVisible(thing->name, false);
  }
  const std::string sentence = StrUtil::Replace(text, Dsp::REPLASE_NUM, StrUtil::GetNumWithComma(reward.Num));
  // For a single coin, the text must not say "coins for you".
  success->setText(reward.Num == 1 ? StrUtil::Replace(sentence, "s for you", " for you") : sentence);
  more->setText(isVideo             ? Dsp::AD_REWARD_GETMORE
                : isVideoAvailable_ ? Dsp::FREE_COINS_REWARD_GETMORE
                                    : Dsp::FREE_COINS_REWARD_NO_VIDEO);
  isRewardShown_ = true;
  RevealRewards({thing.get()});
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

void FreeBonusDlgCtr::Refresh() {
  isVideoAvailable_ = Platform::isVideoAvailable();
  videoBtn->UpdateUI(!GameData::Instance().netData.playOnOffline, isVideoAvailable_);
  // `done` replaces the video button when there is no other video ad with a reward today. The button may be
  // visible already, because the answer is late.
  const bool hasNextVideo =
      Platform::IsVersionValid_PlayVideo() && GameData::Instance().playerData.CanWatchVideo();
  Button* next = hasNextVideo ? videoBtn->node().get<Button>() : done.get();
  if (ok == next) return;
  const bool isShown = ok->node().activeSelf();
  SetItemVisible(&ok->node(), false);
  ok = next;
  if (isShown) ShowButton();
}

void FreeBonusDlgCtr::OnNoAnswer() {
  if (!IsOpen() || !waiting->activeSelf()) return;
  Refresh();
  ShowFailure(Dsp::NO_ANSWER, Dsp::NO_ANSWER_TEXT);
}

void FreeBonusDlgCtr::ShowFailure(const char* status, const char* reasonText) {
  operation->setText(status);
  reason->setText(reasonText);
  SetItemVisible(waiting, false);
  SetItemVisible(reason, true);
  ShowButton();
}

void FreeBonusDlgCtr::OnDone() {
  callBack_HideOver = [available = isVideoAvailable_] { GameMgr::Instance().PlayVideo(available); };
  OnClose();
}
