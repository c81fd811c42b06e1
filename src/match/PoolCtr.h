#pragma once
#include "match/LessonTable.h"
#include "match/Match.h"

/// Runs a match: racks the balls and begins, takes the shooter's orders, and does what the rule decides.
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
  void OnResume();      ///< the player was away: an online match went on meanwhile
  void ResumeOnline();  ///< after PrepareStartGame: goes on from NetData::resume_SyncData
  /// Who hears of the match from now on; null: nobody.
  void SetHud(MatchHud* hud);

  // ---- questions
  bool CanLocalSwitchView() const;
  bool CueVisible() const { return aim.shown; }
  float GetAimAngle() const { return aim.angle; }
  /// An online match is over and shows its result in a moment: nobody can leave it any more.
  bool IsResultComing() const { return IsNet() && IsGameEndState(); }

  // ---- what the shooter does, by way of PlaySceneCtr. Points and ways are pixels; force is a part of full
  // power.
  void OnPlayDragPanel_TouchDown(Vec2 point) { tableTouch.Down(point); }
  void OnPlayDragPanel_TouchUp(Vec2 point) { tableTouch.Up(point); }
  void OnPlayDragPanel_Drag(Vec2 delta) { tableTouch.Drag(delta); }
  void OnPlayDragPanel_QuickTap(Vec2 point) { tableTouch.QuickTap(point); }
  bool FineAdjustCueDir(Vec2 delta) { return tableTouch.FineAdjustCueDir(delta); }
  bool PullCue(float force);
  /// The cue stands drawn back by that much. The power bar says so each step, whoever pulls.
  void OnNetResponse_PullCue(float force) { aim.pull = force; }
  void AdjustSpin(float x, float y);
  void Shoot(float force);
  void OnReplayShoot();  ///< the last shot once more, from where its balls lay
  void OnPushOut();
  void OnGiveUp();
  void ChangeCue();  ///< the player took another cue

  LessonTable lesson{*this};

 private:
  // ---- PoolAIHost: what the computer opponent asks and does
  int GetAITargetPocketId() const override { return IsComputerTurn() ? pocketCall.Called() : -1; }
  bool IsAIFreeBall() const override { return IsBallInHand(); }
  bool isTargetPocketPicking() const override { return pocketCall.IsTargetPocketPicking(); }
  void AI_PushOut() override;
  void AI_GiveUp() override;

  // ---- RuleListener: in the middle of the table's step
  void OnPotBall(pool::PoolBall& ball) override;
  void OnRoundOver() override;
  void ConfirmCamp() override;
  void SwitchPlayer() override;
  void OnContinueTurn() override;
  void OnWin(int playId) override;
  void Tip(int tipId, int playId) override;

  bool Playing() const;
  void SetListener(MatchListener* peer);
  void Prepare();
  void Rack();
  void RackMatch();
  void Lay();
  void _Reset();
  void Openning();
  void RoundOver(bool goesOn = false);  ///< true: the same player shoots again
  void EndOffline();

  int m_LastBreakingPlayId = 0;
};
