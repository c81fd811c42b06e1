/*
 * Shows the festival's prizes as a row of cards and lets the player claim them. Refresh goes
 * through the exchange records of this activity, gives each card its record, and the card redraws
 * itself according to its virtual Status. A click only calls PrizeExchange::RequestPrize and
 * changes no card. The cards change with the next Refresh, which a change of the shared
 * ActivityState triggers while the page is visible.
 */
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
/// Returns how many flowers the player has. They are the coins of this festival.
int64_t Coins() { return State().AmountOf(Var::MIDSUMMER_ITEM_TYPE_COCO); }
// Only the first cost item counts. A record without costs, or with a null first item, has the
// price 0.
int PriceOf(const ActivityExchangeData& data) {
  return data.CostItems.empty() || !data.CostItems[0] ? 0 : data.CostItems[0]->Num;
}
}  // namespace

// ---- a prize

void MidsummerTaskItem::Create() {
  claim->onClick.connect(*this, [this] {
    if (CanGetReward()) PrizeExchange::RequestPrize(data_->m_ActivityId, data_->m_Id);
  });
}

void MidsummerTaskItem::Init(const ActivityExchangeData& data) {
  // The card keeps only the address, so the record must stay in place until the next Init. Init
  // must also come before any call of Status, which dereferences the pointer.
  data_ = &data;
  UpdateUi();
}

int MidsummerTaskItem::TimesTaken() const { return State().TimesExchanged(data_->m_Id); }

MidsummerTaskItem::GetRewardStatus MidsummerTaskItem::Status() const {
  // This comes first, so a taken prize stays Got, however many flowers the player has.
  if (TimesTaken() > 0) return GetRewardStatus::Got;
  // The festival's rule: the player needs more flowers than the price.
  return Coins() > PriceOf(*data_) ? GetRewardStatus::CanGet : GetRewardStatus::CannotGet;
}

void MidsummerTaskItem::UpdateRewardSprite() {
  RewardItem1 reward = PrizeExchange::PrizeOf(*data_);
  const auto* table = reward.Type == Var::ITEM_TYPE_TABLE ? TableData::GetTableDataById(reward.Id) : nullptr;
  // A player who had this pool table before the festival gets another prize instead.
  if (table && GameData::Instance().settingData.hasTable4Before_Midsummer)
    reward = {table->m_insteadType, 0, table->m_insteadMax};
  // A cue is long and thin. So it is shown diagonally, and larger than other prizes.
  const bool isCue = reward.Type == Var::ITEM_TYPE_CUE;
  // For a cue, both sides of the limit come from the width: with the default room of 96 x 88, that
  // is 268.8 x 268.8.
  PrizeExchange::SetImage(rewardSprite, reward, isCue ? Vec2(2.8f * room.x) : room);
  // The angle is also set for other prizes, because Refresh can give the same card a different
  // record.
  rewardSprite->node().setEuler({0, 0, isCue ? 38.0f : 0.0f});
  countLabel->setText(PrizeExchange::AmountText(reward));
}

void MidsummerTaskItem::UpdateUi() {
  const auto status = Status();
  UpdateRewardSprite();
  claim->node().setActive(status == GetRewardStatus::CanGet);
  got->setActive(status == GetRewardStatus::Got);
  light->setActive(status == GetRewardStatus::CanGet);
}

