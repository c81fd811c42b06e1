#include "menu/ResultPage.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/scene/Scenes.h"
#include "ui/SpriteName.h"
#include "ui/effects/EffectPanelCtr.h"
#include "ui/effects/ShowingWidgetMgr.h"

namespace {
// The two sides overlap. While they have the same size, the inner edge of each side is this far beyond the
// middle: design units.
constexpr float kBladeOffset = 19;
constexpr int kFlyingCoins = 30;
constexpr Vec3 kOppoStart{274, 86, 0};  // the opponent's position, until the champion's side grows

const WinData& Win() { return GameData::Instance().netData.winData; }
}  // namespace

bool ResultPage::IsChampion() { return PData().isTour && Win().isTourChampion; }
/// Returns whether there is a prize. In a tournament, only the champion gets a prize.
bool ResultPage::HasPrize() const { return !PData().isTour || IsChampion(); }

void ResultPage::Fill() {
  const PoolData& match = PData();
  const VsModeData& mode = *match.vsModeData;
  SpriteName::UpdateVsModeSpriteName(mode.m_Id, logo);
  room->setText(mode.m_Name);
  self->Show(match.selfData);
  oppo->Show(match.GetOppoData());
  const std::string coins = StrUtil::GetNumWithComma(match.GetWinCoin());
  amount->setText(!HasPrize() ? fmt::format("Round {}", match.tourTurn + 1) : won ? "+" + coins : coins);
  for (const Ref<Label>& label : {fee, acceptFee})
    label->setText("Entry Fee " + StrUtil::GetNumWithComma(mode.m_EntryFee));
  coinBackText->setText(
      fmt::format("{}[b8f7a0]{}[-]", Dsp::COINBACK, StrUtil::GetNumWithComma(Win().backCoin)));
  FillExp();
  if (IsChampion()) ribbonText->setText("Champion");
  // The balance doesn't show the coins for a new level until the level's dialog closes.
  levelGift_ =
      Win().isLevelUp && Win().levelUpBonusItemType == Var::ITEM_TYPE_COIN ? Win().levelUpBonusItemNum : 0;
  GlobalEvent::onLevelUpgraded.AddListener(*this, [this] { balance->hiddenAmount = 0; });
  balance->hiddenAmount = levelGift_ + (!won ? Win().backCoin : HasPrize() ? match.GetWinCoin() : 0);

  backX_ = back->position().x;
  // In `Anchor::offset`, z is the right edge of a side, and x the left edge. These are the inner edges.
  leftEdge_ = left->offset.z;
  rightEdge_ = right->offset.x;
  MoveBlade(0);
  for (const Ref<Node>& later : {ribbon, pot, credit, back, rematch, accept, reject})
    SetItemVisible(later.get(), false);
  oppoPosition_ = oppo->node().position();
  if (IsChampion()) oppo->node().setPosition(kOppoStart);
  SetItemVisible(coinBack, false);
  SetItemVisible(exp, false);
  light->alpha = 0;
}

void ResultPage::FillExp() {
  const WinData& win = Win();
  const LvData before = win.LevelBefore(), now = ExpData::GetLvByExp(PData().selfData.exp);
  currentLv_ = now.lv + 1;  // in `LvData`, the first level is 0
  progressBefore_ = before.progress;
  progressAfter_ = now.progress;
  isLevelUp_ = now.lv > before.lv;
  std::string text;  // stays empty until the server has sent the rewards
  if (win.rewardExp > 0) text = fmt::format("{}{}", Dsp::EXP, win.rewardExp);
  if (win.expAdd > 0) text += fmt::format(" + [b8f7a0]{}[-]", win.expAdd);
  gain->setText(text);
  fromLv->setText(std::to_string(before.lv + 1));
  toLv->setText(std::to_string(before.lv + 2));
}

void ResultPage::UpdateExp() {
  FillExp();
  if (isLevelUp_) ShowNextLevel();
  SetBar(progressAfter_);
}

void ResultPage::ShowNextLevel() {
  fromLv->setText(std::to_string(currentLv_));
  toLv->setText(std::to_string(currentLv_ + 1));
}

void ResultPage::MoveBlade(float progress) {
  left->offset.z = kBladeOffset + (leftEdge_ - kBladeOffset) * progress;
  right->offset.x = -kBladeOffset + (rightEdge_ + kBladeOffset) * progress;
  left->Apply();
  right->Apply();
}

void ResultPage::ShowButtons(Buttons buttons) {
  // The player may be tapping to close several dialogs. Without this pause, such a tap could pay for a
  // rematch.
  node().get<Panel>()->ignorePressesBriefly();
  // If the back button is the only button, it is in the middle.
  const float x = buttons == Buttons::OnlyBack ? 0 : backX_;
  if (back->activeSelf())
    tween(*this, localX(*back), x, 0.3f);
  else
    back->setX(x);
  SetItemVisible(back.get(), buttons != Buttons::Answer);
  SetItemVisible(rematch.get(), buttons == Buttons::Rematch);
  SetItemVisible(accept.get(), buttons == Buttons::Answer);
  SetItemVisible(reject.get(), buttons == Buttons::Answer);
}

void ResultPage::SetBar(float value) {
  bar->setValue(value);
  const float width = bar->node().get<Widget>()->size.x;
  barEnd->setX(bar->node().position().x + width * (value - 0.5f));
  barEnd->setActive(value > 0.1f && value < 0.9f);  // elsewhere it would cover the number of a level
}

// ---- the reveal: the ribbon, the pot, the coins, the experience

