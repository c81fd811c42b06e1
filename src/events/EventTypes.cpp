/*
 * Connects the event screens to the rest of the game through registries. Component types, modules
 * and dialog paths are registered first, then the callbacks that other systems run later: a step
 * after a match, menu links, an amount getter and a wait condition. The callbacks capture nothing
 * and look up the module or view when they run, so neither has to exist at registration.
 */
#include "events/EventTypes.h"

#include "core/module/ModuleManager.h"
#include "engine/scene/Scenes.h"
#include "events/EventSamples.h"
#include "events/centre/EventModule.h"
#include "events/centre/EventView.h"
#include "events/centre/VsResultOfEvent.h"
#include "events/hamper/HamperModule.h"
#include "events/hamper/HamperView.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "ui/BalanceLabel.h"
#include "ui/MenuLink.h"
#include "ui/ResultSteps.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"

void AddFestivals();  // festival/FestivalTypes.cpp

namespace {
void AddCentre() {
  TYPES(types(), UIRewardItem, UITierStep, UITierItemOfEvent, UITierItem, VictoryRewardDlgCtr,
        UIDailyTaskItem, DailyTaskView, DailyTaskInfoDlgCtr, EventTabBtn, EventInfo, UIEventItem, EventView,
        UITierItemOfWin, VsResultOfEvent)
  ModuleManager::Instance().AddType<EventModule>();
  DlgPanelCtr::Add<EventView>("/events/EventView");
  DlgPanelCtr::Add<VictoryRewardDlgCtr>("/events/VictoryRewardDlg");
  DlgPanelCtr::Add<DailyTaskInfoDlgCtr>("/events/DailyTaskInfoDlg");
  DlgPanelCtr::Add<VsResultOfEvent>("/events/VsResultOfEvent");
  ResultSteps::Add("event banner", [](auto onDone) {
    auto* module = EventModule::Get();
    // Without a module there is no win to show, and the step ends at once.
    const auto win = module ? module->TakeWin() : std::nullopt;
    // `onDone` goes to the dialog if it opens. Without a win, or if opening fails, it is called
    // here, so that the step still reports its end.
    if (!win || !DlgPanelCtr::Open<VsResultOfEvent>(*win, onDone)) onDone();
  });
  MenuLink::Register("daily tasks", [] {
    ModuleManager::Instance().SendMessage(ModuleDef::EventModule, "Show", std::string());
  });
}

void AddHamper() {
  TYPES(types(), HamperCard, HamperView, OpenHamperDlgCtr, HamperInfoDlgCtr)
  ModuleManager::Instance().AddType<HamperModule>();
  // The amount of the hamper's vouchers; -1 for other items, which this function doesn't know.
  ShowingWidgetMgr::amountGetters.push_back([](int type, int) {
    return type == Var::ITEM_TYPE_HAMPER_COIN ? EventModel::State().AmountOf(type) : int64_t(-1);
  });
  // While a hamper opens, the balances count up only when its coins arrive at them.
  BalanceLabel::waitConditions.push_back([] {
    const auto* hamper = scenes().first<HamperView>();
    // Without a hamper view in the scenes this is false, so the balances don't wait.
    return hamper && hamper->IsOpening();
  });
  DlgPanelCtr::Add<OpenHamperDlgCtr>("/events/OpenHamperDlg");
  DlgPanelCtr::Add<HamperInfoDlgCtr>("/events/HamperInfoDlg");
  DlgPanelCtr::Add<HamperView>("/events/HamperView");
  MenuLink::Register("hamper", [] {
    ModuleManager::Instance().SendMessage(ModuleDef::HamperModule, "Show", std::string());
  });
}
}  // namespace

void addEventTypes() {
  AddCentre();
  AddHamper();
  AddFestivals();
  addEventSamples();
}
