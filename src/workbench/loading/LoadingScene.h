#pragma once
#include "engine/animation/AnimationPlayer.h"
#include "ui/LoadingView.h"
#include "ui/SceneCtr.h"

/// Base of loading scenes.
class LoadingSceneCtr : public SceneCtr {
 public:
  SceneState Kind() const override { return SceneState::LOADING; }
  void Enter() override;
};

/// The loading scene, which shows another tip each time. It stays when other scenes are destroyed.
class LoadingSceneController : public LoadingSceneCtr {
 public:
  FIELDS(LoadingSceneCtr, view)
  Ref<LoadingView> view;

  static inline Ref<LoadingSceneController> Instance;
  void Create() override;
  void Start() override;
  void Enter() override;

  /// Creates the scene and enters it.
  static void EnterScene_Loading();
};

/// Plays the logo's first animation.
class LoadingLogo : public Component {
 public:
  FIELDS(Component, pAnimation)
  Ref<AnimationPlayer> pAnimation;
  void Start() override;
};

/// The application object. A new object replaces the old one.
class AppCtr : public Component {
 public:
  static inline Ref<AppCtr> Instance;
  void Create() override;
  void StartLoading() {}
  void LoadingFinished() {}
};

// These two classes do nothing. The game resumes and logs in without them.
struct GameResume {
  void Resume() {}
  void ResumeNotInPlay() {}
  void ResumeInPlay() {}
};

struct LoginManager {};
