#pragma once
#include "match/LessonTable.h"
#include "match/Match.h"

/// Runs a match: racks the balls, starts the first turn, handles the shooter's input, and does what the rule
/// decides.
///
///   aim (the shot clock runs) -> running (the table is stepped) -> the rule decides -> aim ... -> game end
class PoolCtr : public Match, public pool::RuleListener, public pool::PoolAIHost {
 public:
  void Create() override;
  void Update(float dt) override;
  void LateUpdate(float dt) override;

  // ---- the match
  void PrepareStartGame();  ///< racks the balls for PoolData's pool type
  void StartGame();         ///< the first turn begins
  void Rematch();           ///< racks again; the other player breaks
  void ExitPlayScene();
  void OnResume();      ///< call when the player returns to an online match, which has continued meanwhile
  void ResumeOnline();  ///< call after PrepareStartGame: continues from NetData::resume_SyncData
  /// Sets the HUD of the match; null: none.
  void SetHud(MatchHud* hud);

  // ---- state
  bool CanLocalSwitchView() const;  ///< whether the player may now switch between the 2D and the 3D view
  bool CueVisible() const { return aim.shown; }
  float GetAimAngle() const { return aim.angle; }
  /// Returns whether an online match is over and will soon show its result. The player can't leave such a
  /// match any more.
  bool IsResultComing() const { return IsNet() && IsGameEndState(); }

  // ---- the shooter's input, from PlaySceneCtr. Points and distances are pixels, forces are fractions of
  // full power.
  void OnPlayDragPanel_TouchDown(Vec2 point) { tableTouch.Down(point); }
  void OnPlayDragPanel_TouchUp(Vec2 point) { tableTouch.Up(point); }
  void OnPlayDragPanel_Drag(Vec2 delta) { tableTouch.Drag(delta); }
  void OnPlayDragPanel_QuickTap(Vec2 point) { tableTouch.QuickTap(point); }
  bool FineAdjustCueDir(Vec2 delta) { return tableTouch.FineAdjustCueDir(delta); }
  bool PullCue(float force);
  /// Sets how far the cue is pulled. The power bar calls this each step, for both players.
  void OnNetResponse_PullCue(float force) { aim.pull = force; }
  void AdjustSpin(float x, float y);
  void Shoot(float force);
  /// Repeats the last shot, with the balls where they were before it. Online, a recent shot of this game is
  /// also sent to the opponent again. For the script command `replay`.
  void OnReplayShoot();
  void OnPushOut();  ///< 9-ball: announces a push-out
  void OnGiveUp();   ///< 9-ball: after a push-out, lets the opponent shoot again
  void ChangeCue();  ///< call when the player has chosen another cue

  LessonTable lesson{*this};

 private:
  // ---- PoolAIHost: called by the computer opponent
  int GetAITargetPocketId() const override { return IsComputerTurn() ? pocketCall.CalledPocket() : -1; }
  bool IsAIFreeBall() const override { return IsBallInHand(); }
  bool isTargetPocketPicking() const override { return pocketCall.IsTargetPocketPicking(); }
  void AI_PushOut() override;
  void AI_GiveUp() override;

  // ---- RuleListener: called by the rule
  void OnPotBall(pool::PoolBall& ball) override;
  void OnRoundOver() override;
  void ConfirmCamp() override;
  void SwitchPlayer() override;
  void OnContinueTurn() override;
  void OnWin(int playId) override;
  void Tip(int tipId, int playId) override;

  bool IsPlaying() const;  ///< false in the menu and while the game is paused
  void SetListener(MatchListener* listener);
  void Prepare();  ///< creates the rule and the computer opponent for the pool type
  void RackForMenu();
  void RackForMatch();
  void ResetTable();  ///< puts the balls at their first positions
  void _Reset();      ///< racks the balls, and resets everything that belongs to the last match
  void Openning();    ///< shows the cue, and prepares the HUD for the first turn
  void RoundOver(bool sameShooter = false);  ///< true: the same player shoots again
  void EndOffline();

  int m_LastBreakingPlayId = 0;  ///< who breaks in this match: Var::SELF or OPPO
};
