#pragma once
#include "player/friends/FriendData.h"
#include "ui/SceneCtr.h"

struct PlayGameStateData;

/// The menu's scene: its stack of screens, going back, and going online and offline.
class MenuSceneCtr : public SceneCtr {
 public:
  static MenuSceneCtr& Instance();
  SceneState Kind() const override { return SceneState::MENU; }

  /// The next `Enter` shows the home screen. Set this to false to return to another screen.
  bool m_EnterShowBasePanel = true;
  /// If true, the next `Enter` logs in, as at the start of the game. Also used after a change of the account.
  void SetFirstShow(bool isFirstShow) { m_IsFirstShow = isFirstShow; }

  void Create() override;
  void Enter() override;
  void Exit() override;
  void OnResume() override;
  void OnDisConnect() override;
  void OnBack() override;
  /// For the buttons "Back" and "Cancel". Unlike the back key, they also work while a dialog disappears.
  void OnBackButton();
  void ClosePanel(BasePanel& panel) override;
  void EnterResultScreen() override;
  void EnterTourBracket() override;
  void EnterToResumeMatch() override;

  // ---- online and offline
  void Connect();  ///< called by the connect button; shows a message if the connection fails
  /// Called when `ReConnect` or `ReStartLogin` has succeeded, but not if the player played offline meanwhile.
  void LoginSuccess();
  void ReConnect();
  void ReStartLogin();
  void OffLine_Reconnect();      ///< lets the player play offline, and connects in the background
  void OnOffLine_Reconnect();    ///< as `OffLine_Reconnect`, and shows the offline menu
  void OnOffLine_Login();        ///< as `OnOffLine_Reconnect`, but starts a new login
  void OffLineConnectFailed();   ///< called when the connection in the background has failed
  void OffLine_ShowMainPanel();  ///< shows the offline menu; for a new player, the tutorial

  /// Leads back to an interrupted match, if the server has reported one. Otherwise, if the player was in a
  /// tournament, shows that it is over.
  void CheckAndHandleResumeGame();

  /// Closes the dialogs and empties the stack of screens. Doesn't hide the menu's screens: the next call of
  /// `MenuPanelCtr::Show` does.
  void HideAllUI();
  /// Closes everything, also the menu's screens. Then opens the screen on which the player waits for a
  /// friend. Call when the player has agreed to a match with this friend.
  void ShowVsFriendMatchPanel(const Friend& opponent);

 private:
  void FirstShow();
  void EnterWithoutHomeScreen();  ///< the caller then opens another screen
  void ShowNextScreenWhenClosed(BasePanel& closing);
  bool CheckTutorial();  ///< returns whether the tutorial has started
  void HandleResumePvp(const PlayGameStateData& interrupted);
  void HandleResumeTour(const PlayGameStateData& interrupted);
  void EnterInUI_TOUR();  ///< shows the tournament's bracket
  bool m_IsFirstShow = true;
  bool isMenuPending_ = false;           // the menu isn't shown yet, because the tutorial may come first
  bool hasRequestedConnection_ = false;  // the player has pressed the connect button
  bool isFreezeCheckPending_ = false;    // the server hasn't answered yet whether the account is frozen
  double loginTime_ = 0;                 // of the last login: s, real time
  int shortConnections_ = 0;             // how many in a row were lost soon after the login
};
