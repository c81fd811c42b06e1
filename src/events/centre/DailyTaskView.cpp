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
  const bool isSprite = data.m_Sign.find(':') != std::string::npos;
  icon->node().setActive(isSprite);
  sign->node().setActive(!isSprite);
  isSprite ? icon->setSprite(data.m_Sign) : sign->setText(data.m_Sign);
  nameLabel->setText(data.m_Name);
  dspLabel->setText(data.m_Des);
  const int done = std::min(EventModel::State().ProgressOf(id_).progress, data.m_TargetNum);
  const bool isDone = EventModel::Of(data) != EventModel::Status::Unavailable;
  countLabel->setText(fmt::format("{}/{}", done, data.m_TargetNum));
  progress->setValue(isDone ? 1 : float(done) / float(data.m_TargetNum));
  progress->fillSprite->setSprite(isDone ? "kit:fill_green" : "kit:fill_yellow");
  row->setSprite(isDone ? "kit:row_own" : "kit:row");
  if (data.RewardItem) reward->Init(*data.RewardItem);
  collectBtn->node().setActive(isDone);
  refreshBtn->node().setActive(!isDone && task.refreshedTimes == 0);
}

void UIDailyTaskItem::Put(float y) {
  move_.kill();
  size_.kill();
  node().setY(y);
  node().setScale(1);
  row->setAlpha(1);
}
void UIDailyTaskItem::Glide(float y) {
  move_.kill();
  move_ = tween(*this, localY(node()), y, 0.3f);
}
void UIDailyTaskItem::Spring(float y) {
  Put(y);
  node().setScale(0.5f);
  row->setAlpha(0);
  size_ = sequence(*this);
  size_.append(tween(*this, uniformScale(node()), 1.0f, 0.35f).from(0.5f).ease(Ease::BackOut));
  size_.join(tween(*this, alpha(*row), 1.0f, 0.2f).from(0.0f));
}
void UIDailyTaskItem::Hide() {
  id_ = 0;  // its buttons can still be pressed
  size_.kill();
  size_ = sequence(*this);
  size_.append(tween(*this, uniformScale(node()), 0.5f, DailyTaskView::kLeave).ease(Ease::BackIn));
  size_.join(tween(*this, alpha(*row), 0.0f, DailyTaskView::kLeave));
}
void UIDailyTaskItem::Clear() {
  id_ = 0;
  node().setActive(false);
}

// ---- all of them

void DailyTaskView::Create() {
  for (const auto& item : items) slots_.push_back(item->node().position().y);
}

void DailyTaskView::Show() {
  leaving_.kill();
  for (auto& item : items) item->Clear();
  Place(false);
}

void DailyTaskView::UpdateUi() {
  if (leaving_.playing()) return;  // it calls `Place` when it ends
  const auto tasks = EventModel::Tasks();
  bool leaves = false;
  for (auto& item : items) {
    if (item->Id() == 0 ||
        std::any_of(tasks.begin(), tasks.end(), [&](auto& task) { return task.data->m_Id == item->Id(); }))
      continue;
    item->Hide();
    leaves = true;
  }
  if (!leaves) return Place(true);
  leaving_ = after(*this, kLeave, [this] { Place(true); });
}

/// Each row belongs to a task. The row of a task that stays moves to its new position; the rows of other
/// tasks are used for new tasks.
void DailyTaskView::Place(bool moves) {
  const auto tasks = EventModel::Tasks();
  const auto isTask = [&](int id) {
    return std::any_of(tasks.begin(), tasks.end(), [id](auto& task) { return task.data->m_Id == id; });
  };
  for (size_t slot = 0; slot < items.size(); ++slot) {
    if (slot >= tasks.size()) {
      items[slot]->Clear();
      continue;
    }
    const auto rest = items.begin() + ptrdiff_t(slot);
    auto at =
        std::find_if(rest, items.end(), [&](auto& item) { return item->Id() == tasks[slot].data->m_Id; });
    const bool isNew = at == items.end();
    if (isNew) at = std::find_if(rest, items.end(), [&](auto& item) { return !isTask(item->Id()); });
    if (at == items.end()) at = rest;
    std::iter_swap(rest, at);
    UIDailyTaskItem& item = *items[slot];
    item.Init(tasks[slot]);
    !moves ? item.Put(slots_[slot]) : isNew ? item.Spring(slots_[slot]) : item.Glide(slots_[slot]);
  }
  finishAllTasksLabel->setActive(tasks.empty() && EventModel::State().IsListed());
  const int64_t next = EventModel::State().NextRefreshTime();
  leftTime->node().setActive(next > 0);
  leftTime->Until(next);
}

void DailyTaskView::Update(float) {
  constexpr int64_t kAgain = 10000;  // ms between two requests, if the server still sends yesterday's tasks
  const int64_t now = TimeUtil::CurrentTimeMills(), next = EventModel::State().NextRefreshTime();
  const bool isOver = next > 0 && TimeUtil::CurrentTimeMills_Server() >= next;
  if (!isOver || now - asked_ < kAgain || !NetMgr::Instance().IsLoginSuccessed()) return;
  asked_ = now;
  NetMgr::Instance().GetActivityReqeust();
}

void DailyTaskView::OnInfo() { DlgPanelCtr::Open<DailyTaskInfoDlgCtr>(0.5f); }
