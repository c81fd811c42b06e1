#include "events/centre/EventView.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "engine/scene/Scenes.h"
#include "events/centre/EventModule.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
std::string PictureOf(int event) { return fmt::format("DailyEventAtlas:AC_ICON_{}", std::max(event, 1)); }

std::string Moment(int64_t time) {
  const DateTime at = TimeUtil::Timestamp2LocalDateTime(time);
  return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", at.Month, at.Day, at.Year, at.Hour, at.Minute,
                     at.Second);
}

const EventModel::Event* Find(const std::vector<EventModel::Event>& events, int id) {
  const auto at = std::find_if(events.begin(), events.end(), [id](auto& event) { return event.id == id; });
  return at == events.end() ? nullptr : &*at;
}
}  // namespace

void EventTabBtn::ShowBadge(int waiting) {
  badgeSprite->setActive(waiting > 0);
  badgeNum->setText(std::to_string(waiting));
}

void EventInfo::Init(const EventModel::Event& event) {
  const EventData& data = *EventData::GetDataById(event.id);
  typeSprite->setSprite(PictureOf(event.id));
  nameLabel->setText(data.m_Name);
  infoLabel->setText(data.m_Des);
  periodLabel->setText(Moment(event.start) + " - " + Moment(event.end));
}

void UIEventItem::Init(const EventRewardsData& goal) {
  const int now = std::min(EventModel::State().ProgressOf(goal.m_Id).progress, goal.m_TargetNum);
  const auto status = EventModel::Of(goal);
  const bool canCollect = status == EventModel::Status::CanCollect;
  const bool isCollected = status == EventModel::Status::Collected;
  nameLabel->setText(goal.m_Name);
  conditionLabel->setText(StrUtil::Fill(
      goal.m_Des, "[num]",
      goal.m_divisor < 2 ? std::to_string(now) : fmt::format("{:.2f}", double(now) / goal.m_divisor)));
  progress->setValue(goal.m_TargetNum > 0 ? float(now) / float(goal.m_TargetNum) : 1);
  progress->fillSprite->setSprite(status == EventModel::Status::Unavailable ? "kit:fill_yellow"
                                                                            : "kit:fill_green");
  for (size_t i = 0; i < rewardItems.size(); ++i) {
    const bool isThere = i < goal.RewardItems.size() && goal.RewardItems[i];
    rewardItems[i]->node().setActive(isThere);
    if (isThere) rewardItems[i]->Init(*goal.RewardItems[i]);
  }
  row->setSprite(canCollect ? "kit:row_own" : "kit:row");
  light->setActive(canCollect);
  collectBtn->node().setActive(!isCollected);
  collectBtn->setClickable(canCollect);
  receivedLabel->setActive(isCollected);
}

// ---- the page

void EventView::Create() {
  Page::Create();
  EventModel::State().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
  items->onButton = [this](int row, std::string_view) {
    if (row >= 0 && size_t(row) < goals_.size()) EventModule::Get()->Collect(goals_[size_t(row)]->m_Id);
  };
}

void EventView::Init() {
  current_ = kDaily;
  tabs->reset();
  UpdateTabBtns();
  UpdateContent(true);
}

void EventView::Refresh() {
  const int before = current_;
  UpdateTabBtns();
  UpdateContent(current_ != before);
}

/// Returns the tabs for the server's last data. An event that has ended has no tab.
std::vector<EventView::Tab> EventView::TabsNow() {
  std::vector<Tab> now{{kDaily, "DailyRewardTabBtn", "Daily Reward", "DailyEventAtlas:AC_Daily_ICON",
                        EventModel::UnclaimedTasks()}};
  for (const auto& event : EventModel::Running())
    now.push_back({event.id, fmt::format("EventTabBtn{:02}", event.id),
                   EventData::GetDataById(event.id)->m_Name, PictureOf(event.id),
                   EventModel::UnclaimedRewards(event)});
  if (!EventModel::ComingSoon().empty())
    now.push_back({kComingSoon, "ComingSoonTabBtn", "Coming Soon", "DailyEventAtlas:AC_Notice_ICON", 0});
  return now;
}

void EventView::UpdateTabBtns() {
  constexpr float kPitch = 83;
  shown_ = TabsNow();
  if (std::none_of(shown_.begin(), shown_.end(), [this](auto& tab) { return tab.id == current_; }))
    current_ = kDaily;
  while (tabBtns_.size() < shown_.size()) {
    const size_t place = tabBtns_.size();
    Ref<EventTabBtn> made = instantiate("Brenn/_Event/EventTabBtn", tabParent.get())->get<EventTabBtn>();
    made->node().setY(-kPitch * float(place));
    made->toggle->onChange.connect(*this, [this, place](bool on) {
      if (on) OnClickTabBtn(shown_[place].id);
    });
    tabBtns_.push_back(made);
  }
  for (size_t i = 0; i < tabBtns_.size(); ++i) {
    EventTabBtn& button = *tabBtns_[i];
    button.node().setActive(i < shown_.size());
    if (i >= shown_.size()) continue;
    const Tab& tab = shown_[i];
    button.node().setName(tab.node);
    button.nameLabel->setText(tab.name);
    button.typeSprite->setSprite(tab.picture);
    button.ShowBadge(tab.waiting);
    button.toggle->set(tab.id == current_, false);
  }
  tabs->contentChanged();
}

void EventView::OnClickTabBtn(int tab) {
  if (std::exchange(current_, tab) != tab) UpdateContent(true);
}

void EventView::UpdateContent(bool isNew) {
  hamperCoinLabel->setText(StrUtil::GetNumWithComma(EventModel::State().Has(Var::ITEM_TYPE_HAMPER_COIN)));
  dailyRewardsObj->setActive(current_ == kDaily);
  eventObj->setActive(current_ > kDaily);
  comingSoonObj->setActive(current_ == kComingSoon);

  if (current_ == kDaily) {
    eventTier->Init(TierModel::Current(EventModel::State().WinsToday()));
    isNew ? dailyTaskView->Show() : dailyTaskView->UpdateUi();
  } else if (current_ == kComingSoon) {
    const auto events = EventModel::ComingSoon();
    for (size_t i = 0; i < comingSoon.size(); ++i) {
      comingSoon[i]->node().setActive(i < events.size());
      if (i < events.size()) comingSoon[i]->Init(events[i]);
    }
  } else if (const auto running = EventModel::Running(); const auto* event = Find(running, current_)) {
    eventInfo->Init(*event);
    goals_ = EventData::GetDataById(current_)->GetRewardsData();
    if (!isNew) return items->Refresh(int(goals_.size()));
    items->Show(int(goals_.size()), "Brenn/_Event/UIEventItem",
                [this](Node& row, int goal) { row.get<UIEventItem>()->Init(*goals_[size_t(goal)]); });
  }
}

void EventView::OnShowAllReward() { DlgPanelCtr::Open<VictoryRewardDlgCtr>(0.5f); }
