#pragma once
#include <memory>

#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"

class Program;

/// How a solid thing takes the light.
struct Finish {
  Color color;         ///< as it looks on the screen; see-through with an alpha below 1
  float gloss = 0.5f;  ///< from cloth, 0, to a polished ball, 1
  float metal = 0;     ///< 1: brass, gold, steel
  float grain = 0;     ///< wood along the mesh's y axis
  float glow = 0;      ///< light of its own; 1 makes it white
};

/// Solid things in the light of the hall's lamps, for screens that show a thing in 3D: a wheel, a box, a
/// figure. Call it in a `SceneDrawer`'s `Draw`:
///   solids.begin(camera);
///   solids.draw(*lid, node().worldMatrix(), {.color = kBrass, .gloss = 0.9f, .metal = 1});
class SolidRenderer {
 public:
  Vec3 lamp{-0.45f, 0.75f, -0.5f};  ///< direction to it

  void begin(const Camera& camera);
  /// The same light for another program, which has light.glsl in front of it.
  void light(Program& program, const Camera& camera) const;
  void draw(const GpuMesh& mesh, const Mat4& place, const Finish& finish);

 private:
  std::shared_ptr<Program> program_;
  int device_ = 0;
};
