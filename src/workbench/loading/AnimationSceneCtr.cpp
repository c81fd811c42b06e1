/*
 * Runs a timed camera flight: starting it switches the cameras and covers the interface, Update
 * counts the seconds, and the end undoes the switch and enters the menu. The playAnimation flag
 * tells whether the flight runs, and Update does nothing without it.
 */
#include "workbench/loading/AnimationSceneCtr.h"

#include "core/log/Debuger.h"
#include "ui/GameMgr.h"
#include "ui/host/UIMgr2D.h"

namespace {
constexpr float kFlightSeconds = 5;
}

void AnimationSceneCtr::Enter() {
  StartPlayAnimation();
  GameState::Instance().M_SceneState = SceneState::ANIMATION;
}

/// `flying`: shows only the camera flight over the table. Otherwise shows the table through its own cameras,
/// and the user interface.
void AnimationSceneCtr::ShowAll(bool flying) {
  animationCam->node().setActive(true);
  animationCam->setEnabled(flying);
  for (Node* tableCamera : {camera2D.get(), camera3D.get()})
    if (auto* camera = tableCamera->below<Camera>()) camera->setEnabled(!flying);
  if (UIMgr2D::Exists()) UIMgr2D::Instance().SetCovered(flying);
}

void AnimationSceneCtr::StartPlayAnimation() {
  // A second start during the flight restarts only the clock and the animation, because the
  // cameras are already switched.
  if (!playAnimation) ShowAll(/*flying=*/true);
  Debuger::Log("AnimationSceneCtr", " *** start Play animtion ***");
  GameState::Instance().M_PlayState = PlayState::PLAY;
  camAnimation->play("cam_01");
  t = 0;
  playAnimation = true;
}

void AnimationSceneCtr::Update(float dt) {
  if (!playAnimation) return;
  t += dt;
  if (t > kFlightSeconds) EndPlayAnimation();
}

void AnimationSceneCtr::EndPlayAnimation() {
  camAnimation->stop();
  playAnimation = false;
  // The table and the interface come back before the menu is entered.
  ShowAll(/*flying=*/false);
  GameState::Instance().M_PlayState = PlayState::EMPTY;
  GameMgr::Instance().EnterScene_Menu();
}
