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
#include "engine/ui/UiTweens.h"
#include "offers/piggy/PiggyModel.h"
#include "offers/piggy/PiggyModule.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr Vec3 kHammerRests{82.7f, -211.6f, 0};
constexpr float kHammerSmall = 0.47f;

/// Sets the brightness of the pig. All its parts share one material.
void Shine(float bright) { Material::shared("pig", "bright")->set("_Bright", bright); }
}  // namespace

// ---- the coins

void PiggyView::Create() {
  Page::Create();
  pigAt_ = pig->position();
  Shine(1);
}

void PiggyView::Init() {
  Rest();
  Refresh();
}

void PiggyView::Refresh() {
  if (breaks_) return;
  const PiggyModel bank = PiggyModel::Now();
  const bool canBuy = !bank.BreakCost.empty();
  chips->setText(StrUtil::GetNumWithComma(bank.CoinNum) + "[ffe27a]/" +
                 StrUtil::GetNumWithComma(std::max(bank.MaxCoinNum, 0)) + "[-]");
  offer->find("bar")->get<Slider>()->setValue(bank.Fill());
  breakLabel->setText(canBuy ? "Break it   [ffe27a]" + bank.BreakCost + "[-]" : "Not here");
  breakBtn->setClickable(bank.CoinNum > 0 && canBuy);
  SetItemVisible(twinkle, bank.IsHalfFull());
  ShowCoins(bank.Fill());
}

/// Selects one of eight images by how full the bank is. A single coin already shows the first image.
void PiggyView::ShowCoins(float fill) {
  SetItemVisible(&coins->node(), fill > 0);
  coins->setSprite(fmt::format("PiggyAtlas:Piggy_Coins_{}", std::clamp(int(std::ceil(fill * 8)), 1, 8)));
}

void PiggyView::OnBreak() {
  fill_ = PiggyModel::Now().Fill();
  if (PiggyModule* module = PiggyModule::Get()) module->OnBreakPiggy();
}

void PiggyView::OnInfo() { DlgPanelCtr::Open<PiggyInfoDlgCtr>(0.5f); }

// ---- the hammer

void PiggyView::PlayBreak() {
  Rest();
  breaks_ = true;
  ShowCoins(fill_);  // the player's record is empty already
  for (Node* rests : {top.get(), offer.get(), twinkle.get()}) SetItemVisible(rests, false);
  SoundManager::Instance().PlaySound2D(SoundManager::breakPiggy);

  Node& head = hammer->node();
  head.setActive(true);
  break_ = sequence(*this);
  break_.append(tween(*this, localPosition(head), HammerFlyEndPos, HammerFlyTime).ease(Ease::CircOut));
  break_.join(tween(*this, uniformScale(head), 1.0f, HammerFlyTime).ease(Ease::CircOut));
  break_.join(tween(*this, 0, HammerRotateAngle, HammerBreakTime, [&head](float angle) {
                head.setEuler({0, 0, angle});
              }).curve(HammerBreakCurve));
  break_.call([this] { burst->play(); });
  break_.append(tween(*this, 0, 1, Dura, [this](float part) { Shake(part); }).ease(Ease::Linear));
  break_.then([this] {
    breaks_ = false;
    OnClose();
  });
}

/// Animates the pig after the hit: it shakes and glows until everything is white. `part`: from 0 to 1.
void PiggyView::Shake(float part) {
  const float seconds = part * Dura, blow = std::exp(-seconds * 5), fear = part * part;
  pig->setPosition(pigAt_ + Vec3(std::sin(seconds * 47) * (9 * blow + 3 * fear),
                                 -14 * blow * std::cos(seconds * 24) + std::sin(seconds * 61) * 2 * fear, 0));
  Shine(1 + (MaxBright - 1) * part);
  glow->setAlpha(std::min(part * 1.4f, 1.0f));
  glow->node().setScale(0.5f + part);
  hammer->setAlpha(std::clamp(1.6f - 4 * part, 0.0f, 1.0f));
  flash->setAlpha(std::clamp((part - 0.8f) * 5, 0.0f, 1.0f));
}

void PiggyView::Rest() {
  break_.kill();
  breaks_ = false;
  Shine(1);
  for (Node* shown : {top.get(), offer.get()}) SetItemVisible(shown, true);
  pig->setPosition(pigAt_);
  glow->setAlpha(0);
  flash->setAlpha(0);
  hammer->setAlpha(1);
  Node& head = hammer->node();
  head.setActive(false);
  head.setPosition(kHammerRests);
  head.setScale(kHammerSmall);
  head.setEuler({0, 0, 0});
}

void PiggyView::OnClose() {
  if (!breaks_) Page::OnClose();
}
bool PiggyView::IOnBackHide() { return !breaks_ && Page::IOnBackHide(); }
void PiggyView::ForceHide() {
  Rest();
  Page::ForceHide();
}

// ---- the other views of the bank

void PiggyInfoDlgCtr::Init() {
  const int own = PiggyModel::Now().CurrLevel;
  for (int i = 0; i < int(rows.size()); ++i) {
    const PiggyData* level = PiggyData::GetDataByLevel(i);
    Node& row = *rows[size_t(i)];
    row.setActive(level);
    if (!level) continue;
    const std::string cost = PiggyModel::CostOf(*level);
    const std::pair<const char*, std::string> texts[] = {
        {"level", std::to_string(i + 1)},
        {"holds", StrUtil::GetNumWithComma(level->Capacity())},
        {"match", "+" + StrUtil::GetNumWithComma(level->m_EntryFeeMax)},
        {"cost", cost.empty() ? "-" : cost}};
    for (const auto& [name, text] : texts) {
      Label& label = *row.find(name)->get<Label>();
      label.setText(text);
      label.color = i == own ? Color{84 / 255.0f, 1, 166 / 255.0f, 1} : Color{1, 1, 1, 1};
    }
    row.get<Sprite>()->setSprite(i == own ? "kit:row_own" : "kit:row");
  }
}

void UIPiggyBtn::Update(float dt) {
  if ((since_ += dt) < 1) return;
  since_ = 0;
  ShowTime();
}

void UIPiggyBtn::ShowTime() {
  const PiggyModule* bank = PiggyModule::Get();
  const TimeSpan left = bank ? bank->GetRemainingTime() : PiggyModule::kStays;
  timeLabel->setText(left == PiggyModule::kStays ? "Piggy" : TimeUtil::GetTimeString_hms(left.ms / 1000));
}

void PiggySign::Enable() {
  const PiggyModule* bank = PiggyModule::Get();
  const bool shown = bank && bank->CanShowPiggy();
  PoolData& match = GameData::Instance().poolData;
  const int64_t coins = shown && !match.isTour ? PiggyModel::Now().ShareOf(match.GetEntryFee()) : 0;
  sign->setText(shown ? "🐷" : "");
  share->setText(coins > 0 ? "+" + StrUtil::GetNumWithComma(coins) : "");
}
