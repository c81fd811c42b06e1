/*
 * Draws the tiers of prizes for today's wins, both as a single bar with steps and as rows of a
 * dialog that lists all tiers. `Init` stores the model, prepares the step widgets and calls the
 * virtual `UpdateUi`, where a row adds its own look to what the base class has drawn. The dialog
 * computes the tiers from today's wins when it fills a row, and refreshes when the activity state
 * changes while it is visible.
 */
#include "events/centre/UITierItem.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "engine/scene/Scenes.h"
#include "events/festival/PrizeExchange.h"
#include "ui/SpriteName.h"

// ---- prizes

void UIRewardItem::Init(const RewardItem& reward) {
  const bool isCoins = reward.Type == Var::ITEM_TYPE_COIN, isGems = reward.Type == Var::ITEM_TYPE_GEM;
  PrizeExchange::SetImage(itemSprite, {reward.Type, reward.Id, reward.Num}, room);
  if (room.y < 48 && (isCoins || isGems)) {  // the image of a heap would be too small to recognize
    // Replaces the image chosen by `SetImage`, so it must come after that call. The room's height
    // sets the icon's size: 40 by default.
    itemSprite->setSprite(SpriteName::CurrencyIcon(reward.Type));
    itemSprite->size = Vec2(room.y);
  }
  numLabel->setText(isCoins ? StrUtil::GetNumWithComma(reward.Num) : StrUtil::FormatQuantity(reward.Num));
}

void UITierStep::UpdateUi(const EventDailyWinRewardData& step, int wins) {
  // Both numbers count from the day's first win, not from the start of the tier. In the tier from
  // 3 to 9 wins, the step for the fifth win has the target 5, not 2.
  const bool isReached = wins >= step.m_TargetNum;
  plate->setSprite(isReached ? "DailyEventAtlas:AC_Step_Done" : "DailyEventAtlas:AC_Step");
  if (step.RewardItem) reward->Init(*step.RewardItem);
  done->setActive(isReached);
}

// ---- a tier

void UITierItemOfEvent::Init(const TierModel& model) {
  model_ = model;
  // Without tiers the widget keeps its last look. `UpdateUi` must not run then, because it reads
  // `data`.
  if (!model.data) return;
  const size_t count = model.data->PreWinRewardDatas.size();
  // Step widgets are only added, never removed. If a later tier has fewer steps, the loop below
  // hides the rest.
  while (steps_.size() < count)
    steps_.push_back(instantiate("Brenn/_Event/UITierStep", &bar->node())->get<UITierStep>());
  const float width = bar->node().get<Widget>()->size.x;
  for (size_t i = 0; i < steps_.size(); ++i) {
    Node& step = steps_[i]->node();
    step.setActive(i < count);
    // Spaces the steps evenly, whatever their targets are, and leaves the bar's end free.
    // Positions count from the middle: with 2 steps on a width of 300, they are -50 and 50.
    step.setX(width * (float(i + 1) / float(count + 1) - 0.5f));
    step.setScale(stepSize);
  }
  UpdateUi();
}

void UITierItemOfEvent::UpdateUi() {
  const auto& steps = model_.data->PreWinRewardDatas;
  for (size_t i = 0; i < steps.size(); ++i) steps_[i]->UpdateUi(*steps[i], model_.Progress);
  if (model_.data->RewardItem) finalReward->Init(*model_.data->RewardItem);
  // `rounds` is a field that can differ between widgets, so fmt can check it only at run time. It
  // may use at most these two arguments.
  roundsWonLabel->setText(fmt::format(fmt::runtime(rounds), model_.Progress, model_.MaxProgress));
  SetFraction(model_.Fraction());
}

void UITierItemOfEvent::SetFraction(float fraction) {
  bar->setValue(fraction);
  if (!glint) return;
  // An empty or a full bar has no edge to mark. At 0.75 of a width of 300, the spark is at 75.
  glint->setActive(fraction > 0 && fraction < 1);
  glint->setX(bar->node().get<Widget>()->size.x * (fraction - 0.5f));
}

// ---- all tiers

void UITierItem::UpdateUi() {
  UITierItemOfEvent::UpdateUi();
  const TierModel currentTier = TierModel::Current(EventModel::State().WinsToday());
  // When all tiers are full, `Current` still returns the last one. The test of `isFull` keeps that
  // row from being highlighted.
  const bool isFull = model_.IsFull(), isCurrent = !isFull && model_.data == currentTier.data;
  nameLabel->setText(model_.data->m_Name);
  // Wraps the text that the base class has just set, so the base call must come first. A tier
  // still ahead shows only its goal, such as "9 wins".
  if (isCurrent) roundsWonLabel->setText("[FFE27A]" + roundsWonLabel->text + "[-]");
  if (!isFull && !isCurrent) roundsWonLabel->setText(std::to_string(model_.MaxProgress) + " wins");
  row->setSprite(isCurrent ? "kit:row_own" : "kit:row");
  bar->fillSprite->setSprite(isFull ? "kit:fill_green" : "kit:fill_yellow");
  rays->setAlpha(isFull ? 0 : isCurrent ? 0.95f : 0.25f);
  finalReward->node().setActive(!isFull);
  done->setActive(isFull);
}

void VictoryRewardDlgCtr::Create() {
  DlgPanel::Create();
  EventModel::State().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
}

void VictoryRewardDlgCtr::Init() {
  const auto fill = [](Node& row, int tier) {
    // Computed for each row instead of captured, so that a row filled after another win shows the
    // new progress.
    const auto tiers = TierModel::AllTiers(EventModel::State().WinsToday());
    if (size_t(tier) < tiers.size()) row.get<UITierItem>()->Init(tiers[size_t(tier)]);
  };
  // The number of tiers doesn't depend on the wins, so 0 wins are enough to count them.
  tierItems->Show(int(TierModel::AllTiers(0).size()), "Brenn/_Event/UITierItem", fill);
  Refresh();
}

void VictoryRewardDlgCtr::Refresh() {
  tierItems->Refresh(int(TierModel::AllTiers(0).size()));
  const int64_t nextRefresh = EventModel::State().NextRefreshTime();
  for (const char* child : {"new", "time"}) leftTime->node().find(child)->setActive(nextRefresh > 0);
  leftTime->CountDownTo(nextRefresh);
  const TierModel currentTier = TierModel::Current(EventModel::State().WinsToday());
  if (!currentTier.data || currentTier.IsFull()) return text->setText("All of it is yours.");
  // In the tier from 3 to 9 wins, after 6 wins, 3 are left.
  const int wins = currentTier.MaxProgress - currentTier.Progress;
  const auto& prize = currentTier.data->RewardItem;
  const bool isBox = prize && prize->Type == Var::ITEM_TYPE_BOX;
  // A box is called by its own name. Any other prize, or none, is described by the tier's name.
  text->setText(fmt::format(
      "{} more {} for the {}.", wins, wins == 1 ? "win" : "wins",
      isBox ? RewardItem1{prize->Type, prize->Id}.Name() : "great prize of " + currentTier.data->m_Name));
}
