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
  /// For small cards: `large` enlarges the amount if it is a number, and hides it otherwise, because then the
  /// image says enough.
  void WriteLarge(bool large);
  void ShowBack(bool shown);  ///< shows the back or the face at once
  /// Turns the card face up. `half` runs in the middle of the turn, when neither side is visible.
  void TurnOn(std::function<void()> half, std::function<void()> done);
  void TurnOff();
  bool IsFaceUp() const { return isFaceUp_; }
  void Glow(bool on);                      ///< for a multiplier that waits for its prize
  void Blink(std::function<void()> done);  ///< twice; a multiplier blinks together with its prize

  void OnClick() override {
    if (onClick) onClick();
  }
  std::function<void()> onClick;
  static constexpr float kTurn = 0.35f;  ///< seconds for half a turn

 private:
  void Turn(bool on, std::function<void()> half, std::function<void()> done);
  bool isFaceUp_ = true, isGold_ = false;
  float width_ = 0;  ///< scale in the layout; 0: not read yet
  Tween turn_, blink_, pulse_;
};
