#pragma once
#include "engine/draw/Mesh.h"

Mesh clothMesh();  ///< the bed and the cushions
Mesh woodMesh();   ///< rails, apron, legs
Mesh rimMesh();    ///< the metal behind the pockets
Mesh wellMesh();   ///< the holes of the pockets
/// Returns a ball of radius 1 with triangles of about the same size: an icosahedron whose edges are divided
/// into `parts`.
Mesh ballMesh(int parts);
Mesh quadMesh();  ///< a horizontal square, -1 to 1
