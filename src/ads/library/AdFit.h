#pragma once
#include <optional>

#include "engine/base/Math.h"

/// Position and size of an ad in its place.
struct AdFit {
  float scale = 1;  ///< relative to an ad that is `DisplayAd::kWidth` wide
  Vec2 center{0};   ///< its centre, relative to the centre of the place
  Vec2 size{0};
};

/// The empty space around an ad in its place. `side` applies to the left and to the right.
struct AdMargins {
  float side = 0, top = 0, bottom = 0;
};

/// Returns the largest ad that fits into a place, or nothing if the margins leave no space.
std::optional<AdFit> FitAd(Vec2 placeSize, float aspectRatio, AdMargins margins = {});

/// Returns the margins that leave room for the close button of a full-screen ad: left and right, or top and
/// bottom if `designSize` is upright. `usualMargin` is the margin for a place with the design's aspect ratio.
/// A much wider place gets a larger margin, a narrower place a smaller one.
AdMargins CloseMargins(Vec2 placeSize, float usualMargin = 80, Vec2 designSize = {800, 480});
/// Margins that leave room for the loading bar below the ad.
constexpr AdMargins kLoadingMargins = {.side = 8, .bottom = 110};
