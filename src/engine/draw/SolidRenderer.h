#pragma once
#include <memory>

#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"

class Program;

/// The surface of a solid shape.
struct Finish {
  Color color;         ///< sRGB; transparent with an alpha below 1
  float gloss = 0.5f;  ///< 0: cloth, 1: a polished ball
  float metal = 0;     ///< 1: brass, gold, steel
  float grain = 0;     ///< wood grain along the mesh's y axis: 0: none; a higher value makes it finer
  float glow = 0;      ///< light of the shape itself, from 0 to 1: completely white
};

/// Draws solid shapes in the light of a lamp, for screens that show an object in 3D, such as a wheel, a box
/// or a figure. Call it inside `SceneDrawer::Draw`:
///   solids.begin(camera);
///   solids.draw(*lid, node().worldMatrix(), {.color = kBrass, .gloss = 0.9f, .metal = 1});
class SolidRenderer {
 public:
  Vec3 lamp{-0.45f, 0.75f, -0.5f};  ///< direction to the lamp

  void begin(const Camera& camera);  ///< call before the first `draw` of a node
  /// Makes `program` the current program, and gives it this lamp and the camera. Also switches on depth
  /// writing and blending. Load the program with `Program::load(name, "light")`, which adds light.glsl to
  /// its shaders.
  void light(Program& program, const Camera& camera) const;
  void draw(const GpuMesh& mesh, const Mat4& toWorld, const Finish& finish);

 private:
  std::shared_ptr<Program> program_;
  int device_ = 0;  // the `graphicsDevice` that `program_` belongs to
};
