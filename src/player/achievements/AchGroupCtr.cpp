#include "player/achievements/AchGroupCtr.h"

#include <fmt/format.h>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/match/PoolData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "engine/base/Loop.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"
#include "net/NetMgr.h"
#include "ui/SpriteName.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
std::string Num(int64_t num) { return StrUtil::GetNumWithComma(num); }
}  // namespace

// ---- a row

void AchItem::UpdateUI(const Achievement& achievement) {
  starAnimation_.kill();
  barAnimation_.kill();
  const AchievementData& data = achievement.data;
  const bool isSprite = data.m_Sign.find(':') != std::string::npos;
  constexpr float kRoomSide = 66, kIconSide = 40;        // longest side of the sprite
  const bool isRoom = data.m_Sign.starts_with("menu:");  // the image of a room in the menu
  sign->node().setActive(isSprite);
  emoji->node().setActive(!isSprite);
  if (isSprite) {
    sign->setSprite(data.m_Sign);
    sign->fitInto(isRoom ? kRoomSide : kIconSide);
  } else {
    emoji->setText(data.m_Sign);
  }
  title->setText(data.m_Name);
  std::string task = StrUtil::Replace(data.m_Des, "[num]", Num(achievement.TargetNum()));
  const bool isOne = achievement.TargetNum() == 1;
  if (isOne && task.ends_with('s')) task.pop_back();  // "Win 1 tournaments" -> "Win 1 tournament"
  text->setText(task);
  const int lv = achievement.Lv();
  for (int i = 0; i < 3; ++i) {
    stars[size_t(i)]->setSprite(i < lv ? "kit:star_on" : "kit:star_off");
    stars[size_t(i)]->node().setScale(1);
    stars[size_t(i)]->setAlpha(1);
  }
  burst->node().setActive(false);

  row->setSprite(achievement.IsUnLocked() ? "kit:row_own" : "kit:row");
  row->setAlpha(achievement.IsCompleted() ? 0.7f : 1);
  way->setActive(achievement.IsLocked());
  claim->node().setActive(achievement.IsUnLocked());
  claim->node().setScale(1);
  done->node().setActive(achievement.IsCompleted());
  coin->setSprite(SpriteName::CurrencyIcon(achievement.RewardType()));
  amount->setText(Num(achievement.RewardNum()));
  count->setText(fmt::format("{}/{}", Num(std::max(achievement.CurNum(), 0)), Num(achievement.TargetNum())));
  bar->setValue(achievement.GetPercent());
  claimIcon->setSprite(SpriteName::CurrencyIcon(achievement.RewardType()));
  claimAmount->setText(Num(achievement.RewardNum()));
}

void AchItem::ShowNewStar(const Achievement& achievement, int rewardStreak) {
  constexpr float kStarTime = 0.25f, kBurstTime = 0.5f;
  UpdateUI(achievement);
  if (achievement.Lv() == 0) return;
  Sprite& star = *stars[size_t(achievement.Lv() - 1)];
  star.node().setScale(2.2f);
  star.setAlpha(0);
  burst->node().setActive(true);
  burst->node().setPosition(star.node().position());
  burst->setAlpha(0);
  starAnimation_ = sequence(*this);
  starAnimation_.append(tween(*this, uniformScale(star.node()), 1.0f, kStarTime).ease(Ease::QuadIn));
  starAnimation_.join(tween(*this, alpha(star), 1.0f, kStarTime / 2));
  starAnimation_.call([rewardStreak] {  // the sounds of balls that are potted in a row
    constexpr int kMaxCombo = 4;        // more rewards sound the same
    SoundManager& sounds = SoundManager::Instance();
    rewardStreak > 1 ? sounds.PlayComboSound(std::min(rewardStreak, kMaxCombo))
                     : sounds.PlaySound2D(SoundManager::defaultPot_ID);
  });
  starAnimation_.append(tween(*this, 0, 1, kBurstTime, [this](float progress) {
    burst->node().setScale(0.3f + progress);
    burst->setAlpha((1 - progress) * 0.9f);
  }));
  starAnimation_.then([this] { burst->node().setActive(false); });

  // On the right, the full bar empties, then fills to the progress of the next tier.
  const float newProgress = achievement.GetPercent();
  if (achievement.IsCompleted()) return;
  const bool isRewardReady = achievement.IsUnLocked();
  way->setActive(true);
  claim->node().setActive(false);
  bar->setValue(1);
  barAnimation_ = sequence(*this);
  barAnimation_.append(tween(*this, 1, 0, 0.2f, [this](float progress) { bar->setValue(progress); }));
  barAnimation_.append(
      tween(*this, 0, newProgress, 0.4f, [this](float progress) { bar->setValue(progress); }));
  if (!isRewardReady) return;
  barAnimation_.call([this] {
    way->setActive(false);
    claim->node().setActive(true);
  });
  barAnimation_.append(tween(*this, uniformScale(claim->node()), 1.0f, 0.2f).from(0.6f).ease(Ease::BackOut));
}

// ---- the page

void AchGroupCtr::Create() {
  SlideScreen::Create();
  list->onButton = [this](int index, std::string_view) { OnCollect(index); };
  AchievementMgr::onClaimed.AddListener(*this, [this](int index, bool paid) {
    if (M_IsVisible()) CollectOver(index, paid);
  });
  PoolData::onAchievementsUpdated.AddListener(*this, [this] {
    if (M_IsVisible()) OnReconnected();
  });
}

