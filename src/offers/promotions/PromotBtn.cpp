/*
 * Shows the offers in turn on one sliding button. `currPromotIdx_` is an index into
 * `PromotionPanelCtr::Posters()`, and the panel reports added and removed offers after it has
 * changed that list, so that the index can be corrected. `Update` refreshes the time left once a
 * second, and after each interval `GoNext` slides the button out; when it is out of sight, `Show`
 * sets the next offer's image and slides it back.
 */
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
int OfferCount() { return int(PromotionPanelCtr::Instance()->Posters().size()); }
}  // namespace

void PromotBtn::Create() {
  instance_ = this;
  sign->setPosition(hidePos);
}

void PromotBtn::Update(float dt) {
  if (currPromotIdx_ < 0) return;
  const bool isOfflineNow = GameData::Instance().netData.playOnOffline;
  // Reacts only to the change from online to offline. Calling `Hide` in each frame would restart
  // the slide again and again.
  if (isOfflineNow && !isOffline_) Hide(0.3f);
  isOffline_ = isOfflineNow;  // when the player is online again, `GoNext` shows the button
  if ((secondsSinceUpdate_ += dt) >= 1) {
    secondsSinceUpdate_ = 0;
    UpdateTime();
  }
  if ((secondsSinceChange_ += dt) < changeCurrPromotInterval) return;
  secondsSinceChange_ = 0;
  if (!isOffline_) GoNext();
}

void PromotBtn::OnOfferAdded() {
  // Later offers need no action here, because `GoNext` reaches them through the list.
  if (currPromotIdx_ >= 0) return;
  currPromotIdx_ = 0;
  secondsSinceChange_ = 0;
  SetItemVisible(sign, true);
  Show();
}

void PromotBtn::OnOfferRemoved(int index) {
  if (index > currPromotIdx_) return;
  if (OfferCount() == 0) return ClearAll();
  // With three offers and index 2, removing the last one gives 2 % 2 = 0.
  currPromotIdx_ %= OfferCount();  // the index now belongs to the next offer; after the last: to the first
  UpdateUI();
}

void PromotBtn::ClearAll() {
  // The index becomes -1 at once, which stops `Update` and makes a second call do nothing. The
  // sign is made invisible only after it has slid out.
  if (std::exchange(currPromotIdx_, -1) >= 0) Hide(0.4f, [this] { SetItemVisible(sign, false); });
}

void PromotBtn::GoNext() {
  currPromotIdx_ = (currPromotIdx_ + 1) % OfferCount();
  Hide(0.4f, [this] { Show(); });
}

void PromotBtn::Show() {
  UpdateUI();
  slideAnimation_.kill();
  slideAnimation_ = tween(*this, localPosition(*sign), showPos, 0.4f).ease(Ease::CubicOut);
}

void PromotBtn::Hide(float duration, std::function<void()> onHidden) {
  slideAnimation_.kill();
  slideAnimation_ = tween(*this, localPosition(*sign), hidePos, duration).ease(Ease::CubicOut);
  if (onHidden) slideAnimation_.then(std::move(onHidden));
}

void PromotBtn::UpdateUI() {
  if (const auto* offer = OfferAt(currPromotIdx_)) mainSprite->setSprite(offer->buttonImage);
  UpdateTime();
}

void PromotBtn::UpdateTime() {
  if (const auto* offer = OfferAt(currPromotIdx_)) timeLeftLabel->setText(offer->TimeText());
}
