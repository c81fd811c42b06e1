#pragma once
#include "engine/draw/Texture.h"

/// A player's picture from outside, made ready for a face.

/// `size` wide, in the same proportions.
Pixels ScaleTexture(const Pixels& picture, int size);
/// With round corners.
Pixels CutTexture(const Pixels& picture, int cutRadius);
