/*
 * Gives the match one interface to many separate controls. Calls that concern a single control are
 * forwarded inline to that child, while those that combine several controls, check the state of
 * the match or convert positions are defined in the source file. The opponent's and the computer's
 * input arrives through the same child controls that the local player touches, so a change to one
 * of them affects all three. The two signals carry events the other way, to the tutorial.
 */
#pragma once
#include "match/MatchHud.h"
#include "match/chat/ChatGroupCtr.h"
#include "match/hud/BallSlotMgr.h"
#include "match/hud/FineAdjustDirCtr.h"
#include "match/hud/ForceCtr.h"
#include "match/hud/HelpInfoGroupCtr.h"
#include "match/hud/LeftTimeTipCtr.h"
#include "match/hud/OppoNetStateCtr.h"
#include "match/hud/PotEffectView.h"
#include "match/hud/PushOutCtr.h"
#include "match/hud/RoleGroupCtr.h"
#include "match/hud/SettingSubPanelCtr.h"
#include "match/hud/SpinCtr.h"
#include "ui/host/RootView.h"
#include "ui/inf/TipWidgetManager.h"
#include "ui/inf/WaitingOppoTipCtr.h"

/// The HUD: all controls around the table. The match calls this class as a MatchHud. The controls pass the
/// player's input to PlaySceneCtr.
class PlayPanelCtr : public Component, public RootView, public MatchHud {
 public:
  FIELDS(Component, view_UISprite, viewBtn, viewAndSpinObj, ballSlotMgr, roleGroupCtr, spinCtr, forceCtr,
         fineAdjustCtr, playTip, matchTip, leftTimeTipCtr, moveBall_UISprite, freeBallHandTip_UIWidget,
         pushOutCtr, settingSubPanelCtr, helpInfoGroupCtr, potEffectView, waitingOppoTipCtr, oppoNetStateCtr,
         settingBtn, chatGroupCtr, notInTutorial)
  ACTIONS(Component, OnSwitchView, OnSetting, OnHelp)

  Ref<Sprite> view_UISprite;
  Ref<Node> viewBtn, viewAndSpinObj;
  Ref<BallSlotMgr> ballSlotMgr;
  Ref<RoleGroupCtr> roleGroupCtr;
  Ref<SpinCtr> spinCtr;
  Ref<ForceCtr> forceCtr;
  Ref<FineAdjustDirCtr> fineAdjustCtr;
  Ref<TipWidgetManager> playTip;
  // Takes turns with `potEffectView`: InitView gives each a condition under which it waits for the
  // other.
  Ref<DynamicTipWidget> matchTip;
  Ref<LeftTimeTipCtr> leftTimeTipCtr;
  Ref<Widget> moveBall_UISprite, freeBallHandTip_UIWidget;

  Ref<PushOutCtr> pushOutCtr;
  Ref<SettingSubPanelCtr> settingSubPanelCtr;
  Ref<HelpInfoGroupCtr> helpInfoGroupCtr;
  Ref<PotEffectView> potEffectView;
  Ref<WaitingOppoTipCtr> waitingOppoTipCtr;
  Ref<OppoNetStateCtr> oppoNetStateCtr;
  Ref<Node> settingBtn;
  Ref<ChatGroupCtr> chatGroupCtr;
  std::vector<Ref<Node>> notInTutorial;  ///< hidden in the tutorial, which shows the power bar later

  static PlayPanelCtr* Instance();
  int InitOrder() const override { return 4; }
  void InitView() override;

  void LateUpdate(float dt) override;

  void OnSwitchView();
  void OnSetting();
  void OnHelp();

  // ---- the match
  void _Reset() override;
  void Enter() override;
  void Exit() override;
  void Set_TopUI_Invalid() override;
  void Set_TopUI_Valid() override;
  void CloseMenu() override;
  void SetGray(bool isGray) override;
  void UpdateUI_View(int viewType) override;

