#pragma once
#include <array>

#include "dialogs/rewards/RewardItem1.h"
#include "proto/offers.fwd.h"
#include "ui/VipBadge.h"
#include "ui/panel/DlgPanel.h"

/// One day of the week's bonus: still to come, ready, or taken. `rewards/Day`.
class DailyBounsItem : public Component {
 public:
  FIELDS(Component, later, today, taken, day, icon, amount, name, check, room, roomToday)
  ACTIONS(Component, OnGet)

  Ref<Node> later, today, taken;
  Ref<Label> day, amount;
  Maybe<Label> name;
  Ref<Sprite> icon;
  Ref<Node> check;
  Vec2 room{78, 58}, roomToday{90, 67};  ///< for the picture
  std::function<void()> get;

  void UpdateUI(int index, int state);
  void OnGet() {
    if (state_ == 1 && get) get();
  }
  /// The prize flies off, and the check falls on the card.
  void Take(const RewardItem1& reward);

 private:
  int state_ = -1;
};

/// Seven days of gifts. One taps the card itself, and it is taken in its place.
class DailyBounsDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, items, text, vipBadge, hand)
  std::array<Ref<DailyBounsItem>, 7> items;
  Ref<Label> text;
  Ref<VipBadge> vipBadge;
  Ref<Node> hand;

  void Create() override;
  void Refresh() override;
  /// False when this dialog did not ask for it.
  bool OnResponse_GetReward(const CCGetRewardResponse& answer);

 protected:
  void Init() override { Refresh(); }

 private:
  void Get(int day);
  int asked_ = -1;  ///< the day that the server has not answered yet
};
