#pragma once
#include "engine/draw/Mesh.h"

Mesh clothMesh();  ///< the bed and the cushions
Mesh woodMesh();   ///< rails, apron, legs
Mesh rimMesh();    ///< the metal behind the pockets
Mesh wellMesh();   ///< the holes under them
/// Radius 1. An icosahedron whose edges are cut into `parts`: even triangles, no poles.
Mesh ballMesh(int parts);
Mesh quadMesh();  ///< corners of -1..1, level
