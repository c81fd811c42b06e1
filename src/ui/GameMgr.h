#pragma once
#include "core/time/DelayEventManager.h"
#include "engine/scene/Component.h"

class SceneCtr;

/// The application's root, as every folder sees it: current scene, match starts, the switch for UI events. It
/// lives from the start of the program to its end; `app/` implements it.
class GameMgr : public Component {
 public:
  static GameMgr& Instance();
  static bool Exists();

  DelayEventManager delayEventMgr;  ///< pumped each step, after the network

  // ---- scenes; a controller is found anew when its scene was loaded again
  virtual SceneCtr* M_CurSceneCtr() = 0;
  virtual SceneCtr* M_MenuSceneCtr() = 0;
  virtual SceneCtr* M_PlaySceneCtr() = 0;
  /// Whose stack a dialog goes on: the menu's in the menu, the match's in a match, none while loading. Tests
  /// show dialogs without a game, too.
  static SceneCtr* StackScene();
  static bool CanNextPanelShow();  ///< not while another screen still slides in
  virtual void EnterScene_Menu() = 0;
  virtual void EnterScene_Play() = 0;

  // ---- matches
  virtual void StartPlay_Offline() = 0;
  virtual void StartPlay_Online() = 0;
  virtual void ResumeStartPlay() = 0;
  virtual void PauseGame() = 0;  ///< game time stands still
  virtual void ResumeGame() = 0;

  /// Off: a shield over the whole screen takes every touch.
  virtual bool M_UIEventEnable() const = 0;
  virtual void M_UIEventEnable(bool enable) = 0;

  bool IsInPlay() const;
  bool IsInMenu() const;
  virtual bool IsTutorialing() const = 0;
  /// Login and client version are good enough to push dialogs at the player.
  virtual bool IsPreconditionOk() const = 0;
  /// The player left the start-up screen without a server.
  virtual bool IsLoadingOffline() const = 0;
  virtual bool NeedHandleResumeConnect() const = 0;

  virtual void OnResume() = 0;  ///< the player comes back, from wherever
  virtual void Exit() = 0;      ///< ends the program
  virtual bool CheckFacebookVersion() = 0;
  virtual void PlayVideo(bool isVideoAvailable) = 0;
  virtual void RestartGameWhenChangeAccount() = 0;

 protected:
  static Ref<GameMgr>& Slot();
};
