/*
 * Shows the player's piggy bank, plays the animation that breaks it, and fills the level table and
 * the sign with the coins of a match. OnBreak only hands the request to PiggyModule, which calls
 * PlayBreak later, when the purchase has been delivered. While isBreaking_ is set, the page
 * neither refreshes nor closes, and the end of the animation closes it.
 */
#include "offers/piggy/PiggyView.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/sound/SoundManager.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/tables/offers/PiggyData.h"
#include "engine/input/Touch.h"
#include "engine/ui/UiTweens.h"
#include "offers/piggy/PiggyModel.h"
#include "offers/piggy/PiggyModule.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr Vec3 kHammerStart{82.7f, -211.6f, 0};
constexpr float kHammerStartScale = 0.47f;

/// Sets the brightness of the pig, whose parts share a material.
void SetPigBrightness(float brightness) { Material::shared("pig", "bright")->set("_Bright", brightness); }
}  // namespace

// ---- the coins

void PiggyView::Create() {
  Page::Create();
  // The resting place of the pig. ShakePig adds its offsets to this value and not to the current
  // position, so they can't add up over the frames.
  pigPosition_ = pig->position();
  SetPigBrightness(1);
}

void PiggyView::Init() {
  ResetAnimation();
  Refresh();
}

void PiggyView::Refresh() {
  // The record is already empty during the animation, so a refresh would remove the coins before
  // the pig has burst.
  if (isBreaking_) return;
  const PiggyModel bank = PiggyModel::Current();
  const bool canBuy = !bank.BreakCost.empty();  // empty: the device has no store
  // The capacity is -1 for a level that isn't in the table, and the label then shows 0.
  chips->setText(StrUtil::GetNumWithComma(bank.CoinNum) + "[ffe27a]/" +
                 StrUtil::GetNumWithComma(std::max(bank.MaxCoinNum, 0)) + "[-]");
  offer->find("bar")->get<Slider>()->setValue(bank.FillFraction());
  breakLabel->setText(canBuy ? "Break it   [ffe27a]" + bank.BreakCost + "[-]" : "Not here");
  breakBtn->setClickable(bank.CoinNum > 0 && canBuy);
  SetItemVisible(twinkle, bank.IsHalfFull());
  ShowCoins(bank.FillFraction());
}

/// Shows the image for this amount. A single coin already shows the first image. `fill`: 0 to 1.
void PiggyView::ShowCoins(float fill) {
  constexpr int kImages = 8;
  SetItemVisible(&coins->node(), fill > 0);
  // Rounds up: a fill of 0.3 gives 2.4 and so image 3. The lower limit matters for an empty bank,
  // whose image is hidden, and the upper one for a bank above its capacity.
  const int image = std::clamp(int(std::ceil(fill * kImages)), 1, kImages);
  coins->setSprite(fmt::format("PiggyAtlas:Piggy_Coins_{}", image));
}

void PiggyView::OnBreak() {
  touch().ignoreOutdatedClicks(breakBtn->node());  // a double tap must not start two payments
  // Stored before the purchase starts, because the delivered purchase empties the bank and
  // PlayBreak still needs the old amount.
  fillBeforeBreak_ = PiggyModel::Current().FillFraction();
  if (PiggyModule* module = PiggyModule::Get()) module->OnBreakPiggy();
}

void PiggyView::OnInfo() { DlgPanelCtr::Open<PiggyInfoDlgCtr>(0.5f); }

// ---- the hammer

void PiggyView::PlayBreak() {
  // The reset must come first, because it clears isBreaking_ and hides the hammer, which the next
  // lines set again.
  ResetAnimation();
  isBreaking_ = true;
  ShowCoins(fillBeforeBreak_);  // in the player's record, the bank is already empty
  for (Node* part : {top.get(), offer.get(), twinkle.get()}) SetItemVisible(part, false);
  SoundManager::Instance().PlaySound2D(SoundManager::breakPiggy);

  Node& head = hammer->node();
  head.setActive(true);
  breakAnimation_ = sequence(*this);
  breakAnimation_.append(
      tween(*this, localPosition(head), HammerFlyEndPos, HammerFlyTime).ease(Ease::CircOut));
  breakAnimation_.join(tween(*this, uniformScale(head), 1.0f, HammerFlyTime).ease(Ease::CircOut));
  breakAnimation_.join(tween(*this, 0, HammerRotateAngle, HammerBreakTime, [&head](float angle) {
                         head.setEuler({0, 0, angle});
                       }).curve(HammerBreakCurve));
  breakAnimation_.call([this] { burst->play(); });
  breakAnimation_.append(
      tween(*this, 0, 1, Dura, [this](float progress) { ShakePig(progress); }).ease(Ease::Linear));
  breakAnimation_.then([this] {
    // OnClose does nothing while the flag is set, so it must be cleared first.
    isBreaking_ = false;
    OnClose();
  });
}

