#pragma once
#include <optional>

#include "engine/base/Math.h"

/// How an advert stands in its place.
struct AdFit {
  float scale = 1;  ///< of a picture that is `DisplayAd::kWidth` wide
  Vec2 at{0};       ///< its middle, from the place's
  Vec2 size{0};
};

/// What a place keeps free around an advert; `side` on the left and on the right.
struct AdMargins {
  float side = 0, top = 0, bottom = 0;
};

/// As large as fits into a place of this size. Nothing when no room is left.
std::optional<AdFit> FitAd(Vec2 place, float aspectRatio, AdMargins margins = {});

/// Room for the cross of a full-screen advert: beside it, or above and below it where the design is upright.
/// `usual` is that of a place with the design's own shape; wider ones have more.
AdMargins CloseMargins(Vec2 place, float usual = 80, Vec2 design = {800, 480});
/// Room for the bar below an advert on a loading screen.
constexpr AdMargins kLoadingMargins = {.side = 8, .bottom = 110};
