/*
 * Shows a hamper prize on a card and animates its turn, glow and blink. A turn squeezes the card
 * to almost no width, swaps face and back there, and widens it again, so `onHalfTurn` can put
 * another prize on the card unseen. `isFaceUp_` changes when a turn starts, not when it ends. Each
 * animation has its own tween, which is killed before a restart; `SetFaceUp` ends all three and
 * restores the resting state.
 */
#include "events/hamper/HamperCard.h"

#include <fmt/format.h>

#include "core/values/Var.h"
#include "engine/ui/UiTweens.h"
#include "events/festival/PrizeExchange.h"

namespace {
std::string AmountText(const HamperGame::Prize& prize) {
  if (prize.IsMultiplier()) return fmt::format("Next x{}", prize.item.Num);
  constexpr std::string_view kPiecePrefix = "Piece of ";  // left out, because the image shows a piece
  const std::string text = PrizeExchange::AmountText(prize.item);
  return text.starts_with(kPiecePrefix) ? text.substr(kPiecePrefix.size()) : text;
}
}  // namespace

void HamperCard::UpdateUi(const HamperGame::Prize& prize, const HamperKind& kind) {
  constexpr const char* kFaces[] = {"Card_Green_BG", "Card_Purple_BG", "Card_Gold_BG"};
  constexpr int kGold = 2;  // index of the gold face
  isGold_ = prize.level == kGold;
  // A level outside 0 to 2 leaves the previous face in place.
  if (prize.level >= 0 && prize.level < 3)
    face->setSprite(kind.imagePrefix + std::string(kFaces[prize.level]));
  if (prize.IsMultiplier()) {
    item->setSprite(fmt::format("{}{}X_ICON", kind.imagePrefix, prize.item.Num));
    item->size = {82, 82};
  } else {
    PrizeExchange::SetImage(item, prize.item, {82, 70});
  }
  amount->setText(AmountText(prize));
  rays->setActive(isGold_ && isFaceUp_);
}

void HamperCard::AdaptAmountToSize(bool isSmall) {
  // "x3" and "5,000" count as numbers and stay on a small card. "Next x2" contains letters and is
  // hidden there.
  const bool isNumber = amount->text.find_first_not_of("x,0123456789") == std::string::npos;
  amount->fontSize = isSmall ? 26 : 18;
  SetItemVisible(amount, !isSmall || isNumber);
}

void HamperCard::SetFaceUp(bool isFaceUp) {
  turnAnimation_.kill();
  blinkAnimation_.kill();
  // A killed turn can leave the card narrow. Before the first turn `normalScale_` is 0, and
  // applying it would make the card vanish.
  if (normalScale_ > 0) node().setScale(normalScale_);
  // A killed blink can leave the image enlarged.
  item->node().setScale(1);
  isFaceUp_ = isFaceUp;
  back->node().setActive(!isFaceUp);
  rays->setActive(isGold_ && isFaceUp);
  Glow(false);
}

void HamperCard::Turn(bool faceUp, std::function<void()> onHalfTurn, std::function<void()> onDone) {
  // Read only once, before the first turn changes the scale. A later read could catch the card in
  // mid-turn, when it is up to 6% taller, and make that its normal size.
  if (normalScale_ == 0) normalScale_ = node().scale().y;
  isFaceUp_ = faceUp;
  turnAnimation_.kill();
  turnAnimation_ = sequence(*this);
  turnAnimation_.append(
      tween(*this, scale(node()), Vec3(0.01f, normalScale_ * 1.06f, 1), kHalfTurnSeconds).ease(Ease::SineIn));
  turnAnimation_.call([this, faceUp, onHalfTurn = std::move(onHalfTurn)] {
    back->node().setActive(!faceUp);
    if (onHalfTurn) onHalfTurn();  // may show another prize, which changes `isGold_`
    rays->setActive(faceUp && isGold_);
  });
  turnAnimation_.append(
      tween(*this, scale(node()), Vec3(normalScale_), kHalfTurnSeconds).ease(Ease::BackOut));
  if (onDone) turnAnimation_.then(std::move(onDone));
}
void HamperCard::TurnOn(std::function<void()> onHalfTurn, std::function<void()> onDone) {
  Turn(/*faceUp=*/true, std::move(onHalfTurn), std::move(onDone));
}
void HamperCard::TurnOff() {
  // The glow loops endlessly, so it must be stopped here; the turn itself doesn't touch it.
  Glow(false);
  Turn(/*faceUp=*/false, /*onHalfTurn=*/{}, /*onDone=*/{});
}

void HamperCard::Glow(bool on) {
  glowAnimation_.kill();
  glow->node().setActive(on);
  if (!on) return;
  glowAnimation_ = sequence(*this);
  glowAnimation_.append(tween(*this, alpha(*glow), 1.0f, 0.5f).from(0.35f));
  // Ends at the alpha where the first half starts, so the loop has no visible jump.
  glowAnimation_.append(tween(*this, alpha(*glow), 0.35f, 0.5f));
  glowAnimation_.loops(Tween::kEndless);
}

void HamperCard::Blink(std::function<void()> onDone) {
  constexpr float kBeatSeconds = 0.28f;
  blinkAnimation_.kill();
  blinkAnimation_ = sequence(*this);
  // Four beats of 0.28 seconds take 1.12 seconds in all. The last size is 1, so the image ends at
  // its normal size. Only the image is scaled, which leaves the card's own scale to `Turn`.
  for (const float size : {1.3f, 1.0f, 1.3f, 1.0f})
    blinkAnimation_.append(tween(*this, uniformScale(item->node()), size, kBeatSeconds));
  if (onDone) blinkAnimation_.then(std::move(onDone));
}
