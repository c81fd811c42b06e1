#pragma once
#include <array>

#include "core/values/Var.h"
#include "dialogs/rewards/RewardItem1.h"
#include "proto/offers.fwd.h"
#include "ui/VipBadge.h"
#include "ui/panel/DlgPanel.h"

/// The card of a day in the daily bonus. Its layout is `rewards/Day`.
class DailyBounsItem : public Component {
 public:
  FIELDS(Component, later, today, taken, day, icon, amount, name, check, room, roomToday)
  ACTIONS(Component, OnGet)

  Ref<Node> later, today, taken;  ///< backgrounds: the reward is for a later day, ready, or taken
  Ref<Label> day, amount;
  Maybe<Label> name;
  Ref<Sprite> icon;
  Ref<Node> check;                       ///< check mark of a taken reward
  Vec2 room{78, 58}, roomToday{90, 67};  ///< largest size of the icon; `roomToday`: while its reward is ready
  std::function<void()> onGet;           ///< the player has tapped the card, and its reward is ready

  void UpdateUI(int index, int state);  ///< `state`: Var::DAILYBOUNS_...
  void OnGet() {
    if (state_ == Var::DAILYBOUNS_UNREWARD && onGet) onGet();
  }
  /// Lets the reward fly to its balance and the check mark drop onto the card.
  void AnimateTaking(const RewardItem1& reward);

 private:
  int state_ = Var::DAILYBOUNS_CANNOT_REWARD;
};

/// The daily bonus, with a card for each of seven days. The player taps the card and gets the reward there,
/// without another dialog.
class DailyBounsDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, items, text, vipBadge, hand)
  std::array<Ref<DailyBounsItem>, 7> items;
  Ref<Label> text;
  Ref<VipBadge> vipBadge;
  Ref<Node> hand;  ///< points at the card whose reward is ready

  void Create() override;
  void Refresh() override;
  /// Returns false if the answer doesn't belong to a request of this dialog, or the dialog is closed.
  bool OnResponse_GetReward(const CCGetRewardResponse& answer);

 protected:
  void Init() override { Refresh(); }

 private:
  void RequestReward(int day);
  int requestedDay_ = -1;  ///< the day whose reward was requested, until the answer arrives; -1: none
};
