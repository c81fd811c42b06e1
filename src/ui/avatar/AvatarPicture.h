#pragma once
#include "engine/draw/Texture.h"

/// Functions that prepare a downloaded image for use as an avatar.

/// Returns the image scaled to the width `size`, with the same proportions.
Pixels ScaleTexture(const Pixels& image, int size);
/// Returns the image with round corners.
Pixels CutTexture(const Pixels& image, int cutRadius);
