/*
 * Fills the list of ways to earn festival coins, links each row to the screen where the player
 * earns them, and runs the button for video ads. `Show` builds `rowData_` from the activity table
 * and a few fixed rows; taps and `Fill` then look a row up by its index. Limits and prizes come
 * from the table, the player's progress from `ActivityState`. Both components ask `canEarnCoins`
 * last, when nothing else prevents the action, because it may show a message.
 */
#include "events/festival/CoinTaskList.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "net/NetMgr.h"
#include "offers/wheel/SlotCtr.h"
#include "platform/Payment.h"
#include "platform/Platform.h"
#include "ui/MenuLink.h"

namespace {

MenuPanelCtr& OpenMenu(bool showMainPanel) {
  MenuSceneCtr::Instance().HideAllUI();
  MenuPanelCtr::Instance().Show(showMainPanel);
  return MenuPanelCtr::Instance();
}
void Open8Ball() { OpenMenu(/*showMainPanel=*/false).On8Ball_1v1Mode(); }
void Open9Ball() { OpenMenu(/*showMainPanel=*/false).On9Ball_1v1Mode(); }
void OpenTour() { OpenMenu(/*showMainPanel=*/false).On8Ball_TourMode(); }
void OpenWheel() {
  OpenMenu(/*showMainPanel=*/true);
  MenuLink::Open("prize wheel");
}
void OpenPaidWheel() {
  OpenMenu(/*showMainPanel=*/true);
  SlotCtr::ShowPay();
}
void OpenFriends() {
  OpenMenu(/*showMainPanel=*/true);
  MenuLink::Open("friends");
}
void OpenCoinPacks() { MenuLink::Open("coin store"); }
void OpenGemPacks() { MenuLink::Open("gem store"); }

/// Opens the screen where the player does a task, which has an id in each of the two festivals.
struct TaskScreen {
  int midsummerId, winterId;
  void (*open)();
};
// The ids of the two festivals don't overlap, so a search needs no activity id: 64 and 125 both
// open the wheel.
constexpr TaskScreen kTaskScreens[] = {
    {61, 122, Open8Ball},     {62, 123, Open9Ball},   {63, 124, OpenTour},   {64, 125, OpenWheel},
    {65, 126, OpenPaidWheel}, {66, 127, OpenFriends}, {67, 128, OpenFriends}};

/// Returns the function that opens the task's screen; null for an unknown task.
auto ScreenOf(int task) -> void (*)() {
  for (const TaskScreen& screen : kTaskScreens)
    if (task == screen.midsummerId || task == screen.winterId) return screen.open;
  return nullptr;
}

constexpr int kNotListed = 3;  // `m_SubType` of tasks that the list doesn't show

/// Returns the festival's task whose `m_VisitName` contains `visitName`, such as "WATCH_VIDEOS".
const ActivityContentData* FindTask(int activity, std::string_view visitName) {
  // This matches a part of the name, so `visitName` must be specific. The underscore that ends
  // "PURCHASE_ID6_" keeps it from matching a name with "PURCHASE_ID60_". Callers must be ready for
  // null.
  return ActivityContentData::Datas().Find([=](const auto& row) {
    return row.m_ActivityId == activity && row.m_VisitName.find(visitName) != std::string::npos;
  });
}
const ActivityContentData* VideoTaskOf(int activity) { return FindTask(activity, "WATCH_VIDEOS"); }

// Counts the first reward only. A missing task, an empty list or an empty first entry gives 0, so
// rows can pass a null `data`.
int CoinsOf(const ActivityContentData* task) {
  const bool hasReward = task && !task->RewardItems.empty() && task->RewardItems[0];
  return hasReward ? task->RewardItems[0]->Num : 0;
}

}  // namespace

// ---- the tasks

void CoinTaskList::Create() {
  rows->onButton = [this](int index, std::string_view) {
    if (index < 0 || size_t(index) >= rowData_.size()) return;
    // A copy, because `Show` clears `rowData_` and would invalidate a reference if it ran during
    // the calls below.
    const Row row = rowData_[size_t(index)];
    if (row.openScreen && !(marksDone && IsDone(row)) && (!canEarnCoins || canEarnCoins())) row.openScreen();
  };
}

// The test of `note` must come first: a row with a note may have null `data`. A negative limit
// means that the task is never done; with a limit of 3, it is done from the third time on.
bool CoinTaskList::IsDone(const Row& row) const {
  return !row.note && row.data->m_TopLimit >= 0 &&
         ActivityState::Of(activity).ProgressOf(row.data->m_Id).doneTimes >= row.data->m_TopLimit;
}

