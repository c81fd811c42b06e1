#pragma once
#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

/// Triangles that code puts together. Units of 10 mm, left-handed: front faces run clockwise.
struct Mesh {
  struct Vertex {
    Vec3 position, normal;
    Vec3 surface;  ///< place in the texture, in units; baked shade
  };
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;

  /// Adds rows of equal length and joins each with the next.
  void strips(const std::vector<std::vector<Vertex>>& rows);
  void fan(const Vertex& middle, const std::vector<Vertex>& edge);
  /// Repeats everything in the other quarters of the table. The texture runs on across the middle.
  void mirror(bool x, bool z, bool grainAlongZ = false);
  void append(const Mesh& other);
};

Mesh clothMesh();  ///< the bed and the cushions
Mesh woodMesh();   ///< rails, apron, legs
Mesh rimMesh();    ///< the metal behind the pockets
Mesh wellMesh();   ///< the holes under them
/// Length 145: the tip is at z 72.5, the butt at -72.5.
Mesh cueMesh();
/// Radius 1. An icosahedron whose edges are cut into `parts`: even triangles, no poles.
Mesh ballMesh(int parts);
Mesh quadMesh();  ///< corners of -1..1, level
