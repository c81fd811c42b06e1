#pragma once
#include "engine/draw/Texture.h"

// Generated textures of the table. Weave and grain can be repeated without seams.
/// The cloth, 32 x 32 threads. x, y: slope of the surface, 0.5 is level. z: brightness of the threads.
/// w: fluff.
Pixels weavePixels();
/// The wood, as brightness without colour. x: year rings and fibres, y: pores, z: broad pattern.
Pixels grainPixels();
/// The numbers of the balls, 0 to 15, in 4 rows of 4. They are a distance field, which is sharp at any size.
Pixels digitPixels();