void MidsummerPlainTaskItem::UpdateUi() {
  // The base class sets the image and the claim button first. The rest only adds the frame, the
  // price and the fading, and sets each of them in every status, since cards are reused.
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

int MidsummerStageTaskItem::TakenPrizes() const {
  // Counts prizes, not exchanges: a prize that was taken twice counts once.
  return int(std::count_if(data_->PreExchangeDatas.begin(), data_->PreExchangeDatas.end(),
                           [](auto* prize) { return State().TimesExchanged(prize->m_Id) > 0; }));
}

/// Counts only prizes of this festival: another festival may have a group with the same number.
int MidsummerStageTaskItem::PrizesInGroup() const {
  return int(
      std::ranges::count(data_->PreExchangeDatas, data_->m_ActivityId, &ActivityExchangeData::m_ActivityId));
}

// Replaces the price check of the base class. The number of flowers plays no part here, only the
// prizes taken from the group.
MidsummerTaskItem::GetRewardStatus MidsummerStageTaskItem::Status() const {
  if (TimesTaken() > 0) return GetRewardStatus::Got;
  return TakenPrizes() == PrizesInGroup() ? GetRewardStatus::CanGet : GetRewardStatus::CannotGet;
}

void MidsummerStageTaskItem::UpdateUi() {
  MidsummerTaskItem::UpdateUi();
  const int taken = TakenPrizes(), all = PrizesInGroup();
  nameLabel->setText(PrizeExchange::PrizeOf(*data_).Name());
  progressLabel->setText(fmt::format("{} of {} prizes taken", taken, all));
  plate->setActive(Status() != GetRewardStatus::CanGet);
  // The division rounds down, so the last flowers appear only with the last prize. With 5 prizes
  // and 3 groups of flowers, 2 taken prizes show 6 / 5 = 1 group, 4 show 2, and 5 show 3. The
  // check of `all` avoids a division by zero.
  const int visible = all > 0 ? taken * int(flowers.size()) / all : 0;
  for (size_t i = 0; i < flowers.size(); ++i) {
    flowers[i]->setActive(int(i) < visible);
    flowers[i]->setScale(1);
  }
  // Flowers that are added while the page is open appear with an animation.
  const int visibleBefore = std::exchange(shownFlowers_, visible);
  // On the first update the old value is -1, so a new card appears without animation. After this
  // line `visible` is at least 1. If it jumps from 1 to 3, only the last group grows, and the
  // second is there at once.
  if (visibleBefore < 0 || visible <= visibleBefore) return;
  Node& newFlowers = *flowers[size_t(visible - 1)];
  // The tween waits 0.3 s. Without this line, the flowers would be seen in full size until then.
  newFlowers.setScale(0.01f);
  growAnimation_.kill();
  growAnimation_ = sequence(*this);
  growAnimation_.append(
      tween(*this, uniformScale(newFlowers), 1.0f, 0.7f).from(0.2f).ease(Ease::BackOut).delay(0.3f));
}

// ---- the page

void MidsummerView::Create() {
  Page::Create();
  State().onChanged.AddListener(*this, [this] {
    // A hidden page can skip changes, because Init refreshes everything.
    if (!M_IsVisible()) return;
    State().IsListed() && State().EndTime() > 0 ? Refresh() : OnClose();
  });
  // When a tab opens, `Tabs` shows all nodes of its page as in the layout. So they must be updated again.
  tabs->onTab.connect(*this, [this](int) { Refresh(); });
}

void MidsummerView::Init() {
  tasks->Show();
  // Opening the tabs shows nodes that the cards had hidden, so Refresh must follow.
  // LocateAvailableTask comes last because it searches the cards that Refresh makes.
  tabs->Open();
  Refresh();
  LocateAvailableTask();
  leftTime->CountDownTo(State().EndTime(), [this] {
    UIFestivalBtn::UpdateMenuLink();
    OnClose();
  });
}

void MidsummerView::Refresh() {
  coinNumLabel->setText(StrUtil::GetNumWithComma(Coins()));
  // Counts the accepted records, and is also the position of the next card. It never exceeds the
  // number of cards.
  size_t index = 0;
  for (const auto& data : ActivityExchangeData::Datas()) {
    // A card shows exactly one prize, so records with no item, several items or a null item get no
    // card.
    if (data.m_ActivityId != MidsummerModule::kActivity || data.ExchangeItems.size() != 1 ||
        !data.ExchangeItems[0])
      continue;
    // Wreaths and plain prizes use different layouts, so a card can't change its kind. If the
    // cards are plain, plain, wreath and the second record is now a wreath, the last two cards are
    // destroyed and made anew from there.
    if (index < taskItems_.size() &&
        data.IsStage() != bool(taskItems_[index]->node().get<MidsummerStageTaskItem>()))
      RemoveCardsFrom(index);  // the remaining cards were made for older data
    if (index == taskItems_.size()) {
      Node* card = instantiate(data.IsStage() ? "Brenn/_Festival/_Midsummer/MidsummerStageTaskItem"
                                              : "Brenn/_Festival/_Midsummer/MidsummerTaskItem",
                               items.get());
      card->setName("MidsummerTaskItem" + std::to_string(data.m_Id));
      card->setX(pitch * float(index));
      taskItems_.push_back(card->get<MidsummerTaskItem>());
    }
    taskItems_[index++]->Init(data);
  }
  // Removes cards left over when there are now fewer records.
  RemoveCardsFrom(index);
  items->above<ScrollView>()->contentChanged();
  tasks->Refresh();
}

void MidsummerView::RemoveCardsFrom(size_t index) {
  // Removing from the end keeps the index, and so the position, of all earlier cards. If there are
  // no more than `index` cards, nothing happens.
  while (taskItems_.size() > index) {
    taskItems_.back()->node().destroy();
    taskItems_.pop_back();
  }
}

void MidsummerView::LocateAvailableTask() {
  auto* list = items->above<ScrollView>();
  list->reset();
  // Finds the leftmost prize that can be taken. If there is none, the list stays as reset() left
  // it.
  const auto first =
      std::find_if(taskItems_.begin(), taskItems_.end(), [](auto& item) { return item->CanGetReward(); });
  if (first != taskItems_.end()) list->centerOn((*first)->node());
}

void MidsummerView::OnInfo() { DlgPanelCtr::Open<FestivalInfoDlgCtr>(0.5f); }
void MidsummerView::OnMoreFestivalCoin() { CoinTaskList::OpenCoinStore(); }
