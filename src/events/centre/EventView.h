#pragma once
#include <vector>

#include "engine/ui/ScrollView.h"
#include "events/centre/DailyTaskView.h"

/// A tab of the event centre.
class EventTabBtn : public Component {
 public:
  FIELDS(Component, toggle, typeSprite, nameLabel, badgeSprite, badgeNum)
  Ref<Toggle> toggle;
  Ref<Sprite> typeSprite;
  Ref<Label> nameLabel, badgeNum;
  Ref<Node> badgeSprite;

  void ShowBadge(int unclaimed);
};

/// The description and the period of an event.
class EventInfo : public Component {
 public:
  FIELDS(Component, typeSprite, nameLabel, infoLabel, periodLabel)
  Ref<Sprite> typeSprite;
  Ref<Label> nameLabel, infoLabel, periodLabel;

  void Init(const EventModel::Event& event);
};

/// A goal of an event, with its prizes.
class UIEventItem : public PooledWidget {
 public:
  FIELDS(PooledWidget, row, light, nameLabel, conditionLabel, progress, rewardItems, collectBtn,
         receivedLabel)
  Ref<Sprite> row;
  Ref<Node> light;  ///< visible while the prizes can be claimed
  Ref<Label> nameLabel, conditionLabel;
  Ref<Slider> progress;
  std::vector<Ref<UIRewardItem>> rewardItems;
  Ref<Button> collectBtn;
  Ref<Node> receivedLabel;

  void Init(const EventRewardsData& goal);
};

/// The page of the event centre: a tab with today's wins and tasks, a tab for each event, and a tab with the
/// next events.
class EventView : public Page {
 public:
  FIELDS(Page, tabs, tabParent, hamperCoinLabel, dailyRewardsObj, eventTier, dailyTaskView, eventObj,
         eventInfo, items, comingSoonObj, comingSoon)
  ACTIONS(Page, OnShowAllReward)
  Ref<ScrollView> tabs;
  Ref<Node> tabParent;
  Ref<Label> hamperCoinLabel;
  Ref<Node> dailyRewardsObj;
  Ref<UITierItemOfEvent> eventTier;
  Ref<DailyTaskView> dailyTaskView;
  Ref<Node> eventObj;
  Ref<EventInfo> eventInfo;
  Ref<RowList> items;
  Ref<Node> comingSoonObj;
  std::vector<Ref<EventInfo>> comingSoon;

  void Create() override;
  void Refresh() override;
  void OnShowAllReward();

 protected:
  void Init() override;

 private:
  static constexpr int kDaily = 0, kComingSoon = -1;  ///< ids of tabs; the tab of an event has the event's id
  struct Tab {
    int id;
    std::string nodeName, name, image;
    int unclaimed;  ///< prizes that can be claimed
  };
  static std::vector<Tab> CurrentTabs();
  void UpdateTabBtns();
  void OnClickTabBtn(int tab);
  void UpdateContent(bool isNewTab);

  std::vector<Tab> shownTabs_;
  std::vector<Ref<EventTabBtn>> tabBtns_;
  int currentTabId_ = kDaily;
  std::vector<const EventRewardsData*> goals_;  ///< goals of the current event, in the order of the list
};
