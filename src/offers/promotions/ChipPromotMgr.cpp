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
bool IsMenuAtRest() {
  SceneCtr* scene = GameMgr::StackScene();
  return scene && GameMgr::Instance().IsInMenu() && !dynamic_cast<DlgPanel*>(scene->CurPanel());
}
}  // namespace

bool ChipPromotMgr::IsHeavy(int64_t fee, int64_t coinsLeft, bool isAllIn) {
  const double threshold = isAllIn ? 0.8f : 0.51f;  // 0.8f is above 0.8: 4,000 of 5,000 isn't enough
  return double(fee) / double(coinsLeft + fee) > threshold;
}

void ChipPromotMgr::OnExitRoom() {
  PoolData& match = GameData::Instance().poolData;
  const auto* panel = PromotionPanelCtr::Instance();
  if (match.isWin || !panel || panel->ContainsChipPromotionDlg() || !Payment::Current()) return;
  const int64_t fee = match.GetEntryFee();
  if (fee > 0 && IsHeavy(fee, Player().coin, match.IsAllInMode())) ShowDlg(fee);
}

void ChipPromotMgr::ShowDlg(int64_t loss) {
  const ChipPromotionData* row = ChipPromotionData::GetDataByLoss(loss);
  PromotionPanelCtr* panel = PromotionPanelCtr::Instance();
  if (!row || !panel) return;
  Player().chipPromotPrefsData.emplace().Init(row->m_Id, {TimeUtil::CurrentTimeMills()}, row->m_LimitTime);
  AddDlg(*row, row->m_LimitTime);
  // The prize wheel and the daily bonus also open by themselves. So the offer waits until no dialog is open.
  const auto look = std::make_shared<Timer>();
  *look = Timer::Start(
      *panel, 0.5f,
      [panel, look] {
        if (!IsMenuAtRest()) return;
        look->Stop();
        DlgQueue::Add(*panel, [panel] {
          panel->ShowOnlyChipPromot();
          return panel;
        });
      },
      true);
}

void ChipPromotMgr::ShowSample() {
  if (const auto* row = ChipPromotionData::Datas().At(2)) AddDlg(*row, row->m_LimitTime);
}

void ChipPromotMgr::AddDlg(const ChipPromotionData& row, int64_t seconds) {
  PromotionPanelCtr::Instance()->AddChipPromotionDlg({.Id = row.m_Id,
                                                      .itemType = Var::ITEM_TYPE_CHIP_PROMOTION,
                                                      .promotions = {{row.m_Id, row.m_BillPrice}},
                                                      .end = TimeUtil::CurrentTimeMills() + seconds * 1000,
                                                      .picture = "slot:chip_promotion_btn"});
}

void ChipPromotMgr::Init() {
  constexpr int64_t kWorthIt = 30;  // seconds
  auto& remembered = Player().chipPromotPrefsData;
  if (!remembered) remembered.emplace();
  if (remembered->id < 0 || PromotionPanelCtr::Instance()->ContainsChipPromotionDlg()) return;
  const ChipPromotionData* row = ChipPromotionData::GetDataById(remembered->id);
  const int64_t passed = (TimeUtil::CurrentTimeMills() - remembered->beginTime.ms) / 1000;
  const int64_t left = remembered->limitTime - passed;
  if (!row || left < kWorthIt) return remembered->Clear();
  AddDlg(*row, std::min<int64_t>(left, row->m_LimitTime));  // never more, even if the clock was set back
}

// ---- the poster

void ChipPromotDlgCtr::Create() {
  PromotionDlgCtr::Create();
  at_ = push->position();
}

void ChipPromotDlgCtr::Enable() {
  if (const auto* row = ChipPromotionData::GetDataById(Offer().Id)) {
    chipNumLabel->setText(StrUtil::GetNumWithComma(row->m_ChipNum));
    offerLabel->setText(fmt::format("+{:.0f} %", row->m_OfferTimes * 100));
  }
  tween(*this, localPosition(*push), at_, 0.5f).from(at_ + Vec3(0, 380, 0)).delay(0.25f).ease(Ease::CubicOut);
  push->setPosition(at_ + Vec3(0, 380, 0));
}

void ChipPromotDlgCtr::BeforeDestroy() {
  auto& remembered = Player().chipPromotPrefsData;
  if (remembered && remembered->id == Offer().Id) remembered->Clear();
}
