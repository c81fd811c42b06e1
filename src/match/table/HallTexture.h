#pragma once
#include "engine/draw/Texture.h"

/// Returns an image of the hall's four walls side by side, out of focus. The first row is at the floor.
/// Stores the square root of the light, because dark areas get finer steps that way.
Pixels hallPixels();
