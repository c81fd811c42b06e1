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
  stamp_.kill();
  run_.kill();
  const AchievementData& data = achievement.data;
  const bool isSprite = data.m_Sign.find(':') != std::string::npos;
  const bool isRoom = data.m_Sign.starts_with("menu:");
  sign->node().setActive(isSprite);
  emoji->node().setActive(!isSprite);
  if (isSprite) {
    sign->setSprite(data.m_Sign);
    sign->fitInto(isRoom ? 66 : 40);
  } else {
    emoji->setText(data.m_Sign);
  }
  title->setText(data.m_Name);
  std::string wanted = StrUtil::Fill(data.m_Des, "[num]", Num(achievement.TargetNum()));
  if (achievement.TargetNum() == 1 && wanted.ends_with('s')) wanted.pop_back();  // "Win 1 tournament"
  text->setText(wanted);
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
  coin->setSprite(SpriteName::Money(achievement.RewardType()));
  amount->setText(Num(achievement.RewardNum()));
  count->setText(fmt::format("{}/{}", Num(std::max(achievement.CurNum(), 0)), Num(achievement.TargetNum())));
  bar->setValue(achievement.GetPercent());
  claimIcon->setSprite(SpriteName::Money(achievement.RewardType()));
  claimAmount->setText(Num(achievement.RewardNum()));
}

void AchItem::Celebrate(const Achievement& achievement, int inRow) {
  constexpr float kStamp = 0.25f, kBurst = 0.5f;
  UpdateUI(achievement);
  if (achievement.Lv() == 0) return;
  Sprite& star = *stars[size_t(achievement.Lv() - 1)];
  star.node().setScale(2.2f);
  star.setAlpha(0);
  burst->node().setActive(true);
  burst->node().setPosition(star.node().position());
  burst->setAlpha(0);
  stamp_ = sequence(*this);
  stamp_.append(tween(*this, uniformScale(star.node()), 1.0f, kStamp).ease(Ease::QuadIn));
  stamp_.join(tween(*this, alpha(star), 1.0f, kStamp / 2));
  stamp_.call([inRow] {  // like balls that are potted in a row
    SoundManager& sounds = SoundManager::Instance();
    inRow > 1 ? sounds.PlayComboSound(std::min(inRow, 4)) : sounds.PlaySound2D(SoundManager::defaultPot_ID);
  });
  stamp_.append(tween(*this, 0, 1, kBurst, [this](float part) {
    burst->node().setScale(0.3f + part);
    burst->setAlpha((1 - part) * 0.9f);
  }));
  stamp_.then([this] { burst->node().setActive(false); });

  // On the right, the full bar empties, then fills to the progress of the next tier.
  const float goal = achievement.GetPercent();
  if (achievement.IsCompleted()) return;
  const bool ready = achievement.IsUnLocked();
  way->setActive(true);
  claim->node().setActive(false);
  bar->setValue(1);
  run_ = sequence(*this);
  run_.append(tween(*this, 1, 0, 0.2f, [this](float part) { bar->setValue(part); }));
  run_.append(tween(*this, 0, goal, 0.4f, [this](float part) { bar->setValue(part); }));
  if (!ready) return;
  run_.call([this] {
    way->setActive(false);
    claim->node().setActive(true);
  });
  run_.append(tween(*this, uniformScale(claim->node()), 1.0f, 0.2f).from(0.6f).ease(Ease::BackOut));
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
  asked_ = -1;
  next_.clear();
  inDialog_ = false;
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
  if (auto* mgr = scenes().first<AchievementMgr>()) mgr->CheckOwnNum();
  list->Show(Achievement::Count(), "UI/AchItem",
             [](Node& row, int index) { row.get<AchItem>()->UpdateUI(Achievement::At(index)); });
  ShowStars();
  Loc2FirstUnlockAch(true);
}

void AchGroupCtr::Refresh() {
  // Don't interrupt the animation of a new star, unless the table has changed.
  const int count = Achievement::Count();
  if (celebrated_ < 0 || list->Count() != count) list->Refresh(count);
  ShowStars();
}

