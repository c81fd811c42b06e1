#pragma once
#include "ui/drag/SimpleScrollDragPanel.h"

/// A strip of big cards. After a flick, it continues at the speed of the finger and stops at a card.
class CardStrip : public SimpleScrollDragPanel {
 public:
  /// Moves the card at this position to the middle. If another card is selected, the strip first jumps to a
  /// neighbour of this card, so that the movement is short. A higher `strength` moves the strip faster.
  void Show(int position, float strength);
  /// Returns a card's distance from the middle of the screen, in design units.
  float DistanceOf(const Component& card) const;
  /// Returns a card's alpha. Only the card in the middle and its neighbours are opaque, because the menu's
  /// side buttons are beyond them on wide screens.
  float AlphaOf(const Component& card) const;

 protected:
  void _FlingStart() override;
  void _Fling() override {}  // the spring moves the strip
  void _FlingEnd() override {}
};
