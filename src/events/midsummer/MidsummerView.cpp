#include "events/midsummer/MidsummerView.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "data/tables/items/TableData.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiTweens.h"
#include "events/activity/ActivityState.h"
#include "events/festival/PrizeExchange.h"
#include "events/festival/UIFestivalBtn.h"
#include "events/midsummer/MidsummerModule.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
ActivityState& State() { return ActivityState::Of(MidsummerModule::kActivity); }
int64_t Coins() { return State().Has(Var::MIDSUMMER_ITEM_TYPE_COCO); }
int PriceOf(const ActivityExchangeData& data) {
  return data.CostItems.empty() || !data.CostItems[0] ? 0 : data.CostItems[0]->Num;
}
}  // namespace

// ---- a prize

void MidsummerTaskItem::Create() {
  claim->onClick.connect(*this, [this] {
    if (CanGetReward()) PrizeExchange::Ask(data_->m_ActivityId, data_->m_Id);
  });
}

void MidsummerTaskItem::Init(const ActivityExchangeData& data) {
  data_ = &data;
  UpdateUi();
}

int MidsummerTaskItem::Times() const { return State().TimesExchanged(data_->m_Id); }

MidsummerTaskItem::GetRewardStatus MidsummerTaskItem::Status() const {
  return Times() > 0                 ? GetRewardStatus::Got
         : Coins() > PriceOf(*data_) ? GetRewardStatus::CanGet
                                     : GetRewardStatus::CannotGet;
}

void MidsummerTaskItem::UpdateRewardSprite() {
  RewardItem1 reward = PrizeExchange::PrizeOf(*data_);
  const auto* table = reward.Type == Var::ITEM_TYPE_TABLE ? TableData::GetTableDataById(reward.Id) : nullptr;
  if (table && GameData::Instance().settingData.hasTable4Before_Midsummer)
    reward = {table->m_insteadType, 0, table->m_insteadMax, table->m_insteadMax};
  const bool isCue = reward.Type == Var::ITEM_TYPE_CUE;
  PrizeExchange::SetPicture(rewardSprite, reward, isCue ? Vec2(2.8f * room.x) : room);
  rewardSprite->node().setEuler({0, 0, isCue ? 38.0f : 0.0f});
  countLabel->setText(PrizeExchange::Amount(reward));
}

void MidsummerTaskItem::UpdateUi() {
  const auto status = Status();
  UpdateRewardSprite();
  claim->node().setActive(status == GetRewardStatus::CanGet);
  got->setActive(status == GetRewardStatus::Got);
  light->setActive(status == GetRewardStatus::CanGet);
}

void MidsummerPlainTaskItem::UpdateUi() {
  MidsummerTaskItem::UpdateUi();
  const auto status = Status();
  const std::string cost = std::to_string(PriceOf(*data_));
  priceLabel->setText(cost);
  claimLabel->setText(cost);
  price->setActive(status == GetRewardStatus::CannotGet);
  const bool canGet = status == GetRewardStatus::CanGet;
  frame->setSprite(canGet ? "MeadowAtlas:HS_Blue_Frame_BG_Light" : "MeadowAtlas:HS_Green_Frame_BG");
  node().setScale(canGet ? 1.06f : 1);
  const float alpha = status == GetRewardStatus::Got ? 0.5f : 1;
  rewardSprite->setAlpha(alpha);
  countLabel->setAlpha(alpha);
}

// ---- a wreath

int MidsummerStageTaskItem::Closed() const {
  return int(std::count_if(data_->PreExchangeDatas.begin(), data_->PreExchangeDatas.end(),
                           [](auto* before) { return State().TimesExchanged(before->m_Id) > 0; }));
}

/// Counts only prizes of this festival: another festival may have a group with the same number.
int MidsummerStageTaskItem::All() const {
  return int(
      std::ranges::count(data_->PreExchangeDatas, data_->m_ActivityId, &ActivityExchangeData::m_ActivityId));
}

