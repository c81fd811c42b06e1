#pragma once
#include "engine/scene/Node.h"

/// The card in the middle of a strip is the largest; its neighbours stand back, smaller and darker.
void ShowByDistance(Node& card, float distance, float nearScale, float farScale);
/// How far a card stands from the middle of its strip, in pitches.
float DistanceFromMiddle(const Node& card, const Node& container, float pitch);
