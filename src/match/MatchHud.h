#pragma once
#include <string_view>

#include "engine/base/Math.h"
#include "pool/RoundState.h"

/// What the match tells the controls around the table. Without a HUD (fast matches, the menu's background)
/// all of it goes nowhere. Player ids: 0 is this device's player, 1 the other one. Points are pixels of the
/// drawing surface.
class MatchHud {
 public:
  virtual ~MatchHud() = default;

  // ---- the match
  virtual void _Reset() {}  ///< a new rack: every control back to rest
  virtual void Enter() {}   ///< shows what this kind of match needs
  virtual void Exit() {}
  virtual void Set_TopUI_Invalid() {}  ///< nobody's turn: opening, reconnecting
  virtual void Set_TopUI_Valid() {}
  virtual void CloseMenu() {}                  ///< it is over: there is nothing to leave any more
  virtual void SetGray(bool isGray) {}         ///< input is not for this player now
  virtual void UpdateUI_View(int viewType) {}  ///< PlaySceneCtr::view_2d or view_3d

  // ---- the turn
  virtual void ResetControls() {}                ///< spin point and power back to nothing
  virtual void ReleaseControls() {}              ///< nobody holds power bar or spin disc any more
  virtual void UpdateUI_CueIcon(bool isSelf) {}  ///< whose cue lies in the power bar
  virtual void UpdateUI_Role() {}                ///< each step of an aim: RunningData has the time left
  virtual void ShowLeftTime(int seconds, bool isSelf) {}
  virtual void HideLeftTime() {}
  virtual void ShowHelpTip() {}
  virtual void HideHelpTip() {}
  virtual bool HelpTipInRoundStart() const { return true; }  ///< else it comes when the turn passes

  // ---- the balls that are left: slots 0 to 6 are player 0's, 7 to 13 player 1's
  virtual void ClearBallSlots() {}
  virtual void FillBall(int slot, int ballId) {}  ///< -1: an empty one
  virtual void UpdateUI_FillBallColor(int curPlayId) {
  }                                              ///< 8-ball: only the slots of the player in turn are bright
  virtual void UpdateUI_LightColor(int slot) {}  ///< 9-ball: only this one is

  // ---- the computer pulls the power bar: parts of full power
  virtual void AI_Pull_Start() {}
  virtual void AI_Pull(float force) {}

  // ---- online: the other player's hands on the same controls
  virtual void Oppo_Pull(float force) {}
  virtual void Oppo_OpenSpin() {}
  virtual void Oppo_Spin(Vec2 point) {}  ///< -1 to 1, up is top spin
  virtual void Oppo_CloseSpin() {}
  virtual void TurnWheel(float way) {}  ///< design units

  // ---- ball in hand
  virtual void SetFreeBallHandVisible(bool visible, Vec2 pixel) {}  ///< "take me": over the waiting cue ball
  virtual void SetFreeBallHandPos(Vec2 pixel) {}
  virtual void SetMoveBallVisible(bool visible) {}  ///< arrows around the ball that is being placed
  virtual void UpdateMoveBallPos(Vec2 pixel) {}

  // ---- words
  virtual void AddRuleTip(std::string_view text) {}  ///< the banner of the rules, queued
  virtual void SettleRuleTips() {}  ///< the next shot has begun: those about the last are over
  virtual void AddTip(std::string_view text, Color color) {}  ///< large and short: "Your turn"
  virtual void ShowSelectPocket() {}  ///< "Select target pocket", flashing for 5 s unless it already does
  virtual void CloseSelectPocket() {}

  // ---- 9-ball
  enum class PushOut { Hidden = -1, Running = 0, Offered = 1, MayGiveUp = 2 };
  virtual void UpdatePushOut(PushOut state, bool enabled) {}

  // ---- pots and their praise
  virtual void OnChangeCue(bool isSelf, int cueId) {}  ///< each cue has effects of its own
  virtual void OnBallInHole(const pool::RoundState& state, int ballId, int holeId) {
  }  ///< it has fallen just now
  /// A clean shot is over and its player goes on: nInOne, combineShot, bankShot and combo say what it was.
  virtual void ShowPots(const pool::RoundState& state) {}

  // ---- online: the opponent's line. Seconds
  virtual void ShowWaitingOppo(float showTime) {}  ///< the match waits for an answer
  virtual void HideWaitingOppo() {}
  static constexpr int kConnected = 1, kReconnecting = 2, kOffline = 3;
  virtual void UpateUI_OppoNetStateCtr(int state, float leftTime) {}  ///< until the match is given up

  virtual void OnTutorialShot(bool potted) {}  ///< the lesson goes on, or its last step again
  virtual void ShowLeaveDlg() {}               ///< the back key, with nothing open
  virtual void ShowResult() {}  ///< an offline match has ended: RunningData has winner and score
};
