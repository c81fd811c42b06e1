#pragma once
#include <memory>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/draw/Solids.h"

/// A cue in 3D, as it looks at the table: it lies along its node's x axis and slowly rolls. Its length is 1.
class PrizeCue : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, turn)
  float turn = 40;  ///< degrees each second

  void ShowCue(int id);
  void Update(float dt) override;
  void Draw(const Camera& camera) override;

 private:
  void Make();
  struct Part {
    std::unique_ptr<DrawnMesh> mesh;
    Finish finish;
  };
  int id_ = -1;
  std::vector<Part> parts_;
  Solids solids_;
  int device_ = 0;
  float rolled_ = 0;
};
