#pragma once
#include <gtest/gtest.h>

#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "platform/Platform.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/UiCoreTypes.h"
#include "ui/host/UIMgr2D.h"

/// A scene whose back key closes the top panel, and nothing more.
class PlainScene : public SceneCtr {
 public:
  SceneState Kind() const override { return SceneState::MENU; }
  void OnBack() override {
    BasePanel* top = RemovePanel();
    // A panel that refuses to close stays on top.
    if (top && !top->IOnBackHide()) AddPanel(top);
  }
};

/// A game manager with a single scene, whose other functions do nothing.
class PlainGame : public GameMgr {
 public:
  void Create() override { InstanceRef() = this; }
  Ref<PlainScene> scene;

  SceneCtr* M_CurSceneCtr() override { return scene.get(); }
  SceneCtr* M_MenuSceneCtr() override { return scene.get(); }
  SceneCtr* M_PlaySceneCtr() override { return nullptr; }
  void EnterScene_Menu() override {}
  void EnterScene_Play() override {}
  void StartPlay_Offline() override {}
  void StartPlay_Online() override {}
  void ResumeStartPlay() override {}
  void PauseGame() override {}
  void ResumeGame() override {}
  bool M_UIEventEnable() const override { return true; }
  void M_UIEventEnable(bool) override {}
  bool IsTutorialing() const override { return false; }
  bool IsPreconditionOk() const override { return true; }
  bool IsLoadingOffline() const override { return true; }
  bool NeedHandleResumeConnect() const override { return false; }
  void OnResume() override {}
  void Exit() override {}
  bool CheckFacebookVersion() override { return true; }
  void PlayVideo(bool) override {}
  void RestartGameWhenChangeAccount() override {}
};

/// A stage on which dialogs can open.
class Screens : public testing::Test {
 protected:
  Screens() {
    if (!types().find("UIMgr2D")) addUiTypes();
    Platform::Init();
    GameState::Instance().Reset();
    Node& root = Node::create("game");
    game.scene = &root.add<PlainScene>();
    root.add<PlainGame>().scene = game.scene;
  }
  /// Loads the interface that hosts the dialogs. Before this, the test must add the types of its dialogs and
  /// of `DlgQueue`.
  void LoadDialogs() {
    stage.load(
        R"({ "name": "UI", "components": [{ "type": "UIMgr2D", "dlgPanelCtr": "dialogs", "eventShieldPanel": "shield" }],
      "children": [{ "name": "dialogs", "components": [{ "type": "DlgPanelCtr" }, { "type": "DlgQueue" }] }, { "name": "shield", "active": false }] })");
    UIMgr2D::Instance().Init();
  }
  struct {
    Ref<PlainScene> scene;  // stays set when a test takes the scene away from PlainGame
  } game;
  Stage stage;
};
