#include "events/EventSamples.h"

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityContentData.h"
#include "events/centre/EventView.h"
#include "events/centre/VsResultOfEvent.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/FestivalView.h"
#include "events/festival/LetterDlgs.h"
#include "events/hamper/HamperModule.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "events/midsummer/MidsummerModule.h"
#include "events/midsummer/MidsummerView.h"
#include "proto/activities.h"
#include "proto/hampers.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr int kWinter = FestivalModel::kActivity, kSummer = MidsummerModule::kActivity,
              kCentre = Var::DAILY_EVENT_ID;
constexpr int64_t kDay = 86400000;

void Add(CCActivityItem& item, int type, int id, int num) {
  auto& goods = *item.mutable_goods()->add_items();
  goods.set_type(type);
  goods.set_id(id);
  goods.set_num(num);
}
void AddPrice(CCActivityItem& item, const char* name, int num) {
  auto& price = *item.add_com_cost_items();
  price.set_activity_id(item.activity_id());
  price.set_target_name(name);
  price.mutable_cost_item()->set_num(num);
}

void AddCentre(CCActivityItem& item) {
  constexpr int kTasks[][2] = {{10001, 3}, {10007, 26}, {10006, 0}};  // with their progress
  Add(item, Var::ITEM_TYPE_HAMPER_COIN, 0, 40);
  AddPrice(item, Var::ACT_TN_OPEN_HAMPERBOX_0_10000, 60);
  item.set_next_refresh_time(TimeUtil::CurrentTimeMills_Server() + 34880000);
  auto& daily = *item.mutable_com_activity_data()->mutable_com_daily_act_data();
  daily.set_win_times(6);
  for (const auto& [id, progress] : kTasks) {
    daily.add_items()->set_id(id);
    auto& record = *item.mutable_task_data()->add_items();
    record.set_id(id);
    record.set_progress(progress);
  }
  // The first of the two events is on its last day
  auto& events = *item.mutable_com_activity_data()->mutable_com_com_act_data();
  const auto fill = [](CCComComActTypeDataItem& event, int id, int type, int64_t start, int64_t end) {
    event.set_type_id(id);
    event.set_type_type(type);
    event.set_start_time(TimeUtil::CurrentTimeMills_Server() + start);
    event.set_end_time(TimeUtil::CurrentTimeMills_Server() + end);
  };
  fill(*events.add_items(), 1, 1, -13 * kDay - kDay / 2, kDay / 2);
  fill(*events.add_items(), 3, 3, -6 * kDay - kDay / 2, 7 * kDay + kDay / 2);
  fill(*events.add_next_items(), 2, 1, kDay / 2, 14 * kDay + kDay / 2);
  constexpr int kGoals[][2] = {{1, 3}, {2, 10}, {3, 2}, {5, 3}, {6, 4}, {10, 11}, {12, 1}};
  for (const auto& [id, progress] : kGoals) {
    auto& record = *item.mutable_event_data()->add_items();
    record.set_id(id);
    record.set_progress(progress);
    record.set_rewarded(id == 1);
  }
}

void AddFestival(CCActivityItem& item) {
  constexpr int kLetters[] = {1, 1, 2, 1, 0, 2, 1, 3, 1, 0};
  Add(item, Var::FESTIVAL_ITEM_TYPE_COIN, 0, 340);
  Add(item, Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, 0, 46);
  for (int letter = 0; letter < int(std::size(kLetters)); ++letter)
    Add(item, Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, kLetters[letter]);
  AddPrice(item, Var::ACT_TN_OPEN_LETTERBOX_0_5, 100);
  AddPrice(item, Var::ACT_TN_OPEN_HAMPERBOX_0_5, 60);
  int done = 4;
  for (const auto& row : ActivityContentData::Datas()) {
    if (row.m_ActivityId != item.activity_id() || row.m_SubType != 0) continue;
    auto& record = *item.mutable_task_data()->add_items();
    record.set_id(row.m_Id);
    record.set_done_times(std::min(done = (done * 3 + 1) % 11, row.m_TopLimit));
  }
  if (item.activity_id() != kSummer) return;
  for (const int taken : {1, 2, 3, 4, 7}) {
    auto& record = *item.mutable_exchange_data()->add_items();
    record.set_id(taken);
    record.set_exhange_times(1);
  }
}

