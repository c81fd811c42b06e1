#pragma once
#include <memory>

#include "core/state/StateMachine.h"
#include "engine/scene/Component.h"
#include "match/ComputerTurn.h"
#include "match/CueAim.h"
#include "match/LessonTable.h"
#include "match/MatchHud.h"
#include "match/MatchPeer.h"
#include "match/PocketPickCtr.h"
#include "match/TableShow.h"
#include "match/TableTouch.h"
#include "match/table/TableView.h"
#include "pool/PoolAIBase.h"
#include "pool/PoolTable.h"
#include "pool/VSRule.h"

class CameraSF;
class OnlineMatch;
class PlaySceneCtr;

/// Runs a match: whose turn it is, how the shooter aims, and what the rule decides.
///
///   aim (the shot clock runs) -> running (the table is stepped) -> the rule decides -> aim ... -> game end
///
/// Player 0 sits at this device; 1 is the computer, a friend at the same screen, or somebody online. Angles
/// are degrees: 0 along the table, 90 toward the rail that is near in the 2D view.
class PoolCtr : public Component,
                public pool::RuleListener,
                public pool::PoolAIHost,
                public pool::PoolContext {
 public:
  FIELDS(Component, tableView, pocketPickCtr, ballMoveBox)

  Ref<PlaySceneCtr> playSceneCtr;  ///< sets itself; without one nothing is looked at
  Ref<TableView> tableView;
  Ref<PocketPickCtr> pocketPickCtr;
  Ref<Node> ballMoveBox;  ///< a touch on it takes the cue ball in hand

  PoolCtr();
  ~PoolCtr() override;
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
  OnlineMatch& Online() { return *online_; }
  /// Who hears of the match from now on; null: nobody.
  void SetHud(MatchHud* hud);
  MatchHud& Hud() { return *hud_; }
  /// Who hears of all that is done here with cue and ball; null: nobody.
  void SetPeer(MatchPeer* peer);
  MatchPeer& Peer() { return *peer_; }
  /// The computer plays both sides, without a pause: for tests.
  bool selfPlaying = false;

  // ---- questions
  bool IsNet() const override;
  bool IsVs() const;  ///< against the computer or somebody online, not a friend at the same screen
  bool IsTutorial() const;
  bool IsComputerTurn() const;
  bool IsSelfTurn() const { return GameRoundState().IsSelfRound(); }
  bool IsOwnTurn() const;  ///< of a person at this device
  int CurPlayId() const { return GameRoundState().currentPlayer; }
  pool::RoundState& GameRoundState() { return m_PoolTable.roundstate; }
  const pool::RoundState& GameRoundState() const { return m_PoolTable.roundstate; }
  pool::PoolTable& M_PoolTable() { return m_PoolTable; }
  const pool::PoolTable& M_PoolTable() const { return m_PoolTable; }
  pool::PoolAIBase& Computer() { return *m_PoolAI; }  ///< the opponent's mind
  pool::VSRule* M_PoolRule() { return m_PoolRule.get(); }
  bool IsFreeBall() const { return GameRoundState().isFreeBall; }
  bool IsShowBreakOffArea() const {
    return GameRoundState().campstate == pool::PoolRule::CAMP_STATE_BREAKOFF;
  }
  bool IsCampConfirmed() const {
    return GameRoundState().campstate >= pool::PoolRule::CAMP_STATE_SOLIDE_COLOR;
  }
  bool IsWaittingState() const;  ///< somebody aims
  bool IsRunningState() const;   ///< the balls run
  bool IsGameEndState() const;
  bool IsPrepareState() const;
  bool IsWaitingRoundResultState() const;
  bool IsReloginState() const;
  /// An online match is over and shows its result in a moment: nobody can leave it any more.
  bool IsResultComing() const { return IsNet() && IsGameEndState(); }
  /// Does the HUD's input count now? Only while a player at this device aims.
  bool CanResponsePlayUIEvent() const;
  /// The same, and no pocket is still to be called; tells the player when one is.
  bool CanAjustCueDir();
  bool CanLocalSwitchView() const;
  bool IsTargetPocketPicking() const { return targetPocketPicking; }
  bool CueVisible() const { return aim.shown; }
  int CueId(bool isSelf) const;
  int CueLevel(bool isSelf) const;
  CameraSF* Orbit() const;  ///< the camera of the 3D view; null in the 2D view
  float GetAimAngle() const { return aim.angle; }
  int AimTargetBallId() const { return aim.targetBall; }  ///< first ball on the aim line, -1: none
  Vec3 CueBall() const;                                   ///< its centre in the scene
  Vec2 CueBallPixel() const;

  // ---- what the shooter does, by way of PlaySceneCtr. Points and ways are pixels; force is a part of full
  // power.
  void OnPlayDragPanel_TouchDown(Vec2 point) { tableTouch.Down(point); }
  void OnPlayDragPanel_TouchUp(Vec2 point) { tableTouch.Up(point); }
  void OnPlayDragPanel_Drag(Vec2 delta) { tableTouch.Drag(delta); }
  void OnPlayDragPanel_QuickTap(Vec2 point) { tableTouch.QuickTap(point); }
  void OnPlayDragPanel_OnFling(Vec2 velocity) {}  ///< the orbit camera knows no momentum
  void AdjustCueDir(Vec2 touchPos, Vec2 delta);
  void QuickAjustCueDir(Vec2 point);
  bool FineAdjustCueDir(Vec2 delta);
  bool PullCue(float force);
  /// The cue stands drawn back by that much. The power bar says so each step, whoever pulls.
  void OnNetResponse_PullCue(float force) { aim.pull = force; }
  void AdjustSpin(float x, float y);
  void Shoot(float force);
  /// A stroke as the table takes it: see PoolTable::click.
  struct Shot {
    float strength = 0, spx = 0, spy = 0, angle = 0;
  };
  /// Every shot begins here, whoever plays it. One that is struck once more, or that comes from the other
  /// side, is not new: it is told to nobody and counts for nothing.
  void Strike(const Shot& shot, bool isNew = true);
  void OnReplayShoot();  ///< the last shot once more, from where its balls lay
  void PickTargetPocket(int id);
  void OnPushOut();
  void OnGiveUp();
  void ChangeCue();  ///< the player took another cue

  // ---- what the other player has done, who is told nothing of it
  void MarkTargetPocket(int id);
  void TakePushOut();

  void PlaySound(int clip, float volume) override;  ///< of the table; silent while it plays itself

  // ---- its parts
  CueAim aim;
  float spx = 0, spy = 0;  ///< where the tip will hit; positive y: back spin
  TableTouch tableTouch{*this};
  TableShow show{*this};
  LessonTable lesson{*this};

 private:
  // The match's own parts.
  friend class ComputerTurn;
  friend class MatchRelogin;
  friend class OnlineMatch;
  friend struct MatchStates;

  // ---- RuleListener: in the middle of the table's step
  void OnPotBall(pool::PoolBall& ball) override;
  void OnRoundOver() override;
  void ConfirmCamp() override;
  void SwitchPlayer() override;
  void OnContinueTurn() override;
  void OnWin(int playId) override;
  void Tip(int tipId, int playId) override;
  // ---- PoolAIHost
  int GetAITargetPocketId() const override;
  bool IsAIFreeBall() const override { return IsFreeBall() || IsShowBreakOffArea(); }
  bool isTargetPocketPicking() const override { return targetPocketPicking; }
  void AI_PushOut() override;
  void AI_GiveUp() override;
  // ---- PoolContext
  void Log(pool::LogLevel level, std::string_view text) override;

  bool Playing() const;
  void Prepare();
  void Rack();
  void RackMatch();
  void Lay();
  void _Reset();
  void Openning();

  // ---- the turn
  void EnterAim();
  void StepAim(float dt);
  void HandleRoundTime(float dt);
  float StartRoundTime();  ///< a whole turn, or what is left of one
  void ShowTurnTips();
  void ShowBallLight();
  void UpdateBallSlot();
  unsigned LeftBalls(int player) const;
  void HandleTargetPocketPick();
  int& TargetPocket() const;
  void CheckShowPushOut();
  void StartRunning();
  void CountShot();
  void RoundOver(bool goesOn = false);  ///< true: the same player shoots again
  void SetWinner(int playId);
  void Praise();
  void EnterGameEnd();
  void ChangeState(State<PoolCtr>* state);

  float GetCueSensitive() const;

  MatchHud nobody_;
  MatchHud* hud_ = &nobody_;
  MatchPeer alone_;
  MatchPeer* peer_ = &alone_;

  pool::PoolTable m_PoolTable;
  std::unique_ptr<pool::VSRule> m_PoolRule;
  std::unique_ptr<pool::PoolAIBase> m_PoolAI;
  ComputerTurn computer_{*this};
  std::unique_ptr<OnlineMatch> online_;
  StateMachine<PoolCtr> m_StateMachine;

  int m_LastBreakingPlayId = 0, m_LastPlayId = -1;
  int64_t countedAt_ = 0;  // Unix ms: until then the time of this turn has been counted
  bool tipTimed = false;   // the countdown was shown in this turn
  bool isNewShot = false;  // struck here, and not yet counted

  bool targetPocketPicking = false;      // the shooter still has to call a pocket
  bool needShowTargetPocketTip = false;  // and it is a player at this device
};
