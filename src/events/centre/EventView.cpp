/*
 * Draws the event centre's page from `EventModel` and passes clicks on a goal's button to
 * `EventModule`. `Init` starts on the daily tab; after that, a change of the activity state leads
 * to `Refresh` while the page is visible. Both first rebuild the tabs, which can move
 * `currentTabId_` back to the daily tab, and only then fill the content for that id. The page
 * never changes the model itself, so a claimed prize looks claimed only once the state has
 * changed.
 */
#include "events/centre/EventView.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "engine/scene/Scenes.h"
#include "events/centre/EventModule.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// The icons are numbered from 1.
std::string ImageOf(int event) { return fmt::format("DailyEventAtlas:AC_ICON_{}", std::max(event, 1)); }

std::string FormatDateTime(int64_t time) {
  const DateTime at = TimeUtil::Timestamp2LocalDateTime(time);
  return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", at.Month, at.Day, at.Year, at.Hour, at.Minute,
                     at.Second);
}

// Returns a pointer into `events`, so the caller must keep that vector alive while using it. The
// result is null if no event has this id.
const EventModel::Event* FindEvent(const std::vector<EventModel::Event>& events, int id) {
  const auto at = std::find_if(events.begin(), events.end(), [id](auto& event) { return event.id == id; });
  return at == events.end() ? nullptr : &*at;
}
}  // namespace

void EventTabBtn::ShowBadge(int unclaimed) {
  badgeSprite->setActive(unclaimed > 0);
  badgeNum->setText(std::to_string(unclaimed));
}

// The event's id must have a row in the `EventData` table, because the texts come from there; only
// the period comes from `event`.
void EventInfo::Init(const EventModel::Event& event) {
  const EventData& data = *EventData::GetDataById(event.id);
  typeSprite->setSprite(ImageOf(event.id));
  nameLabel->setText(data.m_Name);
  infoLabel->setText(data.m_Des);
  periodLabel->setText(FormatDateTime(event.start) + " - " + FormatDateTime(event.end));
}

void UIEventItem::Init(const EventRewardsData& goal) {
  // Progress beyond the goal is cut off: 12 of 10 is shown as 10, and the bar stays within 0 to 1.
  const int currentProgress = std::min(EventModel::State().ProgressOf(goal.m_Id).progress, goal.m_TargetNum);
  const auto status = EventModel::StatusOf(goal);
  const bool canCollect = status == EventModel::Status::CanCollect;
  const bool isCollected = status == EventModel::Status::Collected;
  nameLabel->setText(goal.m_Name);
  // A divisor of 2 or more turns the count into a decimal number: 1234 with a divisor of 1000 is
  // shown as 1.23. With a smaller divisor the whole number is shown, so a divisor of 0 is never
  // used.
  conditionLabel->setText(
      StrUtil::Replace(goal.m_Des, "[num]",
                       goal.m_divisor < 2 ? std::to_string(currentProgress)
                                          : fmt::format("{:.2f}", double(currentProgress) / goal.m_divisor)));
  // A goal without a positive target counts as full, which also avoids a division by zero.
  progress->setValue(goal.m_TargetNum > 0 ? float(currentProgress) / float(goal.m_TargetNum) : 1);
  progress->fillSprite->setSprite(status == EventModel::Status::Unavailable ? "kit:fill_yellow"
                                                                            : "kit:fill_green");
  // The row has a fixed number of places for prizes. A place is hidden if the goal has fewer
  // prizes or a null entry there; prizes beyond the last place are not shown.
  for (size_t i = 0; i < rewardItems.size(); ++i) {
    const bool hasPrize = i < goal.RewardItems.size() && goal.RewardItems[i];
    rewardItems[i]->node().setActive(hasPrize);
    if (hasPrize) rewardItems[i]->Init(*goal.RewardItems[i]);
  }
  row->setSprite(canCollect ? "kit:row_own" : "kit:row");  // "row_own": the highlighted background
  light->setActive(canCollect);
  // Before the goal is reached, the button is visible but can't be clicked. Once the prize is
  // claimed, the label takes its place.
  collectBtn->node().setActive(!isCollected);
  collectBtn->setClickable(canCollect);
  receivedLabel->setActive(isCollected);
}

// ---- the page

void EventView::Create() {
  Page::Create();
  // A hidden page can skip changes, because `Init` builds the tabs and the content from the
  // current state anyway.
  EventModel::State().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
  // The list reports only the row, and `goals_` translates it into the id for the server. So
  // `goals_` must keep the order of the rows.
  items->onButton = [this](int row, std::string_view) {
    if (row >= 0 && size_t(row) < goals_.size()) EventModule::Get()->Collect(goals_[size_t(row)]->m_Id);
  };
}

void EventView::Init() {
  currentTabId_ = kDaily;
  tabs->reset();
  UpdateTabBtns();
  UpdateContent(/*isNewTab=*/true);
}

