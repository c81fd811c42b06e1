#include "events/midsummer/MidsummerModule.h"

#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/records/AssetData.h"
#include "data/records/SettingData.h"
#include "data/resources/ObjResourceMgr.h"
#include "events/activity/ActivityState.h"
#include "events/festival/PrizeExchange.h"
#include "events/festival/UIFestivalBtn.h"
#include "events/midsummer/MidsummerView.h"
#include "proto/activities.h"
#include "ui/effects/ShowingWidgetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
/// The prize in the second wreath. The festival is hidden until the images of this cue are downloaded.
constexpr int kPrizeCue = 10008;
ActivityState& State() { return ActivityState::Of(MidsummerModule::kActivity); }
}  // namespace

MidsummerModule::MidsummerModule() {
  MESSAGE_HANDLERS(Show, GetEventDataResponse, UpdateActivityContentResponse, ResponseGetActivityExchange)
}

void MidsummerModule::Create(const Args& args) {
  BusinessModule::Create(args);
  ResourcesCtr::Instance().onLoaded.AddListener(*this, [] { UIFestivalBtn::UpdateMenuLink(); });
  State().onChanged.AddListener(*this, [] { UIFestivalBtn::UpdateMenuLink(); });
}

bool MidsummerModule::CanShowFestival() const {
  return State().IsListed() && TimeUtil::CurrentTimeMills_Server() < State().EndTime() &&
         ObjResourceMgr::IsCueExist(kPrizeCue);
}

void MidsummerModule::Show(const Arg&) { DlgPanelCtr::Open<MidsummerView>(0.1f); }

void MidsummerModule::GetEventDataResponse(const std::shared_ptr<const CCGetActivityResponse>& answer) {
  if (!State().Apply(*answer)) return;
  // A prize can be this pool table. A player who already has it gets another prize instead. The page must
  // show that prize before and after the exchange. So the first answer stores whether the player has the
  // table, and later answers don't change it.
  constexpr int kPrizeTable = 4;
  SettingData& settings = GameData::Instance().settingData;
  if (!std::exchange(settings.varTable4Set_Midsummer, true))
    settings.hasTable4Before_Midsummer = GameData::Instance().assetData.IsOwnTable(kPrizeTable);
}

void MidsummerModule::UpdateActivityContentResponse(
    const std::shared_ptr<const CCHandleActivityContentResponse>& answer) {
  if (!State().Apply(*answer)) return;
  if (auto* counters = ShowingWidgetMgr::Instance())
    for (const auto& item : answer->items())
      if (item.num() > 0) counters->ShowWidget(item.type(), item.id(), item.num());
}

void MidsummerModule::ResponseGetActivityExchange(
    const std::shared_ptr<const CCHandleActivityExchangeResponse>& answer) {
  if (answer->activity_id() != kActivity) return;
  State().Apply(*answer);
  PrizeExchange::HandleAnswer(*answer);
}
