#pragma once
#include "ui/GameMgr.h"

/// The game manager. It creates the other managers, updates the network and the delayed events in each step,
/// and switches between the scenes. It stays when another scene is loaded.
class Game : public GameMgr {
 public:
  void Create() override;
  void Destroy() override;

  SceneCtr* M_CurSceneCtr() override { return m_CurSceneCtr.get(); }
  SceneCtr* M_MenuSceneCtr() override;
  SceneCtr* M_PlaySceneCtr() override;
  void EnterScene_Menu() override;
  void EnterScene_Play() override;

  void StartPlay_Offline() override;
  void StartPlay_Online() override;
  void ResumeStartPlay() override;
  void PauseGame() override;
  void ResumeGame() override;

  bool M_UIEventEnable() const override { return m_UIEventEnable; }
  void M_UIEventEnable(bool enable) override;

  bool IsTutorialing() const override;
  bool IsPreconditionOk() const override;
  bool IsLoadingOffline() const override;
  bool NeedHandleResumeConnect() const override;

  void OnResume() override;
  void Exit() override;
  bool CheckFacebookVersion() override;
  void PlayVideo(bool isVideoAvailable) override;
  void RestartGameWhenChangeAccount() override;

 private:
  void Init();
  void InitModules();
  void EnterScene(SceneCtr* scene);
  void OnPause();
  void OnLogout();

  Ref<SceneCtr> m_CurSceneCtr, m_MenuSceneCtr, m_PlaySceneCtr;
  bool m_UIEventEnable = true;
};
