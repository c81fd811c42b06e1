#pragma once
#include "engine/draw/Camera.h"

/// Flies slowly around the table behind the menu: one of three ways for ten seconds, then another.
class CameraWatchCtr : public Component {
 public:
  void Create() override { PausePlay(); }
  void Update(float dt) override;

  void StartPlay();
  void PausePlay();
  void PlayRandom();

 private:
  int curPlayId = 0;
  float playTime = 0;
};