void AchGroupCtr::ShowStars() {
  int has = 0;
  for (int i = 0; i < Achievement::Count(); ++i) has += Achievement::At(i).Lv();
  stars->setText(fmt::format("{}/{}", has, 3 * Achievement::Count()));
}

void AchGroupCtr::Loc2FirstUnlockAch(bool instant) {
  list->ScrollTo(AchievementMgr::GetFirstRewardAchId(), instant);
}

/// Most answers arrive before the player could read a dialog. So the waiting dialog opens only after
/// `kPatience` seconds.
void AchGroupCtr::OnCollect(int index) {
  constexpr float kPatience = 0.5f;
  if (index >= Achievement::Count()) return;  // a queued row may be missing in a new table
  const Achievement wanted = Achievement::At(index);
  if (!wanted.IsUnLocked()) return;
  if (asked_ >= 0 && !inDialog_) {
    if (index != asked_) next_.insert(index);
    return;
  }
  asked_ = index;
  inDialog_ = false;
  NetMgr::Instance().GetTaskReward(wanted.data.m_Id, wanted.progress.num, wanted.GetRewardNextState(),
                                   Var::TASK_TYPE_ACH);
  patience_ = after(*this, kPatience, [this] {
    if (!M_IsVisible()) return;  // a match has closed the page
    inDialog_ = true;
    DlgPanelCtr::Open<OperationResponseDlgCtr>(0.5f, Var::OPERATION_GET_REWARD);
  });
}

void AchGroupCtr::CollectOver(int index, bool paid) {
  patience_.kill();
  asked_ = -1;
  if (!paid) next_.clear();
  // The dialog shows the answer. The star follows when all dialogs have closed.
  if (std::exchange(inDialog_, false)) {
    if (paid)
      after(*this, 0, [this, index] { DlgQueue::Follow(*this, [this, index] { Celebrate(index); }); });
    return;
  }
  if (!paid) {
    // The dialog still receives this answer, because its handler runs later. It tells why the request failed.
    DlgPanelCtr::Open<OperationResponseDlgCtr>(0.5f, Var::OPERATION_GET_REWARD);
    return Refresh();
  }
  const Achievement now = Achievement::At(index);
  const Node* row = list->RowAt(index);
  auto* rewards = ShowingWidgetMgr::Instance();
  if (row && rewards)
    rewards->OnGetReward(now.data.RewardType(now.Lv() - 1), 0, now.data.RewardNum(now.Lv() - 1),
                         row->get<AchItem>()->claimIcon->node().worldPosition());
  Celebrate(index);
}

/// If the answer was lost with the connection, it doesn't arrive any more. But the login has sent the
/// progress of all achievements, and that shows whether the reward was paid.
void AchGroupCtr::OnReconnected() {
  patience_.kill();
  const int index = std::exchange(asked_, -1);
  auto* dialog = DlgPanelCtr::Instance()->loaded<OperationResponseDlgCtr>();
  if (std::exchange(inDialog_, false) && dialog && dialog->M_IsVisible()) dialog->OnClose();
  const bool isThere = index >= 0 && index < Achievement::Count();
  if (isThere && !Achievement::At(index).IsUnLocked()) return Celebrate(index);
  next_.clear();
  Refresh();
}

void AchGroupCtr::Celebrate(int index) {
  constexpr float kLook = 0.85f;  // seconds before the list scrolls to the next reward
  constexpr double kRow = 6;      // seconds within which the next reward continues the row
  if (index >= Achievement::Count()) return;
  if (celebrated_ >= 0) list->Refresh(Achievement::Count());
  celebrated_ = index;
  ShowStars();
  const double now = clockNow().real;
  inRow_ = now - std::exchange(lastAt_, now) < kRow ? inRow_ + 1 : 1;
  if (Node* row = list->RowAt(index)) row->get<AchItem>()->Celebrate(Achievement::At(index), inRow_);
  glide_.kill();
  glide_ = after(*this, kLook, [this] {
    celebrated_ = -1;
    Loc2FirstUnlockAch(false);
  });
  if (!next_.empty()) OnCollect(next_.extract(next_.begin()).value());
}
