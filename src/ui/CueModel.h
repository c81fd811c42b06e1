#pragma once
#include <memory>

#include "engine/draw/Mesh.h"

struct CueLook;
class Program;
class Texture;

/// The 3D model of a cue, in the colours and with the ornaments of a `CueLook`. It is 145 units long; the tip
/// is at z 72.5.
class CueModel {
 public:
  /// `light`: name of the .glsl file that computes the lighting. It is put in front of the shaders.
  CueModel(const char* light, std::shared_ptr<Texture> grain);

  Program& program() const { return *program_; }
  void draw(const CueLook& look, const Mat4& transform) const;

 private:
  GpuMesh mesh_;
  std::shared_ptr<Program> program_;
  std::shared_ptr<Texture> grain_;
};
