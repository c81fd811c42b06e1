#include "core/module/ModuleManager.h"
#include "core/time/TimeUtil.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityContentData.h"
#include "engine/scene/Scenes.h"
#include "events/EventTypes.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/FestivalView.h"
#include "events/festival/LetterBox.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/UIFestivalBtn.h"
#include "events/midsummer/MidsummerModule.h"
#include "events/midsummer/MidsummerView.h"
#include "proto/poolproto.pb.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

/// Both festivals as they are in the pictures, for looking at their pages without a server.
void Sample() {
  if (FestivalModel::State().WasTold()) return;
  constexpr int kLetters[] = {1, 1, 2, 1, 0, 2, 1, 3, 1, 0};
  constexpr int64_t kLeft = 243190000;
  CCGetActivityResponse list;
  for (const int activity : {FestivalModel::kActivity, MidsummerModule::kActivity}) {
    auto& item = *list.add_activity_items();
    item.set_activity_id(activity);
    item.set_end_time(TimeUtil::CurrentTimeMills_Server() + kLeft);
    const auto add = [&item](int type, int id, int num) {
      auto& goods = *item.mutable_goods()->add_items();
      goods.set_type(type);
      goods.set_id(id);
      goods.set_num(num);
    };
    add(Var::FESTIVAL_ITEM_TYPE_COIN, 0, 340);
    add(Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN, 0, 46);
    for (int letter = 0; letter < int(std::size(kLetters)); ++letter)
      add(Var::FESTIVAL_ITEM_TYPE_ALPHABET, letter, kLetters[letter]);
    auto& price = *item.add_com_cost_items();
    price.set_activity_id(activity);
    price.set_target_name(Var::ACT_TN_OPEN_LETTERBOX_0_5);
    price.mutable_cost_item()->set_num(100);
    int done = 4;
    for (const auto& row : ActivityContentData::Datas()) {
      if (row.m_ActivityId != activity || row.m_SubType != 0) continue;
      auto& record = *item.mutable_task_data()->add_items();
      record.set_id(row.m_Id);
      record.set_done_times(std::min(done = (done * 3 + 1) % 11, row.m_TopLimit));
    }
  }
  for (const int taken : {1, 2, 3, 4, 7}) {
    auto& record = *list.mutable_activity_items(1)->mutable_exchange_data()->add_items();
    record.set_id(taken);
    record.set_exhange_times(1);
  }
  ObjResourceMgr::Suppose(10005);
  ObjResourceMgr::Suppose(10008);
  for (const int activity : {FestivalModel::kActivity, MidsummerModule::kActivity})
    ActivityState::Of(activity).Apply(list);
}

template <class T>
void Add(const char* layout, void (*open)(T&)) {
  DlgPanelCtr::Add<T>(layout);
  DlgPanelCtr::Sample<T>(open);
}
}  // namespace

void AddFestivals() {
  TYPES(types(), LetterItem, LetterChangeableItem, LetterWord, FestivalGetCoinLimitItem, CoinTaskList,
        FestivalVideoBtn, UIFestivalBtn, LetterBoxModel, FestivalView, DDFestivalInfoDlgCtr,
        FestivalPrizeItem, FestivalGetPrizeDlgCtr, FestivalGetLetterDlgCtr, FestivalGetMissingLetterDlgCtr,
        FestivalSellLetterDlgCtr, FestivalGotLettersDlgCtr, MidsummerPlainTaskItem, MidsummerStageTaskItem,
        MidsummerView, FestivalInfoDlgCtr)
  // Both festivals pay in coins of one type, and only one of them runs
  ShowingWidgetMgr::amounts.push_back([](int type, int id) {
    if (type != Var::FESTIVAL_ITEM_TYPE_COIN && type != Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN)
      return int64_t(-1);
    const bool isSummer = ActivityState::Of(MidsummerModule::kActivity).IsListed();
    return ActivityState::Of(isSummer ? MidsummerModule::kActivity : FestivalModel::kActivity).Has(type, id);
  });
  ModuleManager::Instance().AddType<FestivalModule>();
  ModuleManager::Instance().AddType<MidsummerModule>();
  Add<FestivalView>("/events/FestivalView", [](auto& page) { Sample(), page.ShowIn(0.5f); });
  Add<FestivalGetPrizeDlgCtr>("/events/FestivalGetPrizeDlg", [](auto& page) { Sample(), page.ShowIn(0.4f); });
  Add<FestivalGetLetterDlgCtr>("/events/FestivalGetLetterDlg", [](auto& dialog) {
    Sample(), dialog.ShowIn(std::vector{4, 4});
  });
  Add<FestivalGetMissingLetterDlgCtr>("/events/FestivalGetMissingLetterDlg", [](auto& dialog) {
    Sample();
    dialog.ShowIn(*ActivityExchangeData::GetDataById(82));
  });
  Add<FestivalSellLetterDlgCtr>("/events/FestivalSellLetterDlg",
                                [](auto& dialog) { Sample(), dialog.ShowIn(7); });
  Add<FestivalGotLettersDlgCtr>("/events/FestivalGotLettersDlg", [](auto& dialog) {
    Sample(), dialog.ShowIn(std::vector{6, 7, 8});
  });
  Add<MidsummerView>("/events/MidsummerView", [](auto& page) { Sample(), page.ShowIn(0.1f); });
  DlgPanelCtr::Add<DDFestivalInfoDlgCtr>("/events/FestivalInfoDlg");
  DlgPanelCtr::Add<FestivalInfoDlgCtr>("/events/MidsummerInfoDlg");
}
