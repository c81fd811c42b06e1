#pragma once
#include <functional>

#include "events/centre/EventModule.h"
#include "events/centre/UITierItem.h"
#include "ui/VipRewardNumCtr.h"

/// The tier of the day, as a win takes it further.
class UITierItemOfWin : public UITierItemOfEvent {
 public:
  /// From the one it shows; a full one makes room for the next.
  void GoTo(const TierModel& model, std::function<void()> onComplete);

 private:
  void Complete();
  void Arrive(const TierModel& model);
  Tween move_;
};

/// After a won online match, over the table: every second win fills a ball, which becomes vouchers, and the
/// tier of the day grows.
class VsResultOfEvent : public DlgPanel {
 public:
  FIELDS(DlgPanel, bg, winTier, ball, ballSprite, surface, next, nextNum, rewardSprite, rewardNum, vipReward,
         tapContinueLabel, skipLabel)
  Ref<Button> bg;
  Ref<UITierItemOfWin> winTier;
  Ref<Node> ball, surface;
  Ref<Sprite> ballSprite;  ///< what is in it
  Ref<Node> next;          ///< "One more win"
  Ref<Label> nextNum;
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
  void Fill(float part);
  void DoAnim();
  void ShowReward();
  void ShowEnd();
  void Skip(int seconds);
  void Close();

  EventModule::Win win_;
  std::function<void()> onComplete_;
  bool over_ = false;  ///< all has been shown
  Tween seq_, reward_, skip_;
};
