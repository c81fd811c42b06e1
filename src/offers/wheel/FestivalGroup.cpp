/*
 * Shows how far the player has come towards the cue of the current festival, and lets them collect
 * it. `Enable` switches on the camera and the time display and then calls `Refresh`, which derives
 * bar, button and received mark from the player's record. `Update` renews only the time left, so
 * changed progress needs another `Refresh`.
 */
#include "offers/wheel/FestivalGroup.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/events/ActivityData.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/RewardItem1.h"
#include "net/NetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// Only the first festival in the list counts. Callers fetch the pointer anew each time and check
// it for null, because the list may have changed or become empty.
const FestivialActivityData* CurrentFestival() {
  const auto& festivals = GameData::Instance().playerData.other_data.festivalActivityDatas;
  return festivals.empty() ? nullptr : &festivals.front();
}
}  // namespace

void FestivalGroup::Enable() {
  cueCam->setActive(true);
  left->setActive(true);
  Refresh();
}
void FestivalGroup::Disable() {
  cueCam->setActive(false);
  left->setActive(false);
}

void FestivalGroup::Refresh() {
  const auto* festival = CurrentFestival();
  // After the festival, no button is needed: if the progress is complete, the server gives the cue without a
  // request.
  if (!festival) return getCueBtn->setActive(false);
  // Progress beyond the target is cut off: 12 of 10 is shown as (10/10).
  const int progress = std::min(festival->progress, festival->target);
  constexpr float kMinFill = 0.21f;  // an empty bar would look discouraging
  // Half of the target fills the bar to 0.605, midway between 0.21 and 1. A target of 0 gives a
  // full bar and avoids a division by zero.
  festivalEnergyBar->setValue(
      festival->target > 0 ? std::lerp(kMinFill, 1.0f, float(progress) / float(festival->target)) : 1);
  festvalEnergyLabel->setText(fmt::format("({}/{})", progress, festival->target));
  festivalEnergy->setActive(!festival->completed);
  // The button is there only between reaching the target and receiving the cue.
  getCueBtn->setActive(festival->completed && !festival->rewarded);
  receivedSprite->setActive(festival->rewarded);
  if (const auto* activity = ActivityData::GetData(festival->id)) {
    cue->ShowCue(activity->RewardId);
    cueName->setText(RewardItem1{activity->RewardType, activity->RewardId, 1}.Name());
  }
}

std::string FestivalGroup::TimeLeft(int64_t end) {
  return TimeUtil::GetTimeWithColonFormat(end - TimeUtil::CurrentTimeMills_Server());
}

void FestivalGroup::Update(float) {
  const auto* festival = CurrentFestival();  // null if the festival has ended while the connection was lost
  leftTimeLabel->setText("ENDS IN " + TimeLeft(festival ? festival->endTime : 0));
}

void FestivalGroup::OnGetCue() {
  const auto* festival = CurrentFestival();
  if (!festival) return;
  DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, int(Var::OPERATION_GET_REWARD));
  NetMgr::Instance().GetRewardRequest(Var::REWARD_TYPE_FESTIVAL_ACTIVITY, festival->id);
}
