#pragma once
#include "core/time/DelayEventManager.h"
#include "engine/scene/Component.h"

class SceneCtr;

/// Root of the game: switches scenes, starts matches, and turns UI input on and off. It exists from the start
/// of the program to its end. `app/` implements this interface, so that every folder can use it.
class GameMgr : public Component {
 public:
  static GameMgr& Instance();
  static bool Exists();

  DelayEventManager delayEventMgr;  ///< updated each step, after the network

  // ---- scenes
  virtual SceneCtr* M_CurSceneCtr() = 0;
  virtual SceneCtr* M_MenuSceneCtr() = 0;
  virtual SceneCtr* M_PlaySceneCtr() = 0;
  /// Returns the scene whose panel stack takes new dialogs: the menu or the match. Null while loading, and in
  /// tests that show dialogs without a game.
  static SceneCtr* SceneForDialogs();
  static bool CanNextPanelShow();  ///< false while another screen is still sliding in
  virtual void EnterScene_Menu() = 0;
  virtual void EnterScene_Play() = 0;

  // ---- matches
  virtual void StartPlay_Offline() = 0;
  virtual void StartPlay_Online() = 0;
  virtual void ResumeStartPlay() = 0;  ///< continues an interrupted online match
  virtual void PauseGame() = 0;        ///< stops game time
  virtual void ResumeGame() = 0;       ///< lets game time continue after `PauseGame`

  /// While this is off, a shield over the whole screen takes all touches, and the back key does nothing.
  virtual bool M_UIEventEnable() const = 0;
  virtual void M_UIEventEnable(bool enable) = 0;

  bool IsInPlay() const;
  bool IsInMenu() const;
  virtual bool IsTutorialing() const = 0;
  /// Returns whether the login and the client version are valid. Otherwise neither the tutorial nor the
  /// menu's bonuses and offers open by themselves.
  virtual bool IsPreconditionOk() const = 0;
  /// Returns whether the loading screen is still open, and the player has chosen there to play offline.
  virtual bool IsLoadingOffline() const = 0;
  /// Call during `OnResume`. Returns whether the player returns from a video ad or from Facebook.
  virtual bool NeedHandleResumeConnect() const = 0;

  virtual void OnResume() = 0;  ///< the player has returned from the background or from Facebook
  virtual void Exit() = 0;      ///< ends the program
  /// Returns whether this device supports Facebook. If not, tells the player.
  virtual bool CheckFacebookVersion() = 0;
  /// Plays a video ad. If none is available yet, opens a dialog that looks for one.
  virtual void PlayVideo(bool isVideoAvailable) = 0;
  virtual void RestartGameWhenChangeAccount() = 0;

 protected:
  static Ref<GameMgr>& InstanceRef();  ///< set by the class that implements this interface
};
