#include "events/centre/VsResultOfEvent.h"

#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr float kAnim = 0.5f;  // seconds for each movement
}  // namespace

// ---- the tier

void UITierItemOfWin::GoTo(const TierModel& model, std::function<void()> onComplete) {
  Widget* widget = node().get<Widget>();
  const bool changes = model.data != model_.data;
  move_.kill();
  move_ = sequence(*this);
  move_.append(
      tween(*this, model_.Part(), changes ? 1 : model.Part(), kAnim, [this](float part) { SetPart(part); }));
  if (changes) {
    move_.call([this] { Complete(); });
    move_.append(tween(*this, alpha(*widget), 0.0f, kAnim / 2).from(1.0f).delay(0.8f));
  }
  move_.call([this, model] { Arrive(model); });
  if (changes) move_.append(tween(*this, alpha(*widget), 1.0f, kAnim / 2).from(0.0f));
  move_.then(std::move(onComplete));
}

/// Shows that the player has won the tier's great prize, before the next tier appears.
void UITierItemOfWin::Complete() {
  model_.Progress = model_.MaxProgress;
  UpdateUi();
  tween(*this, uniformScale(finalReward->node()), 1.0f, 0.4f).from(1.5f).ease(Ease::BackOut);
}

/// Shows the new progress, and animates the steps that were reached with it.
void UITierItemOfWin::Arrive(const TierModel& model) {
  if (!model.data) return;  // a new table without tiers was loaded meanwhile
  const int before = model_.Progress;
  Init(model);
  const auto& steps = model.data->PreWinRewardDatas;
  for (size_t i = 0; i < steps.size(); ++i) {
    if (steps[i]->m_TargetNum <= before || steps[i]->m_TargetNum > model.Progress) continue;
    Node& step = steps_[i]->node();
    tween(*this, uniformScale(step), stepSize, 0.4f).from(stepSize * 1.5f).ease(Ease::BackOut);
  }
}

// ---- the banner

void VsResultOfEvent::Create() {
  DlgPanel::Create();
  bg->onClick.connect(*this, [this] { Close(); });
}

void VsResultOfEvent::ShowIn(const EventModule::Win& win, std::function<void()> onComplete) {
  win_ = win;
  onComplete_ = std::move(onComplete);
  const TierModel before = TierModel::Current(win.times - 1);
  if (win.times < 1 || !before.data) {  // nothing to show
    if (const auto done = std::exchange(onComplete_, {})) done();
    return;
  }
  DlgPanel::ShowIn(0.3f);
  winTier->Init(before);
}

void VsResultOfEvent::Init() {
  over_ = false;
  tapContinueLabel->setActive(false);
  skipLabel->node().setActive(false);
  rewardSprite->setActive(false);
  vipReward->node().setActive(false);
  ball->setActive(true);
  ball->setScale(1);
  next->setActive(win_.times % 2 == 1);
  nextNum->setText(StrUtil::Times(win_.next));
  SetItemVisible(nextNum, win_.next > 0);
  Fill(win_.times % 2 == 1 ? 0 : 0.5f);
  seq_.kill();
  seq_ = after(*this, 0.8f, [this] { DoAnim(); });
}

/// Fills the ball. `part`: 0 to 1. The surface is as wide as the ball at this height.
void VsResultOfEvent::Fill(float part) {
  constexpr float kDiameter = 128;
  ballSprite->fillAmount = 0.5f + (part - 0.5f) * kDiameter / ballSprite->size.y;
  surface->setY(kDiameter * (part - 0.5f));
  const float aside = 2 * part - 1;
  surface->setScale({std::sqrt(std::max(1 - aside * aside, 0.0f)), 1, 1});
}

void VsResultOfEvent::DoAnim() {
  const bool isFirst = win_.times % 2 == 1;
  seq_ = sequence(*this);
  seq_.append(
      tween(*this, isFirst ? 0 : 0.5f, isFirst ? 0.5f : 1, kAnim, [this](float part) { Fill(part); }));
  seq_.then([this, isFirst] {
    winTier->GoTo(TierModel::Current(win_.times),
                  [this, isFirst] { isFirst || !win_.vouchers ? ShowEnd() : ShowReward(); });
  });
}

void VsResultOfEvent::ShowReward() {
  const RewardItem1& vouchers = *win_.vouchers;
  rewardNum->setText("+" + std::to_string(vouchers.Num));
  reward_.kill();
  reward_ = sequence(*this);
  reward_.append(tween(*this, uniformScale(*ball), 0.01f, kAnim * 0.7f).from(1.0f).ease(Ease::BackIn));
  reward_.call([this] {
    ball->setActive(false);
    rewardSprite->setActive(true);
    rewardSprite->setScale(0.01f);
    SoundManager::Instance().PlaySound2D(SoundManager::winHamperCoin);
  });
  reward_.append(tween(*this, uniformScale(*rewardSprite), 1.0f, kAnim).from(0.01f).ease(Ease::BackOut));
  reward_.then([this] {
    const RewardItem1& got = *win_.vouchers;
    vipReward->node().setActive(got.HasVipPart());
    if (got.HasVipPart()) vipReward->UpdateUi(got.PreNum, got.VipBet, got.Num);
    ShowEnd();
  });
}

void VsResultOfEvent::ShowEnd() {
  over_ = true;
  tapContinueLabel->setActive(true);
  skipLabel->node().setActive(true);
  Skip(3);
}

void VsResultOfEvent::Skip(int seconds) {
  if (seconds == 0) return Close();
  skipLabel->setText("Skipping in " + std::to_string(seconds) + "s ...");
  skip_ = after(*this, 1, [this, seconds] { Skip(seconds - 1); });
}

void VsResultOfEvent::Close() {
  if (!over_) return;
  skip_.kill();
  OnClose();
}

bool VsResultOfEvent::IOnBackHide() { return over_ && DlgPanel::IOnBackHide(); }

/// The result appears while the banner is still fading out.
void VsResultOfEvent::HideOut(float duration) {
  DlgPanel::HideOut(duration);
  if (const auto done = std::exchange(onComplete_, {})) done();
}

void VsResultOfEvent::ForceHide() {
  for (Tween* tween : {&seq_, &reward_, &skip_}) tween->kill();
  onComplete_ = {};
  DlgPanel::ForceHide();
}
