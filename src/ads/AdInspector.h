#pragma once
#include "ads/library/AdsSdk.h"

class Widget;

/// Checks how well the player can see a flat image that is centred on its node, as an ads SDK does: visible,
/// angle, on screen, area, occlusion. Returns a line for each check. `camera` draws the image. `ownWidget` is
/// the image's widget, because only widgets above it can hide the image; null for an image in the scene.
std::vector<AdCheck::Line> InspectView(const Node& picture, Vec2 size, const Camera* camera,
                                       const Widget* ownWidget);