/// Applies the sample data, unless the server has sent data already.
void Say() {
  if (ActivityState::Of(kCentre).WasReceived()) return;
  CCGetActivityResponse list;
  for (const int activity : {kWinter, kSummer, kCentre}) {
    auto& item = *list.add_activity_items();
    item.set_activity_id(activity);
    item.set_end_time(TimeUtil::CurrentTimeMills_Server() + 243190000);
    activity == kCentre ? AddCentre(item) : AddFestival(item);
  }
  for (const int cue : {10005, 10008}) ObjResourceMgr::AssumeDownloaded(cue);
  for (const int activity : {kWinter, kSummer, kCentre}) ActivityState::Of(activity).Apply(list);
}

HamperGame& Hamper(bool isFestival) {
  static auto& centre = *new HamperGame(HamperModule::kKind);
  static auto& festival = *new HamperGame({.activity = kWinter,
                                           .coin = Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN,
                                           .price = Var::ACT_TN_OPEN_HAMPERBOX_0_5,
                                           .pictures = "MidsummerAtlas:Xmas_",
                                           .board = "FestivalHamperView"});
  return isFestival ? festival : centre;
}

/// Opens a hamper with four turned cards. The last of them is a multiplier for the next prize.
void ShowHamper(bool isFestival) {
  constexpr int kCards[][4] = {
      // type, id, number, colour
      {Var::ITEM_TYPE_COIN, 0, 600, 0},        {Var::ITEM_TYPE_GEM, 0, 15, 1},
      {Var::ITEM_TYPE_PLAY_SPIN, 0, 1, 0},     {Var::ITEM_TYPE_CHMS_HAMPER_BET, 0, 3, 0},
      {Var::ITEM_TYPE_BOX, 1, 1, 1},           {Var::ITEM_TYPE_COIN, 0, 1500, 0},
      {Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 3, 0}, {Var::ITEM_TYPE_CHMS_HAMPER_BET, 0, 2, 0},
      {Var::ITEM_TYPE_FRAGMENT, 8, 1, 2}};
  CCGetHamperResponse answer;
  answer.mutable_hamper()->set_step(4);
  answer.mutable_open_cost()->set_num(4);
  for (const auto& [type, id, num, level] : kCards) {
    auto& card = *answer.mutable_hamper()->add_items();
    card.mutable_item()->set_type(type);
    card.mutable_item()->set_id(id);
    card.mutable_item()->set_num(num);
    card.set_item_level(level);
  }
  Say();
  Hamper(isFestival).ShowBoard(answer);
}

template <class T, class... A>
void Show(T& dialog, A&&... args) {
  Say();
  dialog.ShowIn(std::forward<A>(args)...);
}
}  // namespace

void addEventSamples() {
  DlgPanelCtr::Sample<EventView>([](auto& page) { Show(page, 0.1f); });
  DlgPanelCtr::Sample<VictoryRewardDlgCtr>([](auto& dialog) { Show(dialog, 0.5f); });
  DlgPanelCtr::Sample<VsResultOfEvent>([](auto& banner) {
    static int wins = 4;  // grows with each call
    EventModule::Win win{.times = ++wins, .next = 10};
    if (wins % 2 == 0) win.vouchers = {Var::ITEM_TYPE_HAMPER_COIN, 0, 10, 10};
    Show(banner, win, nullptr);
  });
  DlgPanelCtr::Sample<OpenHamperDlgCtr>([](auto& dialog) { Show(dialog, Hamper(false)); }, "OpenHamperDlg");
  DlgPanelCtr::Sample<OpenHamperDlgCtr>([](auto& dialog) { Show(dialog, Hamper(true)); },
                                        "FestivalOpenHamperDlg");
  DlgPanelCtr::Sample<HamperView>([](auto&) { ShowHamper(false); }, "HamperView");
  DlgPanelCtr::Sample<HamperView>([](auto&) { ShowHamper(true); }, "FestivalHamperView");

  DlgPanelCtr::Sample<FestivalView>([](auto& page) { Show(page, 0.5f); });
  DlgPanelCtr::Sample<FestivalGetPrizeDlgCtr>([](auto& page) { Show(page, 0.4f); });
  DlgPanelCtr::Sample<FestivalGetLetterDlgCtr>([](auto& dialog) { Show(dialog, std::vector{4, 4}); });
  DlgPanelCtr::Sample<FestivalGetMissingLetterDlgCtr>(
      [](auto& dialog) { Show(dialog, *ActivityExchangeData::GetDataById(82)); });
  DlgPanelCtr::Sample<FestivalSellLetterDlgCtr>([](auto& dialog) { Show(dialog, 7); });
  DlgPanelCtr::Sample<FestivalGotLettersDlgCtr>([](auto& dialog) { Show(dialog, std::vector{6, 7, 8}); });
  DlgPanelCtr::Sample<MidsummerView>([](auto& page) { Show(page, 0.1f); });
}
