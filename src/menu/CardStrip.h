#pragma once
#include "ui/drag/SimpleScrollDragPanel.h"

/// A strip of big cards. A flick carries it on, as fast as the finger was, until it settles on a card.
class CardStrip : public SimpleScrollDragPanel {
 public:
  /// Springs to the card at this position, coming from one card away.
  void Show(int position, float strength);
  /// How far a card stands from the middle of the screen, in design units.
  float DistanceOf(const Component& card) const;
  /// Cards beyond the neighbours fade: on wide screens the menu's side buttons stand there.
  float AlphaOf(const Component& card) const;

 protected:
  void _FlingStart() override;
  void _Fling() override {}  // the spring carries it
  void _FlingEnd() override {}
};
