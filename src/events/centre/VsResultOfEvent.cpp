#include "events/centre/VsResultOfEvent.h"

#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr float kMoveSeconds = 0.5f;  // duration of most movements
}  // namespace

// ---- the tier

void UITierItemOfWin::AnimateTo(const TierModel& model, std::function<void()> onComplete) {
  Widget* widget = node().get<Widget>();
  const bool isNewTier = model.data != model_.data;
  animation_.kill();
  animation_ = sequence(*this);
  animation_.append(tween(*this, model_.Fraction(), isNewTier ? 1 : model.Fraction(), kMoveSeconds,
                          [this](float fraction) { SetFraction(fraction); }));
  if (isNewTier) {
    animation_.call([this] { ShowFullTier(); });
    animation_.append(tween(*this, alpha(*widget), 0.0f, kMoveSeconds / 2).from(1.0f).delay(0.8f));
  }
  animation_.call([this, model] { ShowNewProgress(model); });
  if (isNewTier) animation_.append(tween(*this, alpha(*widget), 1.0f, kMoveSeconds / 2).from(0.0f));
  animation_.then(std::move(onComplete));
}

/// Shows that the player has won the tier's great prize, before the next tier appears.
void UITierItemOfWin::ShowFullTier() {
  model_.Progress = model_.MaxProgress;
  UpdateUi();
  tween(*this, uniformScale(finalReward->node()), 1.0f, 0.4f).from(1.5f).ease(Ease::BackOut);
}

/// Shows the new progress, and animates the steps that were reached with it.
void UITierItemOfWin::ShowNewProgress(const TierModel& model) {
  if (!model.data) return;  // since the animation began, a new table without tiers was loaded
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
  const TierModel before = TierModel::Current(win.winsToday - 1);
  if (win.winsToday < 1 || !before.data) {  // nothing to show
    if (const auto callback = std::exchange(onComplete_, {})) callback();
    return;
  }
  DlgPanel::ShowIn(0.3f);
  winTier->Init(before);
}

/// Every second win fills the ball: it is empty before the first win of a pair, and half full before the
/// second.
void VsResultOfEvent::Init() {
  isAnimationOver_ = false;
  tapContinueLabel->setActive(false);
  skipLabel->node().setActive(false);
  rewardSprite->setActive(false);
  vipReward->node().setActive(false);
  ball->setActive(true);
  ball->setScale(1);
  const bool isFirstOfPair = win_.winsToday % 2 == 1;
  next->setActive(isFirstOfPair);
  nextNum->setText(StrUtil::FormatQuantity(win_.nextVouchers));
  SetItemVisible(nextNum, win_.nextVouchers > 0);
  FillBall(isFirstOfPair ? 0 : 0.5f);
  ballAnimation_.kill();
  ballAnimation_ = after(*this, 0.8f, [this] { DoAnim(); });
}

/// Fills the ball up to a height. `fraction`: 0 to 1. The surface is as wide as the ball at this height.
void VsResultOfEvent::FillBall(float fraction) {
  constexpr float kDiameter = 128;  // of the ball; its sprite is higher
  ballSprite->fillAmount = 0.5f + (fraction - 0.5f) * kDiameter / ballSprite->size.y;
  surface->setY(kDiameter * (fraction - 0.5f));
  const float height = 2 * fraction - 1;  // above the middle, in radii
  surface->setScale({std::sqrt(std::max(1 - height * height, 0.0f)), 1, 1});
}

void VsResultOfEvent::DoAnim() {
  const bool isFirstOfPair = win_.winsToday % 2 == 1;
  const float from = isFirstOfPair ? 0 : 0.5f;
  ballAnimation_ = sequence(*this);
  ballAnimation_.append(
      tween(*this, from, from + 0.5f, kMoveSeconds, [this](float fraction) { FillBall(fraction); }));
  ballAnimation_.then([this, isFirstOfPair] {
    winTier->AnimateTo(TierModel::Current(win_.winsToday),
                       [this, isFirstOfPair] { isFirstOfPair || !win_.vouchers ? ShowEnd() : ShowReward(); });
  });
}

void VsResultOfEvent::ShowReward() {
  const RewardItem1& vouchers = *win_.vouchers;
  rewardNum->setText("+" + std::to_string(vouchers.Num));
  rewardAnimation_.kill();
  rewardAnimation_ = sequence(*this);
  rewardAnimation_.append(
      tween(*this, uniformScale(*ball), 0.01f, kMoveSeconds * 0.7f).from(1.0f).ease(Ease::BackIn));
  rewardAnimation_.call([this] {
    ball->setActive(false);
    rewardSprite->setActive(true);
    rewardSprite->setScale(0.01f);
    SoundManager::Instance().PlaySound2D(SoundManager::winHamperCoin);
  });
  rewardAnimation_.append(
      tween(*this, uniformScale(*rewardSprite), 1.0f, kMoveSeconds).from(0.01f).ease(Ease::BackOut));
  rewardAnimation_.then([this] {
    const RewardItem1& vouchers = *win_.vouchers;
    vipReward->node().setActive(vouchers.HasVipPart());
    if (vouchers.HasVipPart()) vipReward->UpdateUi(vouchers.PreNum, vouchers.VipBet, vouchers.Num);
    ShowEnd();
  });
}

void VsResultOfEvent::ShowEnd() {
  isAnimationOver_ = true;
  tapContinueLabel->setActive(true);
  skipLabel->node().setActive(true);
  CloseAfter(/*seconds=*/3);
}

void VsResultOfEvent::CloseAfter(int seconds) {
  if (seconds == 0) return Close();
  skipLabel->setText("Skipping in " + std::to_string(seconds) + "s ...");
  closeCountdown_ = after(*this, 1, [this, seconds] { CloseAfter(seconds - 1); });
}

/// Closes the banner, but not before its animation has finished.
void VsResultOfEvent::Close() {
  if (!isAnimationOver_) return;
  closeCountdown_.kill();
  OnClose();
}

bool VsResultOfEvent::IOnBackHide() { return isAnimationOver_ && DlgPanel::IOnBackHide(); }

/// Calls `onComplete_` at once, so that the result page appears while the banner is still fading out.
void VsResultOfEvent::HideOut(float duration) {
  DlgPanel::HideOut(duration);
  if (const auto callback = std::exchange(onComplete_, {})) callback();
}

void VsResultOfEvent::ForceHide() {
  for (Tween* tween : {&ballAnimation_, &rewardAnimation_, &closeCountdown_}) tween->kill();
  onComplete_ = {};
  DlgPanel::ForceHide();
}