  // ---- the turn
  void ResetControls() override;
  // Ends a pull and closes the spin disc, but keeps the chosen hit point, unlike ResetControls. It
  // also runs when the opponent is away and the player isn't aiming.
  void ReleaseControls() override;
  void UpdateUI_CueIcon(bool isSelf) override { forceCtr->UpdateUI_CueIcon(isSelf); }
  void UpdateUI_Role() override { roleGroupCtr->UpdateUI(); }
  // Ignored while a countdown is running, so HideLeftTime must come before a countdown for the
  // other player.
  void ShowLeftTime(int seconds, bool isSelf) override { leftTimeTipCtr->Show(seconds, isSelf); }
  void HideLeftTime() override { leftTimeTipCtr->Hide(); }
  void ShowHelpTip() override;
  // Also counts the visible tip as seen, so that the next ShowHelpTip goes on to the following
  // one. Does nothing if no automatic tip is visible.
  void HideHelpTip() override { helpInfoGroupCtr->HideTip(); }
  bool MayShowHelpTipBeforeEachShot() const override { return helpInfoGroupCtr->ShowInRoundStart(); }

  // ---- the balls that are left
  void ClearBallSlots() override { ballSlotMgr->ClearSlot(); }
  void FillBall(int slot, int ballId) override { ballSlotMgr->FillBall(slot, ballId); }
  void UpdateUI_FillBallColor(int curPlayId) override { ballSlotMgr->UpdateUI_FillBallColor(curPlayId); }
  void UpdateUI_LightColor(int slot) override { ballSlotMgr->UpdateUI_LightColor(slot); }

  // ---- the computer pulls the power bar
  void AI_Pull_Start() override { forceCtr->AI_Pull_Start(); }
  // Moves the bar at once and doesn't clamp `force`, which is a fraction from 0 to 1. Oppo_Pull
  // clamps its value and lets the bar follow smoothly.
  void AI_Pull(float force) override { forceCtr->AI_Pull(force); }

  // ---- the opponent uses the same controls
  void Oppo_Pull(float force) override { forceCtr->OnNetResponse(force); }
  void Oppo_OpenSpin() override { spinCtr->spinBigCtr->OnNetResponseShow(); }
  void Oppo_Spin(Vec2 point) override { spinCtr->spinBigCtr->OnNetResponse(point); }
  void Oppo_CloseSpin() override { spinCtr->spinBigCtr->OnNetResponseClose(); }
  void TurnWheel(float distance) override { fineAdjustCtr->UpdateChildrenPot(distance); }

  // ---- ball in hand
  void SetFreeBallHandVisible(bool visible, Vec2 pixel) override;
  // LateUpdate calls this in each frame while the hand is visible, so a position other than the
  // cue ball's lasts only until then.
  void SetFreeBallHandPos(Vec2 pixel) override;
  void SetMoveBallVisible(bool visible) override;
  // LateUpdate doesn't follow this icon. The caller has to pass a new pixel when the ball or the
  // camera moves, and also when the icon appears, because SetMoveBallVisible sets no position.
  void UpdateMoveBallPos(Vec2 pixel) override;

  // ---- texts
  void AddRuleTip(std::string_view text) override { playTip->AddTip(text); }
  void DismissRuleTips() override { playTip->DismissAll(); }
  // Such a text can be held back while a pot effect is showing. Rule tips go to `playTip`, for
  // which InitView sets no such condition.
  void AddTip(std::string_view text, Color color) override { matchTip->AddTip(text, color); }
  void ShowSelectPocket() override;
  void CloseSelectPocket() override;

  void UpdatePushOut(PushOut state, bool enabled) override { pushOutCtr->UpdateUI(state, enabled); }

  // ---- pots
  void OnChangeCue(bool isSelf, int cueId) override { potEffectView->OnChangeCue(isSelf, cueId); }
  void OnBallInHole(const pool::RoundState& state, int ballId, int holeId) override;
  void ShowPots(const pool::RoundState& state) override { potEffectView->ShowPots(state); }

  // ---- the opponent's connection
  void ShowWaitingOppo(float showTime) override { waitingOppoTipCtr->Show(showTime); }
  void HideWaitingOppo() override { waitingOppoTipCtr->Hide(); }
  void UpateUI_OppoNetStateCtr(int state, float leftTime) override;

  // ---- for the tutorial, which is shown in front of the HUD
  Signal<bool> onTutorialShot;  ///< the shot is over; true: the ball was potted
  Signal<> onTutorialExit;      ///< the player leaves the tutorial with the settings button
  void OnTutorialShot(bool potted) override { onTutorialShot(potted); }

  // With the spin disc open, the first call only closes the disc, and the next one opens the
  // dialog.
  void ShowLeaveDlg() override;
  void ShowResult() override;

 private:
  void PlaceAt(Node& icon, Vec2 pixel);  ///< `pixel`: a point of the drawing surface
};
