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

/// Root of the menu's screens, and the one place where a match is entered from: it checks what a match costs,
/// and leads from one screen to the next.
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
  Ref<Widget> lessonVeil;  ///< over everything but the card that a new player is to touch

  static MenuPanelCtr& Instance();

  // ---- showing
  void FirstShow();
  void Show(bool showMainPanel);
  /// The home screen on its offline cards, at once.
  void ShowMainOffline();
  /// The root is there, every screen of it hidden.
  void SetVisible();
  void HideBars();
  /// Pushes and shows a screen; what stood there before is already gone.
  void Bring(DoTweenAnimationPanel& next);

  // ---- the home screen's cards
  void On8Ball_1v1Mode() { Enter(*mainGroupCtr, *eightBall1V1ModesCtr); }
  void On8Ball_TourMode() { Enter(*mainGroupCtr, *eightBallTourModdsCtr); }
  void On9Ball_1v1Mode() { Enter(*mainGroupCtr, *nineBall1v1ModesCtr); }
  void OnPlayeMode_Offline_8Ball();
  void OnPlayMode_Offline_9Ball();
  void OnMoreGame();

  // ---- into a match
  void PlayOffline(bool withAI);
  /// A room was chosen: 0 8-ball, 1 tournament, 2 9-ball.
  void OnPlayMode(int type);
  /// From the waiting room, which has hidden, to the bracket.
  void StartEnter8BallTourRoom();
  /// The bracket alone; the caller says how the player comes there.
  TourVsMatchGroupCtr& ShowTourVsMatchPanel();
  /// Version, coins and cue; what is missing opens its own dialog.
  bool CheckVsCondition();
  /// Back from an online match: its result, and under it the rooms that it was chosen from.
  void OnVsResultGroup1v1CtrShow();

  /// What greets the player on coming back from a match: the wheel, else the bonus, else an offer.
  void CheckPush();
  bool hasJustLoggedIn = false;  ///< by a login: no offer then
  /// The wheel while there are free spins, else the bonus that was not taken. False when neither opens.
  bool CheckPushDailyFree();

  int InitOrder() const override { return 0; }
  void InitView() override;
  void UpdateUI_Out() override;
  bool InMenuRefresh() const override { return true; }
  void OnCovered(bool covered) override;

 private:
  bool CanPush() const;
  void CheckPushPromotion();
  /// Hides one screen, then pushes and shows the next; touches rest meanwhile.
  void Enter(BarsPanel& from, DoTweenAnimationPanel& next);
};
