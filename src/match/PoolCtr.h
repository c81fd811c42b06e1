#pragma once
#include <memory>
#include <vector>

#include "core/state/StateMachine.h"
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"
#include "match/ComputerTurn.h"
#include "match/MatchHud.h"
#include "match/PocketPickCtr.h"
#include "pool/PoolAIBase.h"
#include "pool/PoolTable.h"
#include "pool/VSRule.h"

class CameraSF;
class PlaySceneCtr;
class PoolData;
class TableView;

/// Runs a match: whose turn it is, how the shooter aims, what the rule decides, and what of it is seen on the
/// table.
///
///   aim (the shot clock runs) -> running (the table is stepped) -> the rule decides -> aim ... -> game end
///
/// Player 0 sits at this device; 1 is the computer, a friend at the same screen, or somebody online. Angles
/// are degrees as the table knows them: 0 along the long side, 90 toward the near rail.
class PoolCtr : public Component,
                public pool::RuleListener,
                public pool::PoolAIHost,
                public pool::PoolContext {
 public:
  FIELDS(Component, playSceneCtr, tableView, pocketPickCtr, ballMoveBox)

  static constexpr float cueLength = 145;          ///< scene units
  static constexpr float cuePullMaxDistance = 20;  ///< at full power

  Ref<PlaySceneCtr> playSceneCtr;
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
  /// Gets all calls from the next match on; null: nobody.
  void SetHud(MatchHud* hud);
  /// Both sides are played by the computer, without pauses: for tests.
  bool selfPlaying = false;

  // ---- questions
  bool IsNet() const override;
  bool IsVs() const;  ///< against the computer or somebody online, not a friend at the same screen
  bool IsTutorial() const;
  bool IsComputerTurn() const;
  bool IsSelfTurn() const { return State().IsSelfRound(); }
  int CurPlayId() const { return State().currentPlayer; }
  pool::RoundState& State() { return m_PoolTable.roundstate; }
  const pool::RoundState& State() const { return m_PoolTable.roundstate; }
  pool::PoolTable& M_PoolTable() { return m_PoolTable; }
  pool::VSRule* M_PoolRule() { return m_PoolRule.get(); }
  bool IsFreeBall() const { return State().isFreeBall; }
  bool IsShowBreakOffArea() const { return State().campstate == pool::PoolRule::CAMP_STATE_BREAKOFF; }
  bool IsCampConfirmed() const { return State().campstate >= pool::PoolRule::CAMP_STATE_SOLIDE_COLOR; }
  bool IsWaittingState() const;  ///< somebody aims
  bool IsRunningState() const;   ///< the balls run
  bool IsGameEndState() const;
  /// Does the HUD's input count now? Only while this device's player aims.
  bool CanResponsePlayUIEvent() const;
  bool CanLocalSwitchView() const;
  /// As CanResponsePlayUIEvent, and no pocket is still to be called; says so when one is.
  bool CanAjustCueDir();
  bool CanAjustCueDir3D();
  bool CueVisible() const { return cueShown; }
  float GetAimAngle() const { return aimAngle; }
  float GetSpinX() const { return spx; }
  float GetSpinY() const { return spy; }                   ///< positive: back spin
  int AimTargetBallId() const { return aimTargetBallId; }  ///< first ball on the aim line, -1: none
  int SelfLeftBalls() const { return int(selfLeftBalls.size()); }
  Vec3 CueBall() const;  ///< its centre in the scene
  Vec2 CueBallPixel() const;

  // ---- what the shooter does, by way of PlaySceneCtr. Points and ways are pixels; force is a part of full
  // power.
  void OnPlayDragPanel_TouchDown(Vec2 point);
  void OnPlayDragPanel_TouchUp(Vec2 point);
  void OnPlayDragPanel_Drag(Vec2 delta);
  void OnPlayDragPanel_QuickTap(Vec2 point);
  void OnPlayDragPanel_OnFling(Vec2 velocity);
  bool FineAdjustCueDir(Vec2 delta);
  bool PullCue(float force);
  /// The cue stands drawn back by that much. The power bar says so each step, whoever pulls.
  void OnNetResponse_PullCue(float force);
  void AdjustSpin(float x, float y);
  void CloseAdjustSpin(float x, float y) {}
  void Shoot(float force);
  void OnPushOut();
  void OnGiveUp();
  void ChangeView();  ///< the view was switched
  void ChangeCue();   ///< the player took another cue
  void SetAimAngle(float degrees);

 private:
  friend class ComputerTurn;
  friend struct MatchStates;
  using MatchState = ::State<PoolCtr>;

  // ---- RuleListener
  void OnPotBall(pool::PoolBall& ball) override;
  void OnRoundOver() override {}
  void ConfirmCamp() override;
  void SwitchPlayer() override;
  void OnWin(int playId) override;
  void Tip(int tipId, int playId) override;
  void OnContinueTurn() override;
  // ---- PoolAIHost
  int GetAITargetPocketId() const override;
  bool IsAIFreeBall() const override { return IsFreeBall() || IsShowBreakOffArea(); }
  bool isTargetPocketPicking() const override { return targetPocketPicking; }
  void AI_PushOut() override;
  void AI_GiveUp() override;
  // ---- PoolContext
  void PlaySound(int clip, float volume) override;
  void Log(pool::LogLevel level, std::string_view text) override;

  void Prepare();
  void _Reset();
  void Openning();
  void ChangeState(MatchState* state) { m_StateMachine.ChangeState(state); }

  // ---- the turn
  void EnterAim();
  void HandleRoundTime(float dt);
  float GetRoundLeftTime() const;
  void ShowTurnTips();
  void HandleUIGray();
  void ShowBallLight();
  void UpdateBallSlot();
  void UpdateLeftBalls();
  void HandleTargetPocketPick();
  void PickTargetPocket(int id);
  void CheckShowPushOut();
  void _OnGiveUp();

  // ---- cue and guide
  void ShowCue();
  void HideCue();
  void TowCue();
  void PlaceCue();
  void LiftCue();
  void UpdateAimTarget();
  float GetCueSensitive() const;
  int CueId(bool isSelf) const;
  int CueLevel(bool isSelf) const;
  void _shoot(int cueId, float strength);
  void RunBalls();

  // ---- ball in hand
  void ShowFreeBall();
  void MoveBall();
  void ShowBreakOffAreaAnimation();

  // ---- what is seen
  void ShowBalls();
  void FollowBalls(float dt);

  MatchHud nobody_;
  MatchHud* hud_ = &nobody_;

  pool::PoolTable m_PoolTable;
  std::unique_ptr<pool::VSRule> m_PoolRule;
  std::unique_ptr<pool::PoolAIBase> m_PoolAI;
  ComputerTurn computer_{*this};
  StateMachine<PoolCtr> m_StateMachine;

  int m_LastBreakingPlayId = 0, m_LastPlayId = -1;
  bool isNeedHideCue = false;  // after the first turn of a rack, the break waits for a touch of the cue ball
  bool tipTimed = false;

  float aimAngle = 0, spx = 0, spy = 0;
  float pull = 0;  // part of full power that the cue is drawn back
  float tilt = 0;  // degrees that the butt is raised over cushions and balls
  bool cueShown = false;
  Vec3 cueBallBefore{0};
  int aimTargetBallId = -1;

  bool targetPocketPicking = false;      // the shooter still has to call a pocket
  bool needShowTargetPocketTip = false;  // and it is this device's player
  std::vector<int> selfLeftBalls, oppoLeftBalls;

  bool isSelectedCueBall = false;  // in the player's hand
  bool isPlayDragPanelTouchDown = false;
  Vec2 touchPos{0}, dragPos{0};
  Tween areaTweener;
  Vec3 followPoint{0};
  double lightsSince_ = 0;
  unsigned lit_ = 0;  // bit for each ball that may be played
};
