#include "events/festival/FestivalView.h"

#include <algorithm>
#include <cmath>

#include "core/util/StrUtil.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/LetterBox.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/UIFestivalBtn.h"
#include "net/NetMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr int kRunning = FestivalModule::kRunning, kUnavailable = FestivalModule::kUnavailable;

int Status(bool showWarning = false) {
  const auto* module = FestivalModule::Get();
  return module ? module->CheckFestivalStatus(showWarning) : kUnavailable;
}
int StatusWithWarning() { return Status(/*showWarning=*/true); }
/// Returns whether the festival is running. If not, a message tells the player.
bool IsRunningOrWarn() { return StatusWithWarning() == kRunning; }
}  // namespace

void FestivalView::Create() {
  Page::Create();
  FestivalModel::State().onChanged.AddListener(*this, [this] {
    if (!M_IsVisible()) return;
    Status() == kUnavailable ? OnClose() : Refresh();
  });
  for (auto& letter : letters) letter->onClickLetter = [this](LetterItem& tapped) { OnClickLetter(tapped); };
  for (size_t i = 0; i < peeking.size(); ++i) peekingY_[i] = peeking[i]->position().y;
  tasks->canEarnCoins = videoBtn->canEarnCoins = IsRunningOrWarn;
}

void FestivalView::Init() {
  tasks->Show();
  Refresh();
  const int status = StatusWithWarning();
  const ActivityState& state = FestivalModel::State();
  if (status == kUnavailable) return leftTime->CountDownTo(state.ExchangeEndTime());  // shows 0
  leftTime->CountDownTo(status == kRunning ? state.EndTime() : state.ExchangeEndTime(), [this] {
    UIFestivalBtn::UpdateMenuLink();
    NetMgr::Instance().GetActivityReqeust();
    Init();
  });
}

void FestivalView::Refresh() {
  coinNumLabel->setText(StrUtil::GetNumWithComma(FestivalModel::CoinNum()));
  gingerbreadLabel->setText(
      StrUtil::GetNumWithComma(FestivalModel::State().AmountOf(Var::FESTIVAL_ITEM_TYPE_HAMPER_COIN)));
  if (const int64_t cost = FestivalModel::OpenLetterBoxCost(); cost >= 0)
    costLabel->setText(std::to_string(cost));
  for (size_t i = 0; i < letters.size(); ++i)
    letters[i]->UpdateUi(int(i), FestivalModel::LetterNum(int(i)), /*showNum=*/true);
  const auto allPrizes = FestivalModel::Prizes();
  const auto takeable = std::count_if(allPrizes.begin(), allPrizes.end(),
                                      [](auto* prize) { return FestivalModel::CanTake(*prize); });
  prizes->setActive(takeable > 0);
  prizesNum->setText(std::to_string(takeable));
  tasks->Refresh();
}

/// Moves the letters as if in the wind, lets the lamps flicker, and lets the letters in the box move up and
/// down.
void FestivalView::Update(float dt) {
  time_ += dt;
  // With 1.7 radians between neighbours, they don't seem to move together.
  const auto wave = [this](float speed, size_t index) {
    return std::sin(time_ * speed + float(index) * 1.7f);
  };
  for (size_t i = 0; i < letters.size(); ++i) letters[i]->node().setEuler({0, 0, 3 * wave(1.3f, i)});
  for (size_t i = 0; i < lamps.size(); ++i) lamps[i]->setAlpha(0.8f + 0.2f * wave(2.2f, i * 2));
  for (size_t i = 0; i < peeking.size(); ++i) peeking[i]->setY(peekingY_[i] + 3 * wave(2.6f, i));
}

void FestivalView::OnInfo() { DlgPanelCtr::Open<DDFestivalInfoDlgCtr>(0.5f); }

void FestivalView::OnMoreFestivalCoin() {
  if (IsRunningOrWarn()) CoinTaskList::OpenCoinStore();
}

void FestivalView::OnOpenBox() {
  if (IsRunningOrWarn()) LetterBox::Open();
}

void FestivalView::OnClickLetter(const LetterItem& letter) {
  if (IsRunningOrWarn()) DlgPanelCtr::Open<FestivalGetLetterDlgCtr>(std::vector{letter.Id()});
}

void FestivalView::OnViewPrize() {
  if (Status() == kUnavailable)
    return void(StatusWithWarning());  // called only for its message to the player
  DlgPanelCtr::Open<FestivalGetPrizeDlgCtr>(0.4f);
}

/// Opens the hamper. This page closes only then, so that it stays open if the server doesn't answer.
void FestivalView::OnOpenHamper() {
  if (IsRunningOrWarn())
    FestivalModule::Get()->OpenHamper([self = Ref<FestivalView>(this)] {
      if (self) self->OnClose();
    });
}
