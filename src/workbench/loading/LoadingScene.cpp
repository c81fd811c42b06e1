/*
 * Sets up the loading scene and the objects that exist only once. A newly created controller
 * replaces the old one and survives scene changes; its Start then prepares the interface, if there
 * is one, and enters the scene, which sets the scene state and shows a tip.
 */
#include "workbench/loading/LoadingScene.h"

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "engine/scene/Scenes.h"
#include "ui/host/UIMgr2D.h"
#include "workbench/loading/LoadingTips.h"

namespace {
/// Makes `newest` the only instance, and destroys the node of the old instance.
template <class T>
void ReplaceInstance(Ref<T>& instance, T& newest) {
  // The comparison keeps an object that registers twice from destroying its own node.
  if (instance && instance.get() != &newest) instance->node().destroy();
  instance = &newest;
}
}  // namespace

void LoadingSceneCtr::Enter() {
  SceneCtr::Enter();
  GameState::Instance().M_SceneState = SceneState::LOADING;
}

void LoadingSceneController::Create() {
  ReplaceInstance(Instance, *this);
  node().survivesSceneChange = true;
}

void LoadingSceneController::Start() {
  if (UIMgr2D::Exists()) {
    Debuger::LogWarning("LoadingSceneController", "creating the interface");
    UIMgr2D::Instance().Init();
    Debuger::LogWarning("LoadingSceneController", "the interface is ready");
  }
  Enter();
}

void LoadingSceneController::Enter() {
  LoadingSceneCtr::Enter();
  // Each entry asks for a tip again, so entering twice moves on by two tips.
  view->SetText(LoadingTipManager::Instance().GetTip());
}

void LoadingSceneController::EnterScene_Loading() { instantiate("scene/Loading"); }

void LoadingLogo::Start() {
  Debuger::Log("LoadingLogo", " start ... loging logo");
  pAnimation->play(pAnimation->first);
}

void AppCtr::Create() { ReplaceInstance(Instance, *this); }
