/*
 * Turns a card's offset from the strip's middle into its scale.
 */
#include "menu/CardLook.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Widget.h"

float DistanceFromMiddle(const Node& card, const Node& container, float pitch) {
  // The cap at 1 keeps farther cards at `farScale`.
  return std::min(std::abs(card.position().x + container.position().x) / pitch, 1.0f);
}

void ShowByDistance(Node& card, float distance, float nearScale, float farScale) {
  card.setScale(nearScale + (farScale - nearScale) * distance);
}
