/*
 * Makes the prize wheel known to the engine: `AddWheel` registers its component types, its three
 * dialogs, and a menu link that opens it. One of the types is a component that, when it starts,
 * overwrites the player's spins and festival with sample values.
 */
#include "offers/wheel/WheelTypes.h"

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/events/ActivityData.h"
#include "engine/scene/Scenes.h"
#include "offers/wheel/FestivalGroup.h"
#include "offers/wheel/SlotCtr.h"
#include "offers/wheel/SlotItemEx.h"
#include "offers/wheel/WheelDlgs.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
/// Gives the player spins and a festival, so that the wheels can be shown without a server.
class SampleSpins : public Component {
 public:
  FIELDS(Component, free, festival)
  int free = 0, festival = 0;

  void Start() override {
    GameData& data = GameData::Instance();
    data.assetData.freeSpinTimes = free;
    data.assetData.festival_spin_times = festival;
    OtherData& other = data.playerData.other_data;
    other.playFreeSpinTimes = 7;  // fills a part of the energy bar
    // With `festival` 0, the spins are set, but the festival list stays as it was.
    if (festival == 0) return;
    // (67 * 60 + 33) * 60 + 10 = 243,190 seconds. The end time is in milliseconds, hence the
    // factor 1000 below.
    constexpr int64_t kSecondsLeft = ((2 * 24 + 19) * 60 + 33) * 60 + 10;  // 2 days, 19:33:10
    // Replaces the whole list, so this entry is also the first one, from which the dialog takes
    // the end time.
    other.festivalActivityDatas = {{.id = Var::CUR_FESTIVAL_ACTIVITY_ID,
                                    .endTime = TimeUtil::CurrentTimeMills_Server() + 1000 * kSecondsLeft,
                                    .progress = 12,
                                    .target = 30}};
    ObjResourceMgr::AssumeDownloaded(ActivityData::GetData(Var::CUR_FESTIVAL_ACTIVITY_ID)->RewardId);
    data.settingData.HalloweenSlotInfoShown = true;  // otherwise a dialog opens above the wheel
  }
};
}  // namespace

void AddWheel() {
  TYPES(types(), SlotCtr, Slot3dCtr, Slot3dUICtr, Slot3dSpinner, SlotLightCtr, SlotItemEx, WheelModel,
        PointedPrize, PrizeCue, FestivalGroup, SlotFestivalChoiceDlgCtr, SlotRuleDlgCtr, SampleSpins)
  DlgPanelCtr::Add<Slot3dUICtr>("/offers/PrizeWheel");
  DlgPanelCtr::Add<SlotFestivalChoiceDlgCtr>("SlotFestivalChoiceDlg");
  DlgPanelCtr::Add<SlotRuleDlgCtr>("SlotRuleDlg");
  // The sample ignores its argument and opens the wheel through `SlotCtr::Show`, as the menu link
  // does.
  DlgPanelCtr::SetSample<Slot3dUICtr>([](auto&) { SlotCtr::Show(); });
  MenuLink::Register("prize wheel", SlotCtr::Show);
}
