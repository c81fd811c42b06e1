#pragma once
#include "engine/draw/Texture.h"

/// The four walls of the hall side by side, from the floor up, out of focus: lamps, the bar, cues, pictures.
/// Holds the square root of the light, which keeps the dark smooth.
Pixels hallPixels();
