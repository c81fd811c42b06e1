#pragma once
#include <functional>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "events/hamper/HamperGame.h"

/// A card of the hamper. It turns over by changing its width.
class HamperCard : public Component {
 public:
  FIELDS(Component, face, item, amount, back, rays, glow)
  Ref<Sprite> face, item, back;
  Ref<Label> amount;
  Ref<Node> rays;    ///< behind a gold card
  Ref<Sprite> glow;  ///< around a multiplier that waits for its prize

  void UpdateUi(const HamperGame::Prize& prize, const HamperKind& kind);
  /// Makes the amount readable on a small card: a number is written larger, and a name is hidden, because the
  /// image says enough.
  void AdaptAmountToSize(bool isSmall);
  void SetFaceUp(bool isFaceUp);  ///< shows the face or the back, without animation
  /// Turns the card face up. `onHalfTurn` runs in the middle of the turn, when neither side is visible.
  void TurnOn(std::function<void()> onHalfTurn, std::function<void()> onDone);
  void TurnOff();  ///< turns the card face down
  bool IsFaceUp() const { return isFaceUp_; }
  void Glow(bool on);  ///< for a multiplier that waits for its prize
  /// The card's image grows and shrinks, twice. Call for a multiplier and its prize at the same time.
  void Blink(std::function<void()> onDone);

  void OnClick() override {
    if (onClick) onClick();
  }
  std::function<void()> onClick;
  static constexpr float kHalfTurnSeconds = 0.35f;

 private:
  void Turn(bool faceUp, std::function<void()> onHalfTurn, std::function<void()> onDone);
  bool isFaceUp_ = true, isGold_ = false;
  float normalScale_ = 0;  ///< scale in the layout; 0: not read yet
  Tween turnAnimation_, blinkAnimation_, glowAnimation_;
};
