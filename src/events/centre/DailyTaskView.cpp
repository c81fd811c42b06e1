#include "events/centre/DailyTaskView.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "engine/ui/UiTweens.h"
#include "events/centre/EventModule.h"
#include "net/NetMgr.h"
#include "ui/host/DlgPanelCtr.h"

// ---- a task

void UIDailyTaskItem::Create() {
  collectBtn->onClick.connect(*this, [this] {
    if (id_) EventModule::Get()->Collect(id_);
  });
  refreshBtn->onClick.connect(*this, [this] {
    if (id_) EventModule::Get()->Refresh(id_);
  });
}

void UIDailyTaskItem::Init(const EventModel::Task& task) {
  const EventDailyTaskData& data = *task.data;
  id_ = data.m_Id;
  node().setActive(true);
  const bool isSprite = data.m_Sign.find(':') != std::string::npos;  // "Atlas:sprite"
  icon->node().setActive(isSprite);
  sign->node().setActive(!isSprite);
  isSprite ? icon->setSprite(data.m_Sign) : sign->setText(data.m_Sign);
  nameLabel->setText(data.m_Name);
  dspLabel->setText(data.m_Des);
  const int done = std::min(EventModel::State().ProgressOf(id_).progress, data.m_TargetNum);
  const bool isDone = EventModel::StatusOf(data) != EventModel::Status::Unavailable;
  countLabel->setText(fmt::format("{}/{}", done, data.m_TargetNum));
  progress->setValue(isDone ? 1 : float(done) / float(data.m_TargetNum));
  progress->fillSprite->setSprite(isDone ? "kit:fill_green" : "kit:fill_yellow");
  row->setSprite(isDone ? "kit:row_own" : "kit:row");
  if (data.RewardItem) reward->Init(*data.RewardItem);
  collectBtn->node().setActive(isDone);
  refreshBtn->node().setActive(!isDone && task.refreshedTimes == 0);
}

void UIDailyTaskItem::PlaceAt(float y) {
  moveTween_.kill();
  scaleTween_.kill();
  node().setY(y);
  node().setScale(1);
  row->setAlpha(1);
}
void UIDailyTaskItem::SlideTo(float y) {
  moveTween_.kill();
  moveTween_ = tween(*this, localY(node()), y, 0.3f);
}
void UIDailyTaskItem::AppearAt(float y) {
  PlaceAt(y);
  node().setScale(0.5f);
  row->setAlpha(0);
  scaleTween_ = sequence(*this);
  scaleTween_.append(tween(*this, uniformScale(node()), 1.0f, 0.35f).from(0.5f).ease(Ease::BackOut));
  scaleTween_.join(tween(*this, alpha(*row), 1.0f, 0.2f).from(0.0f));
}
void UIDailyTaskItem::Disappear() {
  id_ = 0;  // the buttons can still be pressed, but do nothing without an id
  scaleTween_.kill();
  scaleTween_ = sequence(*this);
  scaleTween_.append(
      tween(*this, uniformScale(node()), 0.5f, DailyTaskView::kDisappearSeconds).ease(Ease::BackIn));
  scaleTween_.join(tween(*this, alpha(*row), 0.0f, DailyTaskView::kDisappearSeconds));
}
void UIDailyTaskItem::Clear() {
  id_ = 0;
  node().setActive(false);
}

// ---- the list

void DailyTaskView::Create() {
  for (const auto& item : items) rowY_.push_back(item->node().position().y);
}

void DailyTaskView::Show() {
  disappearing_.kill();
  for (auto& item : items) item->Clear();
  ArrangeRows(/*isAnimated=*/false);
}

void DailyTaskView::UpdateUi() {
  if (disappearing_.playing()) return;  // `ArrangeRows` runs after this animation
  const auto tasks = EventModel::Tasks();
  bool anyDisappears = false;
  for (auto& item : items) {
    if (item->Id() == 0 ||
        std::any_of(tasks.begin(), tasks.end(), [&](auto& task) { return task.data->m_Id == item->Id(); }))
      continue;
    item->Disappear();
    anyDisappears = true;
  }
  if (!anyDisappears) return ArrangeRows(/*isAnimated=*/true);
  disappearing_ = after(*this, kDisappearSeconds, [this] { ArrangeRows(/*isAnimated=*/true); });
}

/// Each row belongs to a task. The row of a task that stays in the list slides to its new position. The rows
/// of removed tasks are used for new tasks.
void DailyTaskView::ArrangeRows(bool isAnimated) {
  const auto tasks = EventModel::Tasks();
  const auto isCurrentTask = [&](int id) {
    return std::any_of(tasks.begin(), tasks.end(), [id](auto& task) { return task.data->m_Id == id; });
  };
  for (size_t slot = 0; slot < items.size(); ++slot) {
    if (slot >= tasks.size()) {
      items[slot]->Clear();
      continue;
    }
    // Swap the task's row into this slot. A new task gets a row without a current task.
    const auto slotRow = items.begin() + ptrdiff_t(slot);
    auto taskRow =
        std::find_if(slotRow, items.end(), [&](auto& item) { return item->Id() == tasks[slot].data->m_Id; });
    const bool isNew = taskRow == items.end();
    if (isNew)
      taskRow = std::find_if(slotRow, items.end(), [&](auto& item) { return !isCurrentTask(item->Id()); });
    // If there are more tasks than rows, all rows may belong to current tasks. Then take the row in this
    // slot.
    if (taskRow == items.end()) taskRow = slotRow;
    std::iter_swap(slotRow, taskRow);
    UIDailyTaskItem& item = *items[slot];
    item.Init(tasks[slot]);
    if (!isAnimated)
      item.PlaceAt(rowY_[slot]);
    else if (isNew)
      item.AppearAt(rowY_[slot]);
    else
      item.SlideTo(rowY_[slot]);
  }
  finishAllTasksLabel->setActive(tasks.empty() && EventModel::State().IsListed());
  const int64_t nextRefresh = EventModel::State().NextRefreshTime();
  leftTime->node().setActive(nextRefresh > 0);
  leftTime->CountDownTo(nextRefresh);
}

void DailyTaskView::Update(float) {
  // An answer may still contain yesterday's tasks. Then the next request follows after this pause.
  constexpr int64_t kMinRequestPauseMs = 10000;
  const int64_t nowMs = TimeUtil::CurrentTimeMills(), nextRefresh = EventModel::State().NextRefreshTime();
  const bool areTasksOutdated = nextRefresh > 0 && TimeUtil::CurrentTimeMills_Server() >= nextRefresh;
  if (!areTasksOutdated || nowMs - lastRequestMs_ < kMinRequestPauseMs ||
      !NetMgr::Instance().IsLoginSuccessed())
    return;
  lastRequestMs_ = nowMs;
  NetMgr::Instance().GetActivityReqeust();
}

void DailyTaskView::OnInfo() { DlgPanelCtr::Open<DailyTaskInfoDlgCtr>(0.5f); }
