/*
 * Supplies event dialogs with sample data, so that they can be shown before the server has sent
 * any. addEventSamples registers callbacks with DlgPanelCtr; most of them go through
 * ShowWithSampleData, which applies the activity data and then opens the dialog. ApplySampleData
 * builds one response for three activities and gives it to their ActivityState objects. Hamper
 * boards take another path: ShowSampleHamper also builds a hamper answer and lets the HamperGame
 * show it. Times are offsets from the server's current time, so the samples don't expire.
 */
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
              kEventCentre = Var::DAILY_EVENT_ID;
constexpr int kS = 4, kM = 6, kA = 7, kE = 8;  // ids of letters
constexpr int kStarPrize = 82;                 // the prize for the word STAR
// 64 bits are needed for sums with the server's time in milliseconds. Even 25 days (2,160,000,000
// ms) would exceed a 32-bit int.
constexpr int64_t kSecondMs = 1000, kDayMs = 86400 * kSecondMs;

// Appends without merging: a second call with the same type and id adds a second entry.
void AddGoods(CCActivityItem& item, int type, int id, int num) {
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

void AddEventCentre(CCActivityItem& item) {
  constexpr int kTaskProgress[][2] = {{10001, 3}, {10007, 26}, {10006, 0}};  // id, progress
  // 40 coins are fewer than the 60 that the next line sets as the price of a hamper.
  AddGoods(item, Var::ITEM_TYPE_HAMPER_COIN, 0, 40);
  AddPrice(item, Var::ACT_TN_OPEN_HAMPERBOX_0_10000, 60);
  item.set_next_refresh_time(TimeUtil::CurrentTimeMills_Server() + 34880 * kSecondMs);  // 9:41:20 h
  auto& daily = *item.mutable_com_activity_data()->mutable_com_daily_act_data();
  daily.set_win_times(6);
  for (const auto& [id, progress] : kTaskProgress) {
    // Each task is entered twice: here as one of the daily tasks, and in the task data with its
    // progress. The id connects the two, so both need the same one.
    daily.add_items()->set_id(id);
    auto& record = *item.mutable_task_data()->add_items();
    record.set_id(id);
    record.set_progress(progress);
  }
  // The first of the two events is on its last day. So the page announces the next event.
  auto& events = *item.mutable_com_activity_data()->mutable_com_com_act_data();
  constexpr int64_t kHalfDayMs = kDayMs / 2;
  // `startsIn` and `endsIn` count from now; a negative value lies in the past.
  const auto fill = [](CCComComActTypeDataItem& event, int id, int type, int64_t startsIn, int64_t endsIn) {
    event.set_type_id(id);
    event.set_type_type(type);
    event.set_start_time(TimeUtil::CurrentTimeMills_Server() + startsIn);
    event.set_end_time(TimeUtil::CurrentTimeMills_Server() + endsIn);
  };
  // All three events last 14 days. This one began 13.5 days ago and ends in half a day, which is
  // when the announced event below, of the same type, begins. Keep these two offsets equal, or
  // there is a gap or an overlap between them.
  fill(*events.add_items(), /*id=*/1, /*type=*/1, -13 * kDayMs - kHalfDayMs, kHalfDayMs);
  fill(*events.add_items(), /*id=*/3, /*type=*/3, -6 * kDayMs - kHalfDayMs, 7 * kDayMs + kHalfDayMs);
  fill(*events.add_next_items(), /*id=*/2, /*type=*/1, kHalfDayMs, 14 * kDayMs + kHalfDayMs);
  constexpr int kGoalProgress[][2] = {{1, 3}, {2, 10},  {3, 2}, {5, 3},
                                      {6, 4}, {10, 11}, {12, 1}};  // id, progress
  for (const auto& [id, progress] : kGoalProgress) {
    auto& record = *item.mutable_event_data()->add_items();
    record.set_id(id);
    record.set_progress(progress);
    record.set_rewarded(id == 1);  // the player has already claimed one prize
  }
}

void AddFestival(CCActivityItem& item) {
  // The letter with id 4 (kS) has the amount 0, so the player lacks it, while id 7 (kA) has 3,
  // which leaves some to sell in the sample of FestivalSellLetterDlgCtr.
  constexpr int kLetterAmounts[] = {1, 1, 2, 1, 0, 2, 1, 3, 1, 0};  // by id of the letter
  AddGoods(item, Var::FESTIVAL_ITEM_TYPE_COIN, 0, 340);
  AddGoods(item, Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, 0, 46);
  for (int letter = 0; letter < int(std::size(kLetterAmounts)); ++letter)
    AddGoods(item, Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, kLetterAmounts[letter]);
  AddPrice(item, Var::ACT_TN_OPEN_LETTERBOX_0_5, 100);
  AddPrice(item, Var::ACT_TN_OPEN_HAMPERBOX_0_5, 60);
  int doneTimes = 4;  // changes from task to task, 0 to 10
  for (const auto& row : ActivityContentData::Datas()) {
    // Takes only the tasks of this festival with subtype 0, so the two festivals get different
    // lists from the same table.
    if (row.m_ActivityId != item.activity_id() || row.m_SubType != 0) continue;
    auto& record = *item.mutable_task_data()->add_items();
    record.set_id(row.m_Id);
    // Starting from 4, this gives 2, 7, 0, 1, 4 and then repeats, so the samples are the same in
    // each run. The row's limit caps the result: 7 with a limit of 5 is stored as 5.
    doneTimes = (doneTimes * 3 + 1) % 11;
    record.set_done_times(std::min(doneTimes, row.m_TopLimit));
  }
  // Only the summer festival gets exchanges that have already been made.
  if (item.activity_id() != kSummer) return;
  for (const int exchangeId : {1, 2, 3, 4, 7}) {
    auto& record = *item.mutable_exchange_data()->add_items();
    record.set_id(exchangeId);
    record.set_exhange_times(1);
  }
}

/// Applies the sample data, unless the server has sent data already.
void ApplySampleData() {
  // Only the event centre is asked. If its data has arrived, the festivals get no sample data
  // either.
  if (ActivityState::Of(kEventCentre).WasReceived()) return;
  CCGetActivityResponse list;
  for (const int activity : {kWinter, kSummer, kEventCentre}) {
    auto& item = *list.add_activity_items();
    // Set before the item is filled: AddPrice copies this id, and AddFestival uses it to choose
    // the tasks and to recognise the summer festival.
    item.set_activity_id(activity);
    item.set_end_time(TimeUtil::CurrentTimeMills_Server() + 243190 * kSecondMs);  // almost 3 days
    activity == kEventCentre ? AddEventCentre(item) : AddFestival(item);
  }
  // The festivals are hidden until these cues are downloaded.
  constexpr int kWinterCue = 10005, kSummerCue = 10008;
  for (const int cue : {kWinterCue, kSummerCue}) ObjResourceMgr::AssumeDownloaded(cue);
  for (const int activity : {kWinter, kSummer, kEventCentre}) ActivityState::Of(activity).Apply(list);
}

/// `activity`: `kEventCentre` or `kWinter`. The winter festival's images are in MidsummerAtlas, despite its
/// name.
HamperGame& SampleHamper(int activity) {
  // Both games are created on the first call and never deleted, so a dialog may keep the
  // reference. Later calls return the same objects, with whatever state they have by then. Any
  // activity other than kWinter gets the event centre's game.
  static auto& centre = *new HamperGame(HamperModule::kKind);
  static auto& festival = *new HamperGame({.activity = kWinter,
                                           .coinType = Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN,
                                           .priceName = Var::ACT_TN_OPEN_HAMPERBOX_0_5,
                                           .imagePrefix = "MidsummerAtlas:Xmas_",
                                           .boardDialog = "FestivalHamperView"});
  return activity == kWinter ? festival : centre;
}

/// Opens a hamper with four turned cards. The last of these is a multiplier for the next prize.
void ShowSampleHamper(int activity) {
  constexpr int kCards[][4] = {
      // type, id, number, level (0 green, 1 purple, 2 gold)
      {Var::ITEM_TYPE_COIN, 0, 600, 0},        {Var::ITEM_TYPE_GEM, 0, 15, 1},
      {Var::ITEM_TYPE_PLAY_SPIN, 0, 1, 0},     {Var::ITEM_TYPE_CHMS_HAMPER_BET, 0, 3, 0},
      {Var::ITEM_TYPE_BOX, 1, 1, 1},           {Var::ITEM_TYPE_COIN, 0, 1500, 0},
      {Var::ITEM_TYPE_CUE_FRAG_COIN, 0, 3, 0}, {Var::ITEM_TYPE_CHMS_HAMPER_BET, 0, 2, 0},
      {Var::ITEM_TYPE_FRAGMENT, 8, 1, 2}};
  CCGetHamperResponse answer;
  // Counts from the start of kCards, so the fourth row, the multiplier 3, is the card turned last.
  // Changing the order of the rows or this number changes which cards lie open.
  answer.mutable_hamper()->set_step(4);    // turned cards
  answer.mutable_open_cost()->set_num(4);  // gems for the next card
  for (const auto& [type, id, num, level] : kCards) {
    auto& card = *answer.mutable_hamper()->add_items();
    card.mutable_item()->set_type(type);
    card.mutable_item()->set_id(id);
    card.mutable_item()->set_num(num);
    card.set_item_level(level);
  }
  ApplySampleData();
  SampleHamper(activity).ShowBoard(answer);
}

// The arguments are evaluated before the sample data is applied, so they can't depend on it.
// Forwarding passes a HamperGame on as a reference, not as a copy.
template <class T, class... A>
void ShowWithSampleData(T& dialog, A&&... args) {
  ApplySampleData();
  dialog.ShowIn(std::forward<A>(args)...);
}
}  // namespace

