/*
 * Guards and sells the spins of a festival's wheel: the dialog opens only before the festival's
 * end, refreshes the time left in each update, and closes before it orders the spins.
 */
#include "offers/wheel/WheelDlgs.h"

#include "core/time/TimeUtil.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "net/DealMgr.h"
#include "offers/wheel/FestivalGroup.h"
#include "platform/Platform.h"

namespace {
/// Returns the end of the festival: ms, server time; 0: no festival.
int64_t EndTime() {
  const auto& festivals = GameData::Instance().playerData.other_data.festivalActivityDatas;
  return festivals.empty() ? 0 : festivals.front().endTime;
}
}  // namespace

void SlotFestivalChoiceDlgCtr::ShowIn(float duration) {
  // Without a festival, `EndTime` is 0, long before the server's time, so this branch covers that
  // case too.
  if (EndTime() < TimeUtil::CurrentTimeMills_Server()) return Platform::ToastShort("The festival is over.");
  DlgPanel::ShowIn(duration);
}

void SlotFestivalChoiceDlgCtr::Update(float) { leftTimeLabel->setText(FestivalGroup::TimeLeft(EndTime())); }

void SlotFestivalChoiceDlgCtr::Buy(int spins, int gems) {
  if (!DealMgr::Instance().IsGemEnough(gems)) return;
  OnClose();
  DealMgr::Instance().BuyFestivalSpins(spins);
}
