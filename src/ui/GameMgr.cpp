/*
 * Gives access to the single game object and derives from `GameState` which scene may take
 * dialogs.
 */
#include "ui/GameMgr.h"

#include "ui/GameState.h"
#include "ui/SceneCtr.h"

Ref<GameMgr>& GameMgr::InstanceRef() {
  static Ref<GameMgr>& slot = *new Ref<GameMgr>;
  // Never destroyed, so it stays usable during program exit.
  return slot;
}
GameMgr& GameMgr::Instance() { return *InstanceRef(); }
bool GameMgr::Exists() { return bool(InstanceRef()); }

SceneCtr* GameMgr::SceneForDialogs() {
  if (!Exists()) return nullptr;
  switch (GameState::Instance().M_SceneState) {
    case SceneState::MENU:
      return Instance().M_MenuSceneCtr();
    case SceneState::PLAY:
      return Instance().M_PlaySceneCtr();
    default:
      return nullptr;
  }
}

bool GameMgr::CanNextPanelShow() {
  SceneCtr* scene = SceneForDialogs();
  // Without a scene there is no panel to wait for, so the answer is true.
  return !scene || scene->CanNextPanelShow();
}

bool GameMgr::IsInPlay() const { return GameState::Instance().M_SceneState == SceneState::PLAY; }
bool GameMgr::IsInMenu() const { return GameState::Instance().M_SceneState == SceneState::MENU; }
