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

MenuPanelCtr& Menu(bool showMainPanel) {
  MenuSceneCtr::Instance().HideAllUI();
  MenuPanelCtr::Instance().Show(showMainPanel);
  return MenuPanelCtr::Instance();
}
void To8Ball() { Menu(false).On8Ball_1v1Mode(); }
void To9Ball() { Menu(false).On9Ball_1v1Mode(); }
void ToTour() { Menu(false).On8Ball_TourMode(); }
void ToWheel() {
  Menu(true);
  MenuLink::Open("prize wheel");
}
void ToPaidWheel() {
  Menu(true);
  SlotCtr::ShowPay();
}
void ToFriends() {
  Menu(true);
  MenuLink::Open("friends");
}
void ToCoins() { MenuLink::Open("coin store"); }
void ToGems() { MenuLink::Open("gem store"); }

/// The screen where the player does a task. `midsummer` and `winter` are the task's ids in the two festivals.
struct Way {
  int midsummer, winter;
  void (*go)();
};
constexpr Way kWays[] = {{61, 122, To8Ball},  {62, 123, To9Ball},     {63, 124, ToTour},
                         {64, 125, ToWheel},  {65, 126, ToPaidWheel}, {66, 127, ToFriends},
                         {67, 128, ToFriends}};

auto WayOf(int task) -> void (*)() {
  for (const Way& way : kWays)
    if (task == way.midsummer || task == way.winter) return way.go;
  return nullptr;
}

constexpr int kNotListed = 3;  // a value of m_SubType

/// Returns the task that counts something, such as "WATCH_VIDEOS".
const ActivityContentData* RowOf(int activity, std::string_view counts) {
  return ActivityContentData::Datas().Find([=](const auto& row) {
    return row.m_ActivityId == activity && row.m_VisitName.find(counts) != std::string::npos;
  });
}
const ActivityContentData* VideoOf(int activity) { return RowOf(activity, "WATCH_VIDEOS"); }

int CoinsOf(const ActivityContentData* data) {
  return !data || data->RewardItems.empty() || !data->RewardItems[0] ? 0 : data->RewardItems[0]->Num;
}

}  // namespace

// ---- the tasks

void CoinTaskList::Create() {
  rows->onButton = [this](int index, std::string_view) {
    if (index < 0 || size_t(index) >= list_.size()) return;
    const Row row = list_[size_t(index)];
    if (row.go && !(marksDone && IsDone(row)) && (!mayEarn || mayEarn())) row.go();
  };
}

bool CoinTaskList::IsDone(const Row& row) const {
  return !row.note && row.data->m_TopLimit >= 0 &&
         ActivityState::Of(activity).ProgressOf(row.data->m_Id).doneTimes >= row.data->m_TopLimit;
}

void CoinTaskList::Show() {
  list_.clear();
  for (const auto& data : ActivityContentData::Datas())
    if (data.m_ActivityId == activity && data.m_SubType >= 0 && data.m_SubType != kNotListed &&
        data.m_VisitName.find("GBMAN") == std::string::npos)
      list_.push_back({&data, data.m_Des.c_str(), nullptr, WayOf(data.m_Id)});
  list_.push_back({RowOf(activity, "BANK_SHOT"), "Play with style", "Banks, combinations...", To8Ball});
  if (Payment::Current()) {
    list_.push_back({RowOf(activity, "PURCHASE_ID0_"), "Packs of coins", "Larger ones bring more", ToCoins});
    list_.push_back({RowOf(activity, "PURCHASE_ID6_"), "Packs of gems", "Larger ones bring more", ToGems});
  }
  rows->Show(int(list_.size()), row, [this](Node& node, int index) {
    Fill(*Ref<FestivalGetCoinLimitItem>(node.get<FestivalGetCoinLimitItem>()), list_[size_t(index)]);
  });
}

void CoinTaskList::MoreCoins() {
  if (Payment::Current()) return ToCoins();
  Platform::ToastShort("The festival's tasks bring more coins.");
}

void CoinTaskList::Refresh() { rows->Refresh(); }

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
  if (!isCounted) return;
  const int times = ActivityState::Of(activity).ProgressOf(row.data->m_Id).doneTimes;
  const int limit = std::max(row.data->m_TopLimit, 1);
  item.count->setText(fmt::format("{}/{}", times, limit));
  item.progress->setValue(float(times) / float(limit));
  item.progress->fillSprite->setSprite(times >= limit ? "kit:fill_green" : "kit:fill_yellow");
}

// ---- the video ad

void FestivalVideoBtn::Create() {
  node().get<Button>()->onClick.connect(*this, [this] {
    if (Left() == 0 && (!mayEarn || mayEarn())) MenuLink::Open("videos");
  });
}

int64_t FestivalVideoBtn::Left() const {
  const auto* video = VideoOf(activity);
  if (!video) return 0;
  const auto& progress = ActivityState::Of(activity).ProgressOf(video->m_Id);
  if (progress.doneTimes < video->m_TopLimit) return 0;
  return std::max<int64_t>(progress.nextRefreshTime - TimeUtil::CurrentTimeMills_Server(), 0);
}

void FestivalVideoBtn::Update(float) {
  constexpr int64_t kAgain = 10000;
  const auto* video = VideoOf(activity);
  if (!video || !Platform::IsVersionValid_PlayVideo()) return node().setActive(false);
  const int64_t left = Left();
  watch->setActive(left == 0);
  leftTime->node().setActive(left > 0);
  amount->setText(fmt::format("+{}", CoinsOf(video)));
  leftTime->setText(TimeUtil::GetTimeString_ms(float((left + 999) / 1000)));
  // When the wait is over, ask the server to renew the task, at most every `kAgain` ms.
  const bool isOver =
      left == 0 && ActivityState::Of(activity).ProgressOf(video->m_Id).doneTimes >= video->m_TopLimit;
  const int64_t now = TimeUtil::CurrentTimeMills();
  if (!isOver || now - asked_ < kAgain || !NetMgr::Instance().IsLoginSuccessed()) return;
  asked_ = now;
  NetMgr::Instance().HandleActivityContentRequest(Var::HANDLE_ACTIVITY_CONTENT_REFRESH, activity,
                                                  {video->m_Id}, {1});
}
