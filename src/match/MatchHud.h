#pragma once
#include <string_view>

#include "engine/base/Math.h"
#include "pool/RoundState.h"

/// The controls around the table, as the match calls them. This base class does nothing: it is for matches
/// without a HUD, for example in tests. Player ids: 0 is the player at this device, 1 the opponent. Points
/// are pixels of the drawing surface.
class MatchHud {
 public:
  virtual ~MatchHud() = default;

  // ---- the match
  virtual void _Reset() {}  ///< resets all controls for a new match
  virtual void Enter() {}   ///< shows the controls that this kind of match needs
  virtual void Exit() {}
  virtual void Set_TopUI_Invalid() {}  ///< neither player has the turn, as at the start and the end
  virtual void Set_TopUI_Valid() {}
  virtual void CloseMenu() {}                  ///< the match is over, so the player can't leave it any more
  virtual void SetGray(bool isGray) {}         ///< true: the player at this device can't use the controls now
  virtual void UpdateUI_View(int viewType) {}  ///< PlaySceneCtr::view_2d or view_3d

  // ---- the turn
  virtual void ResetControls() {}    ///< sets spin and power to 0
  virtual void ReleaseControls() {}  ///< sets the power to 0 and closes the spin disc
  /// Shows a cue in the power bar. `isSelf`: the cue of the player at this device, otherwise the opponent's.
  virtual void UpdateUI_CueIcon(bool isSelf) {}
  /// Called each step while a player aims. Shows the time left, which is in RunningData.
  virtual void UpdateUI_Role() {}
  virtual void ShowLeftTime(int seconds, bool isSelf) {}
  virtual void HideLeftTime() {}
  virtual void ShowHelpTip() {}
  virtual void HideHelpTip() {}
  /// Returns whether the next help tip may appear before each of the player's shots, except with ball in hand
  /// after a foul. Otherwise it may appear only when the turn has just passed from the opponent to the
  /// player.
  virtual bool MayShowHelpTipBeforeEachShot() const { return true; }

  // ---- the balls that are left: slots 0 to 6 are player 0's, 7 to 13 player 1's
  virtual void ClearBallSlots() {}
  virtual void FillBall(int slot, int ballId) {}  ///< `ballId` -1: empties the slot
  /// 8-ball: only the slots of the player in turn are bright.
  virtual void UpdateUI_FillBallColor(int curPlayId) {}
  virtual void UpdateUI_LightColor(int slot) {}  ///< 9-ball: only this slot is bright

  // ---- the computer pulls the power bar; `force`: fraction of full power
  virtual void AI_Pull_Start() {}
  virtual void AI_Pull(float force) {}

  // ---- online: the opponent uses the same controls
  virtual void Oppo_Pull(float force) {}
  virtual void Oppo_OpenSpin() {}
  virtual void Oppo_Spin(Vec2 point) {}  ///< -1 to 1, up is top spin
  virtual void Oppo_CloseSpin() {}
  virtual void TurnWheel(float distance) {}  ///< the fine-aim wheel; design units

  // ---- ball in hand
  /// The hand beside the cue ball shows that the player may move it.
  virtual void SetFreeBallHandVisible(bool visible, Vec2 pixel) {}
  virtual void SetFreeBallHandPos(Vec2 pixel) {}
  virtual void SetMoveBallVisible(bool visible) {}  ///< arrows around the ball while a player moves it
  virtual void UpdateMoveBallPos(Vec2 pixel) {}

  // ---- texts
  virtual void AddRuleTip(std::string_view text) {}  ///< a small banner; several are shown one by one
  virtual void DismissRuleTips() {}                  ///< removes all banners, because the next shot has begun
  virtual void AddTip(std::string_view text, Color color) {}  ///< a large, short text: "Your turn"
  virtual void ShowSelectPocket() {}                          ///< "Select target pocket", flashing
  virtual void CloseSelectPocket() {}

  // ---- 9-ball
  /// What the HUD shows. Running: "Push out", because the shooter has announced one. Offered: a button to
  /// announce it. MayGiveUp: after the opponent's push-out, a button to let the opponent shoot again.
  enum class PushOut { Hidden = -1, Running = 0, Offered = 1, MayGiveUp = 2 };
  virtual void UpdatePushOut(PushOut state, bool enabled) {}  ///< `enabled`: the button can be pressed

  // ---- pots and their praise
  virtual void OnChangeCue(bool isSelf, int cueId) {}  ///< each cue has its own effects for pots
  /// Called when a ball falls into a pocket.
  virtual void OnBallInHole(const pool::RoundState& state, int ballId, int holeId) {}
  /// Shows praise for a shot that has potted a ball without a foul. `state` says what was special about it:
  /// nInOne, combineShot, bankShot, combo.
  virtual void ShowPots(const pool::RoundState& state) {}

  // ---- online: the opponent's connection. Times are seconds
  virtual void ShowWaitingOppo(float showTime) {}  ///< the opponent is away, and the match waits
  virtual void HideWaitingOppo() {}
  static constexpr int kConnected = 1, kReconnecting = 2, kOffline = 3;
  /// `state`: kConnected, kReconnecting or kOffline. `leftTime`: how long the match still waits for the
  /// opponent.
  virtual void UpateUI_OppoNetStateCtr(int state, float leftTime) {}

  virtual void OnTutorialShot(bool potted) {}  ///< true: the tutorial continues; false: repeats its last step
  virtual void ShowLeaveDlg() {}  ///< asks whether to leave the match, or only closes an open spin disc
  virtual void ShowResult() {}    ///< an offline match has ended; RunningData has the winner and the score
};
