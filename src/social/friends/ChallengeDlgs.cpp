/*
 * Shows the two banners and the room dialog for matches between friends, and passes the player's
 * choice to `Challenges`, which stores the open challenges. A banner slides out and then reports
 * yes or no; being hidden by force counts as no. In the dialog, each card checks the levels of
 * both players, and a chosen room is sent as a challenge if the player has enough coins.
 */
#include "social/friends/ChallengeDlgs.h"

#include <algorithm>

#include "core/util/MathUtil.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/VsModeData.h"
#include "net/DealMgr.h"
#include "social/friends/Challenges.h"
#include "ui/SpriteName.h"

namespace {
// Seconds until a banner closes: if the player can answer, and if it only informs the player.
constexpr float kAnswerTimeout = 25, kNoticeTime = 8;
}  // namespace

// ---- the banners

void ChallengeByFriendDlgCtr::ShowIn(const FriendData& who, const VsModeData& mode) {
  card->Show(who);
  ShowBanner("wants to play you!", kAnswerTimeout);
  ShowRoom(&mode);
}

void ChallengeByFriendDlgCtr::OnYes() {
  SlideOut();
  Challenges::Instance().Accept();
}
void ChallengeByFriendDlgCtr::OnNo() {
  SlideOut();
  Challenges::Instance().Decline();
}
void ChallengeByFriendDlgCtr::ForceHide() {
  TopBannerDlg::ForceHide();
  Challenges::Instance().Decline();  // does nothing if the player has already answered
}

void ChallengeFollowUpDlgCtr::ShowIn(const FriendData& who, const VsModeData* mode) {
  card->Show(who);
  ShowBanner(mode ? "accepted your challenge." : "Can't play right now!",
             mode ? kAnswerTimeout : kNoticeTime);
  ShowRoom(mode);
  noText->setText(mode ? "Not now" : "OK");
}

void ChallengeFollowUpDlgCtr::OnYes() {
  SlideOut();
  Challenges::Instance().Confirm();
}
void ChallengeFollowUpDlgCtr::OnNo() {
  SlideOut();
  // After a refusal (`mode` was null), no acceptance is stored, so pressing OK sends nothing.
  Challenges::Instance().Withdraw();
}
void ChallengeFollowUpDlgCtr::ForceHide() {
  TopBannerDlg::ForceHide();
  Challenges::Instance().Withdraw();  // does nothing if the player has already answered
}

// ---- the rooms

void SimpleModeCard::Init(const VsModeData& mode, int ownLevel, int friendLevel) {
  constexpr Color kDimmed{0.439f, 0.471f, 0.659f, 1}, kQuiet{0.788f, 0.835f, 1, 1},
      kBright{1, 0.973f, 0.902f, 1};
  // The weaker player decides. With levels 12 and 7, a room for level 10 stays locked, because 7 <
  // 10.
  isUnlocked_ = std::min(ownLevel, friendLevel) >= mode.m_LockLv;
  card->setSprite(isUnlocked_ ? "kit:card_blue" : "kit:card_night");
  rays->setAlpha(isUnlocked_ ? 1 : 0.3f);
  SpriteName::UpdateVsModeSpriteName(mode.m_Id, logo);
  logo->color = isUnlocked_ ? Color{} : kDimmed;
  title->setText(mode.m_Name);
  title->color = isUnlocked_ ? kBright : kQuiet;
  amount->setText(MathUtil::GetNumByUnit(mode.m_Reward));
  fee->setText("Entry Fee " + StrUtil::GetNumWithComma(mode.m_EntryFee));
  // The player's own level is checked first, so "Friend needs Level" appears only if the friend
  // alone is too low. The text is also set for an unlocked room, where `need` hides it.
  needText->setText((ownLevel < mode.m_LockLv ? "Level " : "Friend needs Level ") +
                    std::to_string(mode.m_LockLv));
  play->setActive(isUnlocked_);
  need->setActive(!isUnlocked_);
  lock->setActive(!isUnlocked_);
  only3D->setActive(mode.IsOnlyIn3dView());
  noLine->setActive(!mode.HasGuideLine());
  light->setActive(false);
}

void SimpleModeCard::OnPress(bool down) { light->setActive(down && isUnlocked_); }
void SimpleModeCard::OnClick() {
  if (!isUnlocked_) return;
  Button::PlayClick();
  onChosen();
}

void ChallengeFriendDlgCtr::ShowIn(const Friend& who, float duration) {
  friendData_ = who;
  self->UpdateUi(GameData::Instance().playerData);
  card->Show(*who);
  record->setText(who->RecordText());
  ShowIn(duration);
  Refresh();
}

void ChallengeFriendDlgCtr::Refresh() {
  for (size_t i = 0; i < items.size(); ++i) {
    // Card 0 shows room 1, card 1 room 2, and so on. The table needs a room for each card, because
    // the result is dereferenced without a check.
    const VsModeData& mode = *VsModeData::GetVsModeDataById(int(i) + 1);
    items[i]->Init(mode, GameData::Instance().playerData.lv, friendData_->Level());
    // Captures the room itself, not the loop's variable, so the room must exist for as long as the
    // card can be clicked.
    items[i]->onChosen = [this, &mode] { OnChosen(mode); };
  }
}

void ChallengeFriendDlgCtr::OnChosen(const VsModeData& mode) {
  if (!DealMgr::Instance().IsCoinEnough(mode.m_EntryFee)) return;
  Challenges::Instance().SendChallenge(friendData_, mode);
  OnClose();
}
