/*
 * Decides after a lost match whether the entry fee cost the player enough for a coin offer, stores
 * that offer in the player's record and gives its poster to `PromotionPanelCtr`. The record keeps
 * the table row's id, the start time and the time limit, so `Init` can rebuild the poster from it
 * after a restart. It is cleared when the product is bought, when the panel removes the poster, or
 * when `Init` finds too little time left. An id below 0 means that no offer is stored.
 */
#include "offers/promotions/ChipPromotMgr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/time/Timer.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/tables/offers/ChipPromotionData.h"
#include "dialogs/DlgQueue.h"
#include "engine/tween/Tween.h"
#include "offers/promotions/PromotionPanelCtr.h"
#include "platform/Payment.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

namespace {
PlayerData& Player() { return GameData::Instance().playerData; }
// Only a `DlgPanel` counts as an open dialog. If the scene's current panel is null or of another
// type, the cast gives null and the menu counts as free.
bool IsMenuWithoutDialog() {
  SceneCtr* scene = GameMgr::SceneForDialogs();
  return scene && GameMgr::Instance().IsInMenu() && !dynamic_cast<DlgPanel*>(scene->CurPanel());
}
}  // namespace

bool ChipPromotMgr::IsHeavyLoss(int64_t fee, int64_t coinsLeft, bool isAllIn) {
  // As a float, 0.51 is a little less than 0.51, and 0.8 a little more than 0.8. So a loss of exactly 51 % is
  // enough, but in an all-in match, a loss of exactly 80 % isn't.
  const double threshold = isAllIn ? 0.8f : 0.51f;
  // The fee has already left `coinsLeft`, so the sum is what the player had before the match. With
  // a fee of 600 and 400 coins left, the share is 0.6: enough in a normal match, too little in an
  // all-in match.
  return double(fee) / double(coinsLeft + fee) > threshold;
}

void ChipPromotMgr::OnExitRoom() {
  PoolData& match = GameData::Instance().poolData;
  const auto* panel = PromotionPanelCtr::Instance();
  // While a coin offer has its poster in the panel, another loss adds nothing, so the record isn't
  // overwritten by a second offer.
  if (match.isWin || !panel || panel->ContainsChipPromotionDlg() || !Payment::Current()) return;
  const int64_t fee = match.GetEntryFee();
  if (fee > 0 && IsHeavyLoss(fee, Player().coin, match.IsAllInMode())) ShowDlg(fee);
}

void ChipPromotMgr::ShowDlg(int64_t loss) {
  const ChipPromotionData* row = ChipPromotionData::GetDataByLoss(loss);
  PromotionPanelCtr* panel = PromotionPanelCtr::Instance();
  if (!row || !panel) return;
  // `emplace` also works if the player has no record yet, and it replaces the values of an older
  // offer.
  Player().chipPromotPrefsData.emplace().Init(row->m_Id, {TimeUtil::CurrentTimeMills()}, row->m_LimitTime);
  AddDlg(*row, row->m_LimitTime);
  // The prize wheel and the daily bonus also open by themselves. So the offer waits until no dialog is open.
  const auto menuCheck = std::make_shared<Timer>();
  *menuCheck = Timer::Start(
      *panel, 0.5f,
      [panel, menuCheck] {
        if (!IsMenuWithoutDialog()) return;
        // The callback shares ownership of its own timer so that it can stop it here. Without the
        // stop, the offer would be queued again every half second.
        menuCheck->Stop();
        DlgQueue::Add(*panel, [panel] {
          panel->ShowOnlyChipPromot();
          return panel;
        });
      },
      /*loop=*/true);
}

void ChipPromotMgr::ShowSample() {
  if (const auto* row = ChipPromotionData::Datas().At(2)) AddDlg(*row, row->m_LimitTime);
}

// The panel must exist. `ContainsChipPromotionDlg` and `ShowOnlyChipPromot` recognize the poster
// by this item type. The end is an absolute time in milliseconds: 90 seconds left give now +
// 90,000.
void ChipPromotMgr::AddDlg(const ChipPromotionData& row, int64_t secondsLeft) {
  PromotionPanelCtr::Instance()->AddChipPromotionDlg(
      {.Id = row.m_Id,
       .itemType = Var::ITEM_TYPE_CHIP_PROMOTION,
       .promotions = {{row.m_Id, row.m_BillPrice}},
       .end = TimeUtil::CurrentTimeMills() + secondsLeft * 1000,
       .buttonImage = "slot:chip_promotion_btn"});
}

void ChipPromotMgr::Init() {
  constexpr int64_t kMinSeconds = 30;  // an offer with less time left doesn't return
  auto& stored = Player().chipPromotPrefsData;
  if (!stored) stored.emplace();
  if (stored->id < 0 || PromotionPanelCtr::Instance()->ContainsChipPromotionDlg()) return;
  const ChipPromotionData* row = ChipPromotionData::GetDataById(stored->id);
  const int64_t secondsPassed = (TimeUtil::CurrentTimeMills() - stored->beginTime.ms) / 1000;
  // With a limit of 3600 seconds and a start 3580 seconds ago, 20 seconds are left. That is below
  // 30, so the record is cleared.
  const int64_t secondsLeft = stored->limitTime - secondsPassed;
  if (!row || secondsLeft < kMinSeconds) return stored->Clear();
  // If the device's clock was set back, `secondsLeft` is more than the offer's whole time.
  AddDlg(*row, std::min<int64_t>(secondsLeft, row->m_LimitTime));
}

void ChipPromotMgr::OnBought(std::string_view sku) {
  auto& stored = Player().chipPromotPrefsData;
  // The record holds no product id, so the product is looked up through the stored row id. Without
  // a record or a matching row, nothing happens.
  const ChipPromotionData* row = stored ? ChipPromotionData::GetDataById(stored->id) : nullptr;
  if (row && row->m_BillPrice == sku) stored->Clear();
}

// ---- the poster

void ChipPromotDlgCtr::Create() {
  PromotionDlgCtr::Create();
  // `Enable` moves `push`, so the layout's position is saved before that. Read later, it could be
  // a point in the middle of the slide.
  pushPosition_ = push->position();
}

void ChipPromotDlgCtr::Enable() {
  if (const auto* row = ChipPromotionData::GetDataById(Offer().Id)) {
    chipNumLabel->setText(StrUtil::GetNumWithComma(row->m_ChipNum));
    offerLabel->setText(fmt::format("+{:.0f} %", row->m_OfferTimes * 100));
  }
  const Vec3 start = pushPosition_ + Vec3(0, 380, 0);  // above the screen
  // The tween waits 0.25 seconds. The hand must be out of sight during this delay too.
  push->setPosition(start);
  tween(*this, localPosition(*push), pushPosition_, 0.5f).from(start).delay(0.25f).ease(Ease::CubicOut);
}

void ChipPromotDlgCtr::BeforeDestroy() {
  auto& stored = Player().chipPromotPrefsData;
  // The ids are compared because the record may belong to another offer than this poster.
  // `PromotionPanelCtr::ClearAll` doesn't call this method, so the record outlasts a reset of the
  // panel.
  if (stored && stored->id == Offer().Id) stored->Clear();
}
