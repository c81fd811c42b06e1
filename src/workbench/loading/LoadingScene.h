#pragma once
#include "engine/animation/AnimationPlayer.h"
#include "ui/LoadingView.h"
#include "ui/SceneCtr.h"

/// A scene that only waits.
class LoadingSceneCtr : public SceneCtr {
 public:
  SceneState Kind() const override { return SceneState::LOADING; }
  void Enter() override;
};

/// The one loading scene, with another tip at each visit. It outlives the scenes that it covers.
class LoadingSceneController : public LoadingSceneCtr {
 public:
  FIELDS(LoadingSceneCtr, view)
  Ref<LoadingView> view;

  static inline Ref<LoadingSceneController> Instance;
  void Create() override;
  void Start() override;
  void Enter() override;

  /// Puts the scene up and enters it.
  static void EnterScene_Loading();
};

/// Lets the logo play its first animation.
class LoadingLogo : public Component {
 public:
  FIELDS(Component, pAnimation)
  Ref<AnimationPlayer> pAnimation;
  void Start() override;
};

/// Holds the one application object; the newest stays.
class AppCtr : public Component {
 public:
  static inline Ref<AppCtr> Instance;
  void Create() override;
  void StartLoading() {}
  void LoadingFinished() {}
};

struct GameResume {
  void Resume() {}
  void ResumeNotInPlay() {}
  void ResumeInPlay() {}
};

struct LoginManager {};
