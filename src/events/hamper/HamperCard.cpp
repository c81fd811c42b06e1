#include "events/hamper/HamperCard.h"

#include <fmt/format.h>

#include "core/values/Var.h"
#include "engine/ui/UiTweens.h"
#include "events/festival/PrizeExchange.h"

namespace {
std::string Amount(const HamperGame::Prize& prize) {
  if (prize.IsBet()) return fmt::format("Next x{}", prize.item.Num);
  constexpr std::string_view kPiece = "Piece of ";  // the image shows that
  const std::string text = PrizeExchange::Amount(prize.item);
  return text.starts_with(kPiece) ? text.substr(kPiece.size()) : text;
}
}  // namespace

void HamperCard::UpdateUi(const HamperGame::Prize& prize, const HamperKind& kind) {
  constexpr const char* kFaces[] = {"Card_Green_BG", "Card_Purple_BG", "Card_Gold_BG"};
  isGold_ = prize.level == 2;
  if (prize.level >= 0 && prize.level < 3) face->setSprite(kind.pictures + std::string(kFaces[prize.level]));
  if (prize.IsBet()) {
    item->setSprite(fmt::format("{}{}X_ICON", kind.pictures, prize.item.Num));
    item->size = {82, 82};
  } else {
    PrizeExchange::SetPicture(item, prize.item, {82, 70});
  }
  amount->setText(Amount(prize));
  rays->setActive(isGold_ && isFaceUp_);
}

void HamperCard::WriteLarge(bool large) {
  const std::string& text = amount->text;
  amount->fontSize = large ? 26 : 18;
  SetItemVisible(amount, !large || text.find_first_not_of("x,0123456789") == std::string::npos);
}

void HamperCard::ShowBack(bool shown) {
  turn_.kill();
  blink_.kill();
  if (width_ > 0) node().setScale(width_);
  item->node().setScale(1);
  isFaceUp_ = !shown;
  back->node().setActive(shown);
  rays->setActive(isGold_ && !shown);
  Glow(false);
}

void HamperCard::Turn(bool on, std::function<void()> half, std::function<void()> done) {
  if (width_ == 0) width_ = node().scale().y;
  isFaceUp_ = on;
  turn_.kill();
  turn_ = sequence(*this);
  turn_.append(tween(*this, scale(node()), Vec3(0.01f, width_ * 1.06f, 1), kTurn).ease(Ease::SineIn));
  turn_.call([this, on, half = std::move(half)] {
    back->node().setActive(!on);
    if (half) half();
    rays->setActive(on && isGold_);
  });
  turn_.append(tween(*this, scale(node()), Vec3(width_), kTurn).ease(Ease::BackOut));
  if (done) turn_.then(std::move(done));
}
void HamperCard::TurnOn(std::function<void()> half, std::function<void()> done) {
  Turn(true, std::move(half), std::move(done));
}
void HamperCard::TurnOff() {
  Glow(false);
  Turn(false, {}, {});
}

void HamperCard::Glow(bool on) {
  pulse_.kill();
  glow->node().setActive(on);
  if (!on) return;
  pulse_ = sequence(*this);
  pulse_.append(tween(*this, alpha(*glow), 1.0f, 0.5f).from(0.35f));
  pulse_.append(tween(*this, alpha(*glow), 0.35f, 0.5f));
  pulse_.loops(-1);
}

void HamperCard::Blink(std::function<void()> done) {
  constexpr float kBeat = 0.28f;
  blink_.kill();
  blink_ = sequence(*this);
  for (const float size : {1.3f, 1.0f, 1.3f, 1.0f})
    blink_.append(tween(*this, uniformScale(item->node()), size, kBeat));
  if (done) blink_.then(std::move(done));
}