void AchGroupCtr::Init() {
  requestedRow_ = -1;
  waitingRows_.clear();
  isDialogOpen_ = false;
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
  if (auto* mgr = scenes().first<AchievementMgr>()) mgr->CheckOwnNum();  // of avatars and cues
  list->Show(Achievement::Count(), "UI/AchItem",
             [](Node& row, int index) { row.get<AchItem>()->UpdateUI(Achievement::At(index)); });
  ShowStars();
  Loc2FirstUnlockAch(/*instant=*/true);
}

void AchGroupCtr::Refresh() {
  // Don't interrupt the animation of a new star, unless the table has changed.
  const int count = Achievement::Count();
  if (celebratedRow_ < 0 || list->Count() != count) list->Refresh(count);
  ShowStars();
}

void AchGroupCtr::ShowStars() {
  int collected = 0;
  for (int i = 0; i < Achievement::Count(); ++i) collected += Achievement::At(i).Lv();
  stars->setText(fmt::format("{}/{}", collected, 3 * Achievement::Count()));
}

void AchGroupCtr::Loc2FirstUnlockAch(bool instant) {
  list->ScrollTo(AchievementMgr::GetFirstRewardAchId(), instant);
}

/// Requests the reward of a row. Most answers arrive before the player could read a dialog. So the waiting
/// dialog opens only after `kDialogDelay`.
void AchGroupCtr::OnCollect(int index) {
  constexpr float kDialogDelay = 0.5f;        // seconds
  if (index >= Achievement::Count()) return;  // a queued row may be missing in a new table
  const Achievement achievement = Achievement::At(index);
  if (!achievement.IsUnLocked()) return;
  // An open waiting dialog covers the rows. So if it was opened, it has closed without an answer, and the
  // player may request again.
  if (requestedRow_ >= 0 && !isDialogOpen_) {
    if (index != requestedRow_) waitingRows_.insert(index);
    return;
  }
  requestedRow_ = index;
  isDialogOpen_ = false;
  NetMgr::Instance().GetTaskReward(achievement.data.m_Id, achievement.progress.num,
                                   achievement.GetRewardNextState(), Var::TASK_TYPE_ACH);
  dialogDelay_ = after(*this, kDialogDelay, [this] {
    if (!M_IsVisible()) return;  // a match has closed the page
    isDialogOpen_ = true;
    DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, Var::OPERATION_GET_REWARD);
  });
}

void AchGroupCtr::CollectOver(int index, bool paid) {
  dialogDelay_.kill();
  requestedRow_ = -1;
  if (!paid) waitingRows_.clear();
  // The dialog shows the answer. The star follows when all dialogs have closed. Add its step to the queue one
  // frame later, because the dialog with the reward is added only after this call.
  if (std::exchange(isDialogOpen_, false)) {
    if (paid)
      after(*this, 0,
            [this, index] { DlgQueue::AddFollowUpDialog(*this, [this, index] { ShowNewStar(index); }); });
    return;
  }
  if (!paid) {
    // The dialog still receives this answer, because its handler runs later. So the dialog tells why
    // the request failed.
    DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, Var::OPERATION_GET_REWARD);
    return Refresh();
  }
  const Achievement achievement = Achievement::At(index);
  const Node* row = list->RowAt(index);
  auto* rewards = ShowingWidgetMgr::Instance();
  const int tier = achievement.Lv() - 1;  // the tier that has been paid
  if (row && rewards)
    rewards->OnGetReward(achievement.data.RewardType(tier), 0, achievement.data.RewardNum(tier),
                         row->get<AchItem>()->claimIcon->node().worldPosition());
  ShowNewStar(index);
}

/// If the answer was lost with the connection, it doesn't arrive any more. But the login has sent the
/// progress of all achievements, and that shows whether the reward was paid.
void AchGroupCtr::OnReconnected() {
  dialogDelay_.kill();
  const int index = std::exchange(requestedRow_, -1);
  auto* dialog = DlgPanelCtr::Instance()->getIfLoaded<OperationResponseDlgCtr>();
  if (std::exchange(isDialogOpen_, false) && dialog && dialog->M_IsVisible()) dialog->OnClose();
  const bool exists = index >= 0 && index < Achievement::Count();
  if (exists && !Achievement::At(index).IsUnLocked()) return ShowNewStar(index);
  waitingRows_.clear();
  Refresh();
}

void AchGroupCtr::ShowNewStar(int index) {
  constexpr float kScrollDelay = 0.85f;  // seconds before the list scrolls to the next reward
  constexpr double kMaxPause = 6;        // seconds between two rewards that count as "in a row"
  if (index >= Achievement::Count()) return;
  if (celebratedRow_ >= 0) list->Refresh(Achievement::Count());  // ends the animation of the previous star
  celebratedRow_ = index;
  ShowStars();
  const double now = clockNow().real;
  const double pause = now - std::exchange(lastRewardTime_, now);
  rewardStreak_ = pause < kMaxPause ? rewardStreak_ + 1 : 1;
  if (Node* row = list->RowAt(index)) row->get<AchItem>()->ShowNewStar(Achievement::At(index), rewardStreak_);
  scrollDelay_.kill();
  scrollDelay_ = after(*this, kScrollDelay, [this] {
    celebratedRow_ = -1;
    Loc2FirstUnlockAch(/*instant=*/false);
  });
  if (!waitingRows_.empty()) OnCollect(waitingRows_.extract(waitingRows_.begin()).value());
}
