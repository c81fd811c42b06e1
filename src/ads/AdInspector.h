#pragma once
#include "ads/library/AdsSdk.h"

class Widget;

/// How well a flat picture around its node can be seen: the five questions that an ads SDK asks. `eye` is the
/// camera that draws it; `self`, of a picture in the interface, what lies over that one counts.
std::vector<AdCheck::Line> InspectView(const Node& picture, Vec2 size, const Camera* eye, const Widget* self);
