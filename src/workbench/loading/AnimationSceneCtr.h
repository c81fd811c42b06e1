#pragma once
#include "engine/animation/AnimationPlayer.h"
#include "engine/draw/Camera.h"
#include "ui/SceneCtr.h"

/// Shows a camera flight over the table for five seconds, then opens the menu.
class AnimationSceneCtr : public SceneCtr {
 public:
  FIELDS(SceneCtr, animationCam, camAnimation, camera2D, camera3D)
  Ref<Camera> animationCam;
  Ref<AnimationPlayer> camAnimation;
  Ref<Node> camera2D, camera3D;  ///< the table's cameras; off during the flight

  SceneState Kind() const override { return SceneState::ANIMATION; }
  void Enter() override;
  void StartPlayAnimation();
  void EndPlayAnimation();
  void HideAnimationCam() { animationCam->setEnabled(false); }
  void Update(float dt) override;

 private:
  void ShowAll(bool flying);
  float t = 0;
  bool playAnimation = false;
};

/// Starts the flight at once, for the demo. The game itself never shows the flight.
class IntroStarter : public Component {
 public:
  FIELDS(Component, scene)
  Ref<AnimationSceneCtr> scene;
  void Start() override { scene->Enter(); }
};
