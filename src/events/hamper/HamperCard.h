#pragma once
#include <functional>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "events/hamper/HamperGame.h"

/// One card of the hamper. It turns over by its width.
class HamperCard : public Component {
 public:
  FIELDS(Component, face, item, amount, back, rays, glow)
  Ref<Sprite> face, item, back;
  Ref<Label> amount;
  Ref<Node> rays;    ///< behind a gold one
  Ref<Sprite> glow;  ///< around a multiplier that waits for its prize

  void UpdateUi(const HamperGame::Prize& prize, const HamperKind& kind);
  /// As small as it lies among those that are left: numbers grow, and the picture speaks for all else.
  void WriteLarge(bool large);
  void ShowBack(bool shown);  ///< at once
  /// Turns; `half` runs when neither side is seen.
  void TurnOn(std::function<void()> half, std::function<void()> done);
  void TurnOff();
  bool IsFaceUp() const { return isFaceUp_; }
  void Glow(bool on);                      ///< it still multiplies
  void Blink(std::function<void()> done);  ///< twice, together with what it multiplies

  void OnClick() override {
    if (onClick) onClick();
  }
  std::function<void()> onClick;
  static constexpr float kTurn = 0.35f;  ///< seconds for half a turn

 private:
  void Turn(bool on, std::function<void()> half, std::function<void()> done);
  bool isFaceUp_ = true, isGold_ = false;
  float width_ = 0;  ///< scale as laid out; 0: not yet read
  Tween turn_, blink_, pulse_;
};