// Only stores the callbacks; the sample data is built when one of them runs. A class that serves
// two dialogs is registered twice, and the dialog's name tells the samples apart.
void addEventSamples() {
  DlgPanelCtr::SetSample<EventView>([](auto& page) { ShowWithSampleData(page, 0.1f); });
  DlgPanelCtr::SetSample<VictoryRewardDlgCtr>([](auto& dialog) { ShowWithSampleData(dialog, 0.5f); });
  DlgPanelCtr::SetSample<VsResultOfEvent>([](auto& banner) {
    static int wins = 4;  // grows with each call
    // The first call shows win 5 without vouchers, the second shows win 6 with 10 hamper coins,
    // and so on in turn, so that repeated calls show both forms of the banner.
    EventModule::Win win{.winsToday = ++wins, .nextVouchers = 10};
    if (wins % 2 == 0) win.vouchers = RewardItem1{.Type = Var::ITEM_TYPE_HAMPER_COIN, .Num = 10};
    ShowWithSampleData(banner, win, /*onComplete=*/nullptr);
  });
  DlgPanelCtr::SetSample<OpenHamperDlgCtr>(
      [](auto& dialog) { ShowWithSampleData(dialog, SampleHamper(kEventCentre)); }, "OpenHamperDlg");
  DlgPanelCtr::SetSample<OpenHamperDlgCtr>(
      [](auto& dialog) { ShowWithSampleData(dialog, SampleHamper(kWinter)); }, "FestivalOpenHamperDlg");
  // The callback ignores the dialog it is given, because the board is opened through
  // HamperGame::ShowBoard.
  DlgPanelCtr::SetSample<HamperView>([](auto&) { ShowSampleHamper(kEventCentre); }, "HamperView");
  DlgPanelCtr::SetSample<HamperView>([](auto&) { ShowSampleHamper(kWinter); }, "FestivalHamperView");

  DlgPanelCtr::SetSample<FestivalView>([](auto& page) { ShowWithSampleData(page, 0.5f); });
  DlgPanelCtr::SetSample<FestivalGetPrizeDlgCtr>([](auto& page) { ShowWithSampleData(page, 0.4f); });
  // The same letter twice, so the sample covers a prize with duplicates.
  DlgPanelCtr::SetSample<FestivalGetLetterDlgCtr>([](auto& dialog) {
    ShowWithSampleData(dialog, std::vector{kS, kS});
  });
  // The exchange table must have a row with this id, since the result is dereferenced at once.
  DlgPanelCtr::SetSample<FestivalGetMissingLetterDlgCtr>(
      [](auto& dialog) { ShowWithSampleData(dialog, *ActivityExchangeData::GetDataById(kStarPrize)); });
  DlgPanelCtr::SetSample<FestivalSellLetterDlgCtr>([](auto& dialog) { ShowWithSampleData(dialog, kA); });
  DlgPanelCtr::SetSample<FestivalGotLettersDlgCtr>([](auto& dialog) {
    ShowWithSampleData(dialog, std::vector{kM, kA, kE});
  });
  DlgPanelCtr::SetSample<MidsummerView>([](auto& page) { ShowWithSampleData(page, 0.1f); });
}
