#pragma once
#include "player/friends/FriendData.h"
#include "ui/SceneCtr.h"

struct PlayGameStateData;

/// The menu's scene: its stack of screens, going back, and going online and offline.
class MenuSceneCtr : public SceneCtr {
 public:
  static MenuSceneCtr& Instance();
  SceneState Kind() const override { return SceneState::MENU; }

  /// On the next entry show the home screen; screens that come back to another place set it false.
  bool m_EnterShowBasePanel = true;
  void SetFirstShow(bool isFirstShow) { m_IsFirstShow = isFirstShow; }

  void Create() override;
  void Enter() override;
  void Exit() override;
  void OnResume() override;
  void OnDisConnect() override;
  void OnBack() override;
  void ClosePanel(BasePanel& panel) override;
  void EnterResult() override;
  void EnterTour() override;
  void EnterLastGame() override;

  // ---- online and offline
  void Connect();  ///< the player asks for it, and hears when it fails
  void LoginSuccess();
  void ReConnect();
  void ReStartLogin();
  void OffLine_Reconnect();    ///< play offline while the connection is tried in the background
  void OnOffLine_Reconnect();  ///< the same from a dialog: also shows the offline menu
  void OnOffLine_Login();
  void OffLineConnectFailed();
  void OffLine_ShowMainPanel();

  /// A login may bring a match that was interrupted: back to its table.
  void CheckAndHandleResumeGame();

  /// Clears the screen of everything that lies over the menu.
  void HideAllUI();
  /// Clears the menu, too, and waits for the friend with whom a match has been agreed.
  void ShowVsFriendMatchPanel(const Friend& with);

 private:
  void FirstShow();
  void EnterBare();
  void BringBackAfter(BasePanel& closing);
  bool CheckTutorial();
  void HandleResumePvp(const PlayGameStateData& interrupted);
  void HandleResumeTour(const PlayGameStateData& interrupted);
  void EnterInUI_TOUR();
  bool m_IsFirstShow = true;
  bool isBare_ = false;  // no menu yet: a lesson would take it away
  bool asked_ = false;   // to connect
  bool isNew_ = false;   // nobody has said since the start whether this account is frozen
};
