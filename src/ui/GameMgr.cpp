#include "ui/GameMgr.h"

#include "ui/GameState.h"
#include "ui/SceneCtr.h"

Ref<GameMgr>& GameMgr::Slot() {
  static Ref<GameMgr>& slot = *new Ref<GameMgr>;
  return slot;
}
GameMgr& GameMgr::Instance() { return *Slot(); }
bool GameMgr::Exists() { return bool(Slot()); }

SceneCtr* GameMgr::StackScene() {
  switch (GameState::Instance().M_SceneState) {
    case SceneState::MENU:
      return M_MenuSceneCtr();
    case SceneState::PLAY:
      return M_PlaySceneCtr();
    default:
      return nullptr;
  }
}

bool GameMgr::IsInPlay() const { return GameState::Instance().M_SceneState == SceneState::PLAY; }
bool GameMgr::IsInMenu() const { return GameState::Instance().M_SceneState == SceneState::MENU; }