// The rows own nothing: `data` and `title` point into the activity table, which must stay loaded
// and unchanged while they are in use.
void CoinTaskList::Show() {
  rowData_.clear();
  // Tasks with "GBMAN" in their name give gingerbread, not festival coins.
  for (const auto& data : ActivityContentData::Datas())
    if (data.m_ActivityId == activity && data.m_SubType >= 0 && data.m_SubType != kNotListed &&
        data.m_VisitName.find("GBMAN") == std::string::npos)
      rowData_.push_back({&data, data.m_Des.c_str(), /*note=*/nullptr, ScreenOf(data.m_Id)});
  // The rows with a note take only their prize from the table. If the task isn't found, the row
  // still appears, with "+0".
  rowData_.push_back(
      {FindTask(activity, "BANK_SHOT"), "Play with style", "Banks, combinations...", Open8Ball});
  // There is a reward for each pack. The list shows that of the smallest pack of coins (0) and of gems (6).
  if (Payment::Current()) {
    rowData_.push_back(
        {FindTask(activity, "PURCHASE_ID0_"), "Packs of coins", "Larger ones bring more", OpenCoinPacks});
    rowData_.push_back(
        {FindTask(activity, "PURCHASE_ID6_"), "Packs of gems", "Larger ones bring more", OpenGemPacks});
  }
  rows->Show(int(rowData_.size()), row, [this](Node& node, int index) {
    Fill(mustExist(node.get<FestivalGetCoinLimitItem>()), rowData_[size_t(index)]);
  });
}

void CoinTaskList::OpenCoinStore() {
  if (Payment::Current()) return OpenCoinPacks();
  Platform::ToastShort("The festival's tasks bring more coins.");
}

void CoinTaskList::Refresh() { rows->Refresh(); }

// Sets each part to visible or hidden explicitly, so a row that is filled again keeps no tick or
// progress bar from before.
void CoinTaskList::Fill(FestivalGetCoinLimitItem& item, const Row& row) const {
  const bool isCounted = !row.note, isDone = marksDone && IsDone(row);
  item.title->setText(row.title);
  item.note->setText(isCounted ? "" : row.note);
  item.note->node().setActive(!isCounted);
  item.progress->node().setActive(isCounted);
  item.count->node().setActive(isCounted);
  item.done->setActive(isDone);
  item.prize->setActive(!isDone);
  item.icon->setSprite(coin);
  item.amount->setText(fmt::format("+{}", CoinsOf(row.data)));
  // From here on `row.data` is dereferenced, which only rows without a note allow.
  if (!isCounted) return;
  const int doneTimes = ActivityState::Of(activity).ProgressOf(row.data->m_Id).doneTimes;
  // At least 1, so that a limit of 0 or below can't cause a division by zero. For 2 of 5, the
  // label shows "2/5" and the bar 0.4.
  const int limit = std::max(row.data->m_TopLimit, 1);
  item.count->setText(fmt::format("{}/{}", doneTimes, limit));
  item.progress->setValue(float(doneTimes) / float(limit));
  item.progress->fillSprite->setSprite(doneTimes >= limit ? "kit:fill_green" : "kit:fill_yellow");
}

// ---- the video ad

void FestivalVideoBtn::Create() {
  node().get<Button>()->onClick.connect(*this, [this] {
    if (MsUntilNextVideo() == 0 && (!canEarnCoins || canEarnCoins())) MenuLink::Open("videos");
  });
}

// Returns 0 while videos are left in the series, and also when the wait is over but the task isn't
// renewed yet; `Update` tells these cases apart by `doneTimes`. The server's clock is used because
// `nextRefreshTime` is compared with it.
int64_t FestivalVideoBtn::MsUntilNextVideo() const {
  const auto* video = VideoTaskOf(activity);
  if (!video) return 0;
  const auto& progress = ActivityState::Of(activity).ProgressOf(video->m_Id);
  if (progress.doneTimes < video->m_TopLimit) return 0;
  return std::max<int64_t>(progress.nextRefreshTime - TimeUtil::CurrentTimeMills_Server(), 0);
}

void FestivalVideoBtn::Update(float) {
  constexpr int64_t kMinRequestPauseMs = 10000;  // between two requests to renew the task
  const auto* video = VideoTaskOf(activity);
  if (!video || !Platform::IsVersionValid_PlayVideo()) return node().setActive(false);
  const int64_t msLeft = MsUntilNextVideo();
  watch->setActive(msLeft == 0);
  leftTime->node().setActive(msLeft > 0);
  amount->setText(fmt::format("+{}", CoinsOf(video)));
  // 1 ms and 1000 ms both give 1, 1001 ms gives 2, so the countdown reaches 0 only when the wait
  // is over.
  leftTime->setText(TimeUtil::GetTimeString_ms(float((msLeft + 999) / 1000)));  // rounded up
  // When the player has waited long enough, the server renews the task only if it is requested.
  const bool needsRenewal =
      msLeft == 0 && ActivityState::Of(activity).ProgressOf(video->m_Id).doneTimes >= video->m_TopLimit;
  const int64_t nowMs = TimeUtil::CurrentTimeMills();
  // Without a login, `lastRequestMs_` stays unchanged, so the request goes out as soon as the
  // player is logged in.
  if (!needsRenewal || nowMs - lastRequestMs_ < kMinRequestPauseMs || !NetMgr::Instance().IsLoginSuccessed())
    return;
  // Set without waiting for an answer: later updates don't repeat the request at once, but do so
  // after the pause if the task still isn't renewed.
  lastRequestMs_ = nowMs;
  NetMgr::Instance().HandleActivityContentRequest(Var::HANDLE_ACTIVITY_CONTENT_REFRESH, activity,
                                                  {video->m_Id}, /*progressAdds=*/{1});
}
