#pragma once
#include "engine/draw/Texture.h"

// The table's surfaces, made by code. Weave and grain repeat.
Pixels weavePixels();  ///< cloth: xy bump, z thread tone, w linen streaks; 32 threads
Pixels grainPixels();  ///< wood: x year rings, y pores, z figure; only tones
/// The ball numbers 0 to 15 in 4 rows of 4, as distances to their edge: sharp at any size.
Pixels digitPixels();
