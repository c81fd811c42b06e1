#pragma once
#include <array>
#include <vector>

#include "core/reuse/ObjectPoolManager.h"
#include "data/tables/items/GameItem.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "events/centre/EventModel.h"
#include "ui/Countdown.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// A prize of the event centre: a small image and the amount.
class UIRewardItem : public PooledWidget {
 public:
  FIELDS(PooledWidget, itemSprite, numLabel, room)
  Ref<Sprite> itemSprite;
  Ref<Label> numLabel;
  Vec2 room{40, 40};  ///< the image is as large as fits into this size

  void Init(const RewardItem& reward);
};

/// A step on a tier's bar: the prize for a win before the end of the tier.
class UITierStep : public Component {
 public:
  FIELDS(Component, plate, reward, done)
  Ref<Sprite> plate;
  Ref<UIRewardItem> reward;
  Ref<Node> done;  ///< visible when the player has this win

  void UpdateUi(const EventDailyWinRewardData& step, int wins);
};

/// A tier of the prizes for today's wins: its bar, the steps on it, and the great prize at its end.
class UITierItemOfEvent : public Component {
 public:
  FIELDS(Component, bar, glint, finalReward, roundsWonLabel, rounds, stepSize)
  Ref<Slider> bar;
  Maybe<Node> glint;  ///< a spark where the filled part of the bar ends
  Ref<UIRewardItem> finalReward;
  Ref<Label> roundsWonLabel;
  std::string rounds = "{} of {} wins";  ///< text for `roundsWonLabel`
  float stepSize = 1;                    ///< scale of the steps

  void Init(const TierModel& model);

 protected:
  virtual void UpdateUi();
  void SetFraction(float fraction);
  TierModel model_;
  std::vector<Ref<UITierStep>> steps_;
};

/// A tier in the list of all tiers.
class UITierItem : public UITierItemOfEvent {
 public:
  FIELDS(UITierItemOfEvent, row, nameLabel, rays, done)
  Ref<Sprite> row;
  Ref<Sprite> rays;  ///< behind the great prize: brightest for the current tier
  Ref<Label> nameLabel;
  Ref<Node> done;  ///< shown instead of the great prize when the tier is full

 protected:
  void UpdateUi() override;
};

/// All tiers of the day.
class VictoryRewardDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, tierItems, text, leftTime)
  Ref<RowList> tierItems;
  Ref<Label> text;
  Ref<Countdown> leftTime;

  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;
};