MidsummerTaskItem::GetRewardStatus MidsummerStageTaskItem::Status() const {
  return Times() > 0         ? GetRewardStatus::Got
         : Closed() == All() ? GetRewardStatus::CanGet
                             : GetRewardStatus::CannotGet;
}

void MidsummerStageTaskItem::UpdateUi() {
  MidsummerTaskItem::UpdateUi();
  const int closed = Closed(), all = All();
  nameLabel->setText(PrizeExchange::PrizeOf(*data_).Name());
  progressLabel->setText(fmt::format("{} of {} prizes taken", closed, all));
  plate->setActive(Status() != GetRewardStatus::CanGet);
  const int parts = all > 0 ? closed * int(flowers.size()) / all : 0;
  for (size_t i = 0; i < flowers.size(); ++i) {
    flowers[i]->setActive(int(i) < parts);
    flowers[i]->setScale(1);
  }
  // A part that is completed while the page is open grows.
  const int before = std::exchange(shown_, parts);
  if (before < 0 || parts <= before) return;
  Node& fresh = *flowers[size_t(parts - 1)];
  fresh.setScale(0.01f);
  bloom_.kill();
  bloom_ = sequence(*this);
  bloom_.append(tween(*this, uniformScale(fresh), 1.0f, 0.7f).from(0.2f).ease(Ease::BackOut).delay(0.3f));
}

// ---- the page

void MidsummerView::Create() {
  Page::Create();
  State().onChanged.AddListener(*this, [this] {
    if (!M_IsVisible()) return;
    State().IsListed() && State().EndTime() > 0 ? Refresh() : OnClose();  // the festival may be over
  });
  tabs->onTab.connect(*this, [this](int) { Refresh(); });  // Tabs has reset the page to its layout
}

void MidsummerView::Init() {
  tasks->Show();
  tabs->Open();
  Refresh();
  LocateAvailableTask();
  leftTime->Until(State().EndTime(), [this] {
    UIFestivalBtn::UpdateLink();
    OnClose();
  });
}

void MidsummerView::Refresh() {
  coinNumLabel->setText(StrUtil::GetNumWithComma(Coins()));
  size_t place = 0;
  for (const auto& data : ActivityExchangeData::Datas()) {
    if (data.m_ActivityId != MidsummerModule::kActivity || data.ExchangeItems.size() != 1 ||
        !data.ExchangeItems[0])
      continue;
    if (place < taskItems_.size() &&
        data.IsStage() != bool(taskItems_[place]->node().get<MidsummerStageTaskItem>()))
      Cut(place);  // the next items belong to an older table
    if (place == taskItems_.size()) {
      Node* made = instantiate(data.IsStage() ? "Brenn/_Festival/_Midsummer/MidsummerStageTaskItem"
                                              : "Brenn/_Festival/_Midsummer/MidsummerTaskItem",
                               items.get());
      made->setName("MidsummerTaskItem" + std::to_string(data.m_Id));
      made->setX(pitch * float(place));
      taskItems_.push_back(made->get<MidsummerTaskItem>());
    }
    taskItems_[place++]->Init(data);
  }
  Cut(place);
  items->above<ScrollView>()->contentChanged();
  tasks->Refresh();
}

void MidsummerView::Cut(size_t count) {
  for (; taskItems_.size() > count; taskItems_.pop_back()) taskItems_.back()->node().destroy();
}

void MidsummerView::LocateAvailableTask() {
  auto* list = items->above<ScrollView>();
  list->reset();
  const auto first =
      std::find_if(taskItems_.begin(), taskItems_.end(), [](auto& item) { return item->CanGetReward(); });
  if (first != taskItems_.end()) list->centerOn((*first)->node());
}

void MidsummerView::OnInfo() { DlgPanelCtr::Open<FestivalInfoDlgCtr>(0.5f); }
void MidsummerView::OnMoreFestivalCoin() { CoinTaskList::MoreCoins(); }
