#pragma once
#include "engine/draw/Camera.h"

/// The camera behind the menu. Moves slowly around the table, for ten seconds on each of its paths.
class CameraWatchCtr : public Component {
 public:
  void Create() override { PausePlay(); }
  void Update(float dt) override;

  void StartPlay();
  void PausePlay();
  void PlayRandom();  ///< starts one of the paths

 private:
  int curPlayId = 0;   // index of the path
  float playTime = 0;  // s since the path began
};
