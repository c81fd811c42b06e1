#pragma once
#include <functional>

#include "events/centre/EventModule.h"
#include "events/centre/UITierItem.h"
#include "ui/VipRewardNumCtr.h"

/// A tier of the prizes for today's wins (see `TierModel`). Its progress grows after a win.
class UITierItemOfWin : public UITierItemOfEvent {
 public:
  /// Animates the progress from the old state to `model`. If `model` is another tier, the old tier is filled
  /// and then replaced.
  void AnimateTo(const TierModel& model, std::function<void()> onComplete);

 private:
  void ShowFullTier();
  void ShowNewProgress(const TierModel& model);
  Tween animation_;
};

/// The banner over the table after a won online match. It shows the progress in today's tier, and a ball.
/// Each win fills half of the ball. The full ball becomes vouchers.
class VsResultOfEvent : public DlgPanel {
 public:
  FIELDS(DlgPanel, bg, winTier, ball, ballSprite, surface, next, nextNum, rewardSprite, rewardNum, vipReward,
         tapContinueLabel, skipLabel)
  Ref<Button> bg;
  Ref<UITierItemOfWin> winTier;
  Ref<Node> ball;
  Ref<Sprite> ballSprite;  ///< the liquid in the ball
  Ref<Node> surface;       ///< of the liquid
  Ref<Node> next;          ///< "One more win"
  Ref<Label> nextNum;      ///< vouchers for one more win
  Ref<Node> rewardSprite;
  Ref<Label> rewardNum;
  Ref<VipRewardNumCtr> vipReward;
  Ref<Node> tapContinueLabel;
  Ref<Label> skipLabel;

  void Create() override;
  void ShowIn(const EventModule::Win& win, std::function<void()> onComplete);
  bool IOnBackHide() override;
  void HideOut(float duration) override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void FillBall(float fraction);
  void DoAnim();
  void ShowReward();
  void ShowEnd();
  void CloseAfter(int seconds);
  void Close();

  EventModule::Win win_;
  std::function<void()> onComplete_;
  bool isAnimationOver_ = false;
  Tween ballAnimation_, rewardAnimation_, closeCountdown_;
};