/// Animates the pig after the hit: it shakes and glows until everything is white. `progress`: from 0 to 1.
void PiggyView::ShakePig(float progress) {
  const float seconds = progress * Dura;
  // Depends on seconds and not on progress, so the jolt fades equally fast for any Dura: after 0.2
  // s about 37% is left.
  const float impact = std::exp(-seconds * 5);  // fades
  const float tremble = progress * progress;    // grows
  const float x = std::sin(seconds * 47) * (9 * impact + 3 * tremble);
  // At the start the cosine is 1 and both sines are 0, so the pig jumps to y = -14 with no
  // sideways offset.
  const float y = -14 * impact * std::cos(seconds * 24) + std::sin(seconds * 61) * 2 * tremble;
  pig->setPosition(pigPosition_ + Vec3(x, y, 0));
  SetPigBrightness(1 + (MaxBright - 1) * progress);
  glow->setAlpha(std::min(progress * 1.4f, 1.0f));
  glow->node().setScale(0.5f + progress);
  // The hammer stays opaque until progress 0.15 and is gone at 0.4.
  hammer->setAlpha(std::clamp(1.6f - 4 * progress, 0.0f, 1.0f));
  // The flash starts at 0.8 and covers everything exactly at the end, just before the page closes.
  flash->setAlpha(std::clamp((progress - 0.8f) * 5, 0.0f, 1.0f));
}

// Stops a running animation and restores what it changes, except the twinkle, whose visibility
// depends on the fill and is set by Refresh. The brightness belongs to a shared material, so it
// would otherwise stay changed outside this animation too.
void PiggyView::ResetAnimation() {
  breakAnimation_.kill();
  isBreaking_ = false;
  SetPigBrightness(1);
  for (Node* part : {top.get(), offer.get()}) SetItemVisible(part, true);
  pig->setPosition(pigPosition_);
  glow->setAlpha(0);
  flash->setAlpha(0);
  hammer->setAlpha(1);
  Node& head = hammer->node();
  head.setActive(false);
  head.setPosition(kHammerStart);
  head.setScale(kHammerStartScale);
  head.setEuler({0, 0, 0});
}

void PiggyView::OnClose() {
  if (!isBreaking_) Page::OnClose();
}
bool PiggyView::IOnBackHide() { return !isBreaking_ && Page::IOnBackHide(); }
// Unlike OnClose, this also works during the animation, so it ends the animation before the page
// is hidden.
void PiggyView::ForceHide() {
  ResetAnimation();
  Page::ForceHide();
}

// ---- the bank in other places

void PiggyInfoDlgCtr::Init() {
  const int playerLevel = PiggyModel::Current().CurrLevel;
  for (int i = 0; i < int(rows.size()); ++i) {
    const PiggyData* level = PiggyData::GetDataByLevel(i);
    Node& row = *rows[size_t(i)];
    // A row without a level in the table is hidden.
    row.setActive(level);
    if (!level) continue;
    const std::string cost = PiggyModel::PriceText(*level);
    const std::pair<const char*, std::string> texts[] = {
        {"level", std::to_string(i + 1)},
        {"holds", StrUtil::GetNumWithComma(level->Capacity())},
        {"match", "+" + StrUtil::GetNumWithComma(level->m_EntryFeeMax)},
        {"cost", cost.empty() ? "-" : cost}};
    for (const auto& [name, text] : texts) {
      Label& label = *row.find(name)->get<Label>();
      label.setText(text);
      // Both cases set a color, so a row loses its highlight when the player's level has changed.
      label.color = i == playerLevel ? Color{84 / 255.0f, 1, 166 / 255.0f, 1} : Color{1, 1, 1, 1};
    }
    row.get<Sprite>()->setSprite(i == playerLevel ? "kit:row_own" : "kit:row");
  }
}

void UIPiggyBtn::Update(float dt) {
  if ((secondsSinceUpdate_ += dt) < 1) return;
  secondsSinceUpdate_ = 0;
  ShowTime();
}

void UIPiggyBtn::ShowTime() {
  const PiggyModule* bank = PiggyModule::Get();
  const TimeSpan timeLeft = bank ? bank->GetRemainingTime() : PiggyModule::kNoEnd;
  timeLabel->setText(timeLeft == PiggyModule::kNoEnd ? "Piggy"
                                                     : TimeUtil::GetTimeString_hms(timeLeft.ms / 1000));
}

// The share stays empty in a tournament and also when the bank is full, because CoinsFromFee
// limits the result to the free space. The pig itself still shows then.
void PiggySign::Enable() {
  const PiggyModule* bank = PiggyModule::Get();
  const bool isVisible = bank && bank->CanShowPiggy();
  PoolData& match = GameData::Instance().poolData;
  const int64_t coins =
      isVisible && !match.isTour ? PiggyModel::Current().CoinsFromFee(match.GetEntryFee()) : 0;
  sign->setText(isVisible ? "🐷" : "");
  share->setText(coins > 0 ? "+" + StrUtil::GetNumWithComma(coins) : "");
}