// If the open event is no longer running, `UpdateTabBtns` falls back to the daily tab. For
// example, the id goes from 7 to 0; the content then counts as a new tab and is shown afresh
// instead of updated.
void EventView::Refresh() {
  const int before = currentTabId_;
  UpdateTabBtns();
  UpdateContent(currentTabId_ != before);
}

/// Returns the tabs for the server's last list of events.
std::vector<EventView::Tab> EventView::CurrentTabs() {
  // Ids of events share one range with `kDaily` and `kComingSoon`, so no event may have the id 0
  // or -1.
  std::vector<Tab> currentTabs{{kDaily, "DailyRewardTabBtn", "Daily Reward", "DailyEventAtlas:AC_Daily_ICON",
                                EventModel::UnclaimedTasks()}};
  for (const auto& event : EventModel::RunningEvents())
    currentTabs.push_back({event.id, fmt::format("EventTabBtn{:02}", event.id),
                           EventData::GetDataById(event.id)->m_Name, ImageOf(event.id),
                           EventModel::UnclaimedRewards(event)});
  if (!EventModel::ComingSoon().empty())
    currentTabs.push_back(
        {kComingSoon, "ComingSoonTabBtn", "Coming Soon", "DailyEventAtlas:AC_Notice_ICON", 0});
  return currentTabs;
}

void EventView::UpdateTabBtns() {
  constexpr float kTabPitch = 83;
  shownTabs_ = CurrentTabs();
  if (std::none_of(shownTabs_.begin(), shownTabs_.end(),
                   [this](auto& tab) { return tab.id == currentTabId_; }))
    currentTabId_ = kDaily;
  // Buttons are added when needed and kept for later; surplus ones are hidden below. Button 2 sits
  // at -166.
  while (tabBtns_.size() < shownTabs_.size()) {
    const size_t index = tabBtns_.size();
    Ref<EventTabBtn> button = instantiate("Brenn/_Event/EventTabBtn", tabParent.get())->get<EventTabBtn>();
    button->node().setY(-kTabPitch * float(index));
    // Captures the position, not the tab's id: after a change of the list, the same button can
    // stand for another event. The id is looked up at the click.
    button->toggle->onChange.connect(*this, [this, index](bool on) {
      if (on) OnClickTabBtn(shownTabs_[index].id);
    });
    tabBtns_.push_back(button);
  }
  for (size_t i = 0; i < tabBtns_.size(); ++i) {
    EventTabBtn& button = *tabBtns_[i];
    button.node().setActive(i < shownTabs_.size());
    if (i >= shownTabs_.size()) continue;
    const Tab& tab = shownTabs_[i];
    button.node().setName(tab.nodeName);
    button.nameLabel->setText(tab.name);
    button.typeSprite->setSprite(tab.image);
    button.ShowBadge(tab.unclaimed);
    // Sets the toggle silently, since it only mirrors `currentTabId_` and is not a click by the
    // player.
    button.toggle->set(tab.id == currentTabId_, /*notify=*/false);
  }
  tabs->contentChanged();
}

void EventView::OnClickTabBtn(int tab) {
  // `exchange` returns the previous id, so a click on the open tab does nothing.
  if (std::exchange(currentTabId_, tab) != tab) UpdateContent(/*isNewTab=*/true);
}

void EventView::UpdateContent(bool isNewTab) {
  hamperCoinLabel->setText(
      StrUtil::GetNumWithComma(EventModel::State().AmountOf(Var::ITEM_TYPE_HAMPER_COIN)));
  // Exactly one of the three areas is visible: an id that is neither of the two constants belongs
  // to an event.
  dailyRewardsObj->setActive(currentTabId_ == kDaily);
  eventObj->setActive(currentTabId_ != kDaily && currentTabId_ != kComingSoon);
  comingSoonObj->setActive(currentTabId_ == kComingSoon);

  if (currentTabId_ == kDaily) {
    eventTier->Init(TierModel::Current(EventModel::State().WinsToday()));
    isNewTab ? dailyTaskView->Show() : dailyTaskView->UpdateUi();
  } else if (currentTabId_ == kComingSoon) {
    const auto events = EventModel::ComingSoon();
    for (size_t i = 0; i < comingSoon.size(); ++i) {
      comingSoon[i]->node().setActive(i < events.size());
      if (i < events.size()) comingSoon[i]->Init(events[i]);
    }
  } else if (const auto running = EventModel::RunningEvents();
             const auto* event = FindEvent(running, currentTabId_)) {
    eventInfo->Init(*event);
    // Must be replaced before the list is updated: the callback below reads the member by index
    // whenever it fills a row, and holds no copy of the goals.
    goals_ = EventData::GetDataById(currentTabId_)->GetRewardsData();
    if (!isNewTab) return items->Refresh(int(goals_.size()));
    items->Show(int(goals_.size()), "Brenn/_Event/UIEventItem",
                [this](Node& row, int goal) { row.get<UIEventItem>()->Init(*goals_[size_t(goal)]); });
  }
}

void EventView::OnShowAllReward() { DlgPanelCtr::Open<VictoryRewardDlgCtr>(0.5f); }
