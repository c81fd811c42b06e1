#pragma once
#include "engine/draw/Texture.h"

// Generated textures of the table. Weave and grain can be repeated without seams.
Pixels weavePixels();  ///< cloth: xy bump, z thread tone, w linen streaks; 32 threads
Pixels grainPixels();  ///< wood: x year rings, y pores, z figure; only tones
/// The numbers of the balls, 0 to 15, in 4 rows of 4. They are a distance field, which is sharp at any size.
Pixels digitPixels();