void ResultPage::Reveal(std::function<void()> onFinished) {
  onFinished_ = std::move(onFinished);
  Node &winner = won ? self->node() : oppo->node(), &loser = won ? oppo->node() : self->node();
  const Vec3 ribbonPosition = ribbon->position();
  ribbon->setPosition({0, 80, 0});
  SetItemVisible(ribbon.get(), true);

  Sequence show = sequence(*this);
  show.append(tween(*this, uniformScale(*ribbon), 0.8f, 0.2f).from(4.0f).ease(Ease::SineIn));
  show.append(tween(*this, uniformScale(*ribbon), 1.2f, 0.2f).ease(Ease::SineIn));
  show.append(tween(*this, uniformScale(*ribbon), 1.0f, 0.3f));
  show.wait(0.3f);
  show.append(tween(*this, localPosition(*ribbon), ribbonPosition, 0.5f).ease(Ease::BackOut));
  show.join(tween(*this, 0, 1, 0.5f, [this](float progress) { MoveBlade(progress); }).ease(Ease::BackOut));
  show.join(tween(*this, uniformScale(winner), 1.0f, 0.5f).from(0.86f).ease(Ease::BackOut));
  show.join(tween(*this, uniformScale(loser), 1.0f, 0.5f).from(1.2f));
  if (IsChampion()) show.join(tween(*this, localPosition(oppo->node()), oppoPosition_, 0.5f));
  show.wait(0.3f);
  show.call([this] { ShowPot(); });
  // The pot appears enlarged and shrinks to its size. After a loss, it is enlarged less.
  show.append(tween(*this, uniformScale(*pot), 1.0f, 0.3f).from(won ? 5.0f : 1.6f).ease(Ease::SineIn));
  show.join(tween(*this, alpha(*pot->get<Panel>()), 1.0f, 0.3f).from(0.0f).ease(Ease::QuadIn));
  show.join(tween(*this, alpha(*light), 1.0f, 0.3f));
  show.then([this] { HasPrize() ? ShowCoins() : ShowExp(); });
}

/// Shows the pot, or the number of the round if there is no prize.
void ResultPage::ShowPot() {
  SetItemVisible(pot.get(), true);
  if (HasPrize()) return;
  for (const Ref<Node>& coins : {heap, trophy}) SetItemVisible(coins.get(), false);
  amount->node().setY(0);
}

void ResultPage::ShowCoins() {
  SoundManager::Instance().PlaySound2D(SoundManager::coinSplash_ID, 0.8f);
  if (confetti) SetItemVisible(confetti, true);
  auto* effects = scenes().first<EffectPanelCtr>();
  if (!effects) return ShowExp();
  CoinLaunch launch;
  launch.minVelocity = {-1.2f, 1.4f, 0};
  launch.maxVelocity = {1.2f, 2.6f, 0};
  launch.spawnOverVy = -1.5f;
  launch.secondsBetweenCoins = 0.02f;
  if (won)
    launch.onLanded = [balance = balance, gift = levelGift_] {
      if (!balance) return;
      balance->hiddenAmount = gift;
      balance->OnCoinsArrived();
    };
  const Node& goal = won ? balance->sign->node() : oppo->avatar->node();
  // After a loss, the experience doesn't wait until the opponent's coins have landed.
  if (!won) runningParts_ = 2;
  effects->Start1v1WinEffect(
      kFlyingCoins, heap->worldPosition(), goal.worldPosition(),
      [page = Ref<ResultPage>(this)] {
        if (page) page->won ? page->ShowExp() : page->OnPartFinished();
      },
      launch);
  if (!won) ShowExp();
}

void ResultPage::ShowExp() {
  constexpr float kSecondsPerLevel = 0.6f;
  constexpr float kMinPart = 0.2f;  // of a level: the bar takes at least the time for this part
  constexpr float kRise = 30;       // the rows rise by this distance while they appear: design units
  Node& row = exp->node();
  const float y = row.position().y;
  SetItemVisible(exp, true);
  SetBar(progressBefore_);
  row.setY(y - kRise);
  exp->setAlpha(0);
  Sequence show = sequence(*this);
  show.append(tween(*this, localY(row), y, 0.5f));
  show.join(tween(*this, alpha(*exp), 1.0f, 0.5f));
  const auto fill = [&](float from, float to) {
    const float seconds = kSecondsPerLevel * std::max(to - from, kMinPart);
    show.append(tween(*this, from, to, seconds, [this](float progress) { SetBar(progress); }));
  };
  if (isLevelUp_) {
    fill(progressBefore_, 1);
    show.call([this] { ShowNextLevel(); });
    fill(0, progressAfter_);
  } else {
    fill(progressBefore_, progressAfter_);
  }
  if (!won && Win().backCoin > 0) {
    Node& line = coinBack->node();
    const float lineY = line.position().y;
    show.call([this] {
      coinBack->alpha = 0;
      SetItemVisible(coinBack, true);
    });
    show.append(tween(*this, localY(line), lineY, 0.5f).from(lineY - kRise));
    show.join(tween(*this, alpha(*coinBack), 1.0f, 0.5f));
    show.call([this] {
      balance->hiddenAmount = levelGift_;
      if (auto* rewards = ShowingWidgetMgr::Instance())
        rewards->OnGetReward(Var::ITEM_TYPE_COIN, 0, Win().backCoin, coinBack->node().worldPosition());
    });
  }
  show.then([this] { OnPartFinished(); });
}

void ResultPage::OnPartFinished() {
  if (--runningParts_ > 0) return;
  if (const auto call = std::exchange(onFinished_, nullptr)) call();
}
