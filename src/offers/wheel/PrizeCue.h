#pragma once
#include <memory>

#include "engine/draw/Renderer.h"
#include "engine/draw/SolidRenderer.h"
#include "ui/CueModel.h"

/// Draws the 3D model of a cue that the player can win. The cue lies along the x axis of its node, is 1 unit
/// long and slowly turns around that axis.
class PrizeCue : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, turn)
  float turn = 40;  ///< degrees per second

  void ShowCue(int id) { id_ = id; }
  void Update(float dt) override;
  void Draw(const Camera& camera) override;

 private:
  int id_ = -1;
  std::unique_ptr<CueModel> cue_;
  SolidRenderer solids_;
  int device_ = 0;      ///< graphics device of `cue_`: for a new device, the cue is created again
  float rotation_ = 0;  ///< degrees
};
