#pragma once
#include <memory>

#include "engine/draw/Renderer.h"
#include "engine/draw/SolidRenderer.h"
#include "ui/CueModel.h"

/// A cue in 3D, as it looks at the table: it lies along its node's x axis and slowly rolls. Its length is 1.
class PrizeCue : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, turn)
  float turn = 40;  ///< degrees each second

  void ShowCue(int id) { id_ = id; }
  void Update(float dt) override;
  void Draw(const Camera& camera) override;

 private:
  int id_ = -1;
  std::unique_ptr<CueModel> cue_;
  SolidRenderer solids_;
  int device_ = 0;
  float rolled_ = 0;
};
