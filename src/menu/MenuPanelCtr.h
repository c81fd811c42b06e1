#pragma once
#include "engine/ui/Widget.h"
#include "menu/BottomGroupCtr.h"
#include "menu/MenuMainGroupCtr.h"
#include "menu/ModesCtr.h"
#include "menu/TopGroupCtr.h"
#include "menu/VSMatchGroupCtr.h"
#include "menu/VSResultGroup1v1Ctr.h"
#include "menu/VsFriendMatchGroupCtr.h"
#include "menu/tour/TourPrepareGroupCtr.h"
#include "menu/tour/TourVsMatchGroupCtr.h"
#include "ui/host/RootView.h"

/// The root of the menu's screens. It leads from screen to screen and into a match, and checks first whether
/// the player can pay for the match.
class MenuPanelCtr : public Component, public RootView {
 public:
  FIELDS(Component, topGroupCtr, bottomGroupCtr, mainGroupCtr, eightBall1V1ModesCtr, eightBallTourModdsCtr,
         nineBall1v1ModesCtr, offlineModesCtr, vsMatchGroupCtr, vsFriendMatchGroupCtr, vsResultGroup1v1Ctr,
         tourPrepareGroupCtr, tourVsMatchGroupCtr, lessonVeil)

  Ref<TopGroupCtr> topGroupCtr;
  Ref<BottomGroupCtr> bottomGroupCtr;
  Ref<MenuMainGroupCtr> mainGroupCtr;
  Ref<ModesCtr> eightBall1V1ModesCtr, eightBallTourModdsCtr, nineBall1v1ModesCtr;
  Ref<OfflineModesCtr> offlineModesCtr;
  Ref<VSMatchGroupCtr> vsMatchGroupCtr;
  Ref<VsFriendMatchGroupCtr> vsFriendMatchGroupCtr;
  Ref<VSResultGroup1v1Ctr> vsResultGroup1v1Ctr;
  Ref<TourPrepareGroupCtr> tourPrepareGroupCtr;
  Ref<TourVsMatchGroupCtr> tourVsMatchGroupCtr;
  Ref<Widget> lessonVeil;  ///< the tutorial's dark veil: covers everything but the card to tap

  static MenuPanelCtr& Instance();

  // ---- showing
  /// Shows the home screen from its first card. Call after the start of the game or a change of the account.
  void FirstShow();
  void Show(bool showMainPanel);  ///< `showMainPanel`: with the home screen, otherwise without any screen
  /// Shows the home screen at once, with an offline card in the middle.
  void ShowMainOffline();
  /// Shows the root and hides all its screens.
  void SetVisible();
  void HideBars();
  /// Pushes a screen onto the stack and shows it. The previous screen must be hidden already.
  void PushAndShow(DoTweenAnimationPanel& next);

  // ---- the home screen's cards
  void On8Ball_1v1Mode() { SwitchScreen(*mainGroupCtr, *eightBall1V1ModesCtr); }
  void On8Ball_TourMode() { SwitchScreen(*mainGroupCtr, *eightBallTourModdsCtr); }
  void On9Ball_1v1Mode() { SwitchScreen(*mainGroupCtr, *nineBall1v1ModesCtr); }
  void OnPlayeMode_Offline_8Ball();
  void OnPlayMode_Offline_9Ball();
  void OnMoreGame();

  // ---- into a match
  void PlayOffline(bool withAI);
  /// Call when the player has chosen a room. `type`: RoomKind.
  void OnPlayMode(int type);
  /// Leads from the tournament's waiting room, which is hidden already, to the bracket.
  void StartEnter8BallTourRoom();
  /// Shows the bracket. The caller must then call one of its functions `...Enter`.
  TourVsMatchGroupCtr& ShowTourVsMatchPanel();
  /// Returns whether the player can start an online match: the game's version is valid, and there are enough
  /// coins and cue energy. If not, opens the dialog that helps.
  bool CheckVsCondition();
  /// Shows the result of an online match. Below it on the stack is the screen where the match was chosen.
  void OnVsResultGroup1v1CtrShow();

  /// Greets the player in the menu after a login or a match: opens the prize wheel, the daily bonus or an
  /// offer.
  void CheckPush();
  bool hasJustLoggedIn = false;  ///< the next greeting is for the login, and opens no offer
  /// Opens the prize wheel if there are free spins, otherwise the daily bonus if it wasn't taken today.
  /// Returns false if neither opens.
  bool CheckPushDailyFree();

  int InitOrder() const override { return 0; }
  void InitView() override;
  void UpdateUI_Out() override;
  bool IsRefreshedWithMenu() const override { return true; }
  void OnCovered(bool covered) override;

 private:
  bool CanPush() const;
  void CheckPushPromotion();
  /// Hides a screen, then calls `PushAndShow` for the next. Touches are ignored meanwhile.
  void SwitchScreen(BarsPanel& from, DoTweenAnimationPanel& next);
};
