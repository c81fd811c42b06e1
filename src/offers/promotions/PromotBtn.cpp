#include "offers/promotions/PromotBtn.h"

#include "data/GameData.h"
#include "data/NetData.h"
#include "offers/promotions/PromotionPanelCtr.h"

namespace {
const PromotionOffer* OfferAt(int index) {
  const auto* panel = PromotionPanelCtr::Instance();
  if (!panel || index < 0 || size_t(index) >= panel->Posters().size()) return nullptr;
  return &panel->Posters()[size_t(index)]->Offer();
}
int Count() { return int(PromotionPanelCtr::Instance()->Posters().size()); }
}  // namespace

void PromotBtn::Create() {
  instance_ = this;
  sign->setPosition(hidePos);
}

void PromotBtn::Update(float dt) {
  if (currPromotIdx_ < 0) return;
  const bool offline = GameData::Instance().netData.playOnOffline;
  if (offline && !isOffline_) Hide(0.3f);
  isOffline_ = offline;  // when the player is online again, GoNext() shows the button
  if ((second_ += dt) >= 1) {
    second_ = 0;
    UpdateTime();
  }
  if ((shownFor_ += dt) < changeCurrPromotInterval) return;
  shownFor_ = 0;
  if (!isOffline_) GoNext();
}

void PromotBtn::Add() {
  if (currPromotIdx_ >= 0) return;
  currPromotIdx_ = 0;
  shownFor_ = 0;
  SetItemVisible(sign, true);
  Show();
}

void PromotBtn::Remove(int index) {
  if (index > currPromotIdx_) return;
  if (Count() == 0) return ClearAll();
  currPromotIdx_ %= Count();
  UpdateUI();
}

void PromotBtn::ClearAll() {
  if (std::exchange(currPromotIdx_, -1) >= 0) Hide(0.4f, [this] { SetItemVisible(sign, false); });
}

void PromotBtn::GoNext() {
  currPromotIdx_ = (currPromotIdx_ + 1) % Count();
  Hide(0.4f, [this] { Show(); });
}

void PromotBtn::Show() {
  UpdateUI();
  slide_.kill();
  slide_ = tween(*this, localPosition(*sign), showPos, 0.4f).ease(Ease::CubicOut);
}

void PromotBtn::Hide(float duration, std::function<void()> then) {
  slide_.kill();
  slide_ = tween(*this, localPosition(*sign), hidePos, duration).ease(Ease::CubicOut);
  if (then) slide_.then(std::move(then));
}

void PromotBtn::UpdateUI() {
  if (const auto* offer = OfferAt(currPromotIdx_)) mainSprite->setSprite(offer->picture);
  UpdateTime();
}

void PromotBtn::UpdateTime() {
  if (const auto* offer = OfferAt(currPromotIdx_)) timeLeftLabel->setText(offer->TimeText());
}
