#pragma once
#include <memory>

#include "engine/draw/Mesh.h"

struct CueLook;
class Program;
class Texture;

/// A cue in 3D, painted as its `CueLook` says: for whoever draws a scene. Its length is 145, the tip is at
/// z 72.5.
class CueModel {
 public:
  /// `light` names the text in front of the shader that says how things are lit there.
  CueModel(const char* light, std::shared_ptr<Texture> grain);

  Program& program() const { return *program_; }
  void draw(const CueLook& look, const Mat4& place) const;

 private:
  GpuMesh mesh_;
  std::shared_ptr<Program> program_;
  std::shared_ptr<Texture> grain_;
};
