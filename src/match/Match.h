#pragma once
#include <memory>

#include "core/state/StateMachine.h"
#include "engine/scene/Component.h"
#include "match/BallsLeft.h"
#include "match/CueAim.h"
#include "match/MatchDisplay.h"
#include "match/MatchHud.h"
#include "match/MatchListener.h"
#include "match/PocketCall.h"
#include "match/PocketPickCtr.h"
#include "match/TableTouch.h"
#include "match/Turn.h"
#include "match/table/TableView.h"
#include "pool/PoolAIBase.h"
#include "pool/PoolTable.h"
#include "pool/VSRule.h"

class CameraSF;
class OnlineMatch;
class PlaySceneCtr;
class PoolCtr;

/// What all parts of a match share: the table, the turn, the match's state, the HUD and the listener. PoolCtr
/// derives from this class, and begins and ends the match. The parts below (Turn, TableTouch and others) do
/// the rest. They get a Match, not a PoolCtr.
///
/// Player 0 is the player at this device. Player 1 is the computer, a friend at the same device, or an online
/// opponent. Angles are degrees: 0 along the table, 90 toward the lower rail of the 2D view.
class Match : public Component, public pool::PoolContext {
 public:
  FIELDS(Component, tableView, pocketPickCtr, ballMoveBox)

  Ref<PlaySceneCtr> playSceneCtr;  ///< set by PlaySceneCtr; null: there are no cameras
  Ref<TableView> tableView;
  Ref<PocketPickCtr> pocketPickCtr;
  Ref<Node> ballMoveBox;  ///< touch area of the ball in hand, for the 2D view

  ~Match() override;

  // ---- what kind of match
  bool IsNet() const override;
  bool IsVs() const;  ///< against the computer or an online opponent, not a friend at the same device
  bool IsTutorial() const;
  bool computerPlaysBoth = false;  ///< the computer plays for both players, without pauses: for tests

  // ---- the table
  pool::PoolTable& M_PoolTable() { return m_PoolTable; }
  const pool::PoolTable& M_PoolTable() const { return m_PoolTable; }
  pool::RoundState& GameRoundState() { return m_PoolTable.roundstate; }
  const pool::RoundState& GameRoundState() const { return m_PoolTable.roundstate; }
  pool::VSRule* M_PoolRule() { return m_PoolRule.get(); }
  pool::PoolAIBase& Computer() { return *m_PoolAI; }  ///< chooses the computer's shots
  bool IsFreeBall() const { return GameRoundState().isFreeBall; }
  bool IsShowBreakOffArea() const;  ///< this is the break: the cue ball may be placed behind the head string
  /// Returns whether the shooter may place the cue ball.
  bool IsBallInHand() const { return IsFreeBall() || IsShowBreakOffArea(); }
  bool IsCampConfirmed() const;  ///< it is decided who plays solids and who stripes
  Vec3 CueBall() const;          ///< centre of the cue ball in the scene
  Vec2 CueBallPixel() const;
  CameraSF* OrbitCamera() const;  ///< the camera of the 3D view; null in the 2D view
  void PointCue(float degrees);   ///< turns the cue, and in the 3D view the camera with it

  // ---- whose turn
  int CurPlayId() const { return GameRoundState().currentPlayer; }
  bool IsSelfTurn() const { return GameRoundState().IsSelfRound(); }  ///< player 0 has the turn
  bool IsComputerTurn() const;
  bool IsLocalPlayerTurn() const;  ///< a person at this device has the turn, not the computer
  int CueId(bool isSelf) const;
  int CueLevel(bool isSelf) const;  ///< 0 for the opponent's cue
  /// Returns whether the HUD's input counts now. This is only so while a person at this device aims.
  bool CanResponsePlayUIEvent() const { return IsLocalPlayerTurn() && IsWaittingState(); }
  /// Returns whether the player may aim now. If a pocket must be called first, asks the player to call it and
  /// returns false.
  bool CanAjustCueDir();

  // ---- the match's state, one of MatchStates
  void ChangeState(State<PoolCtr>* state) { m_StateMachine.ChangeState(state); }
  bool IsWaittingState() const;  ///< a player aims
  bool IsRunningState() const;   ///< the balls run
  bool IsGameEndState() const;
  bool IsPrepareState() const;             ///< online: both games get ready for the next shot
  bool IsWaitingRoundResultState() const;  ///< online: the server compares both games' results of the shot
  bool IsReloginState() const;             ///< online: the match is paused while the game logs in again

  // ---- HUD, listener, sounds
  MatchHud& Hud() { return *hud_; }
  MatchListener& Listener() { return *listener_; }
  /// Shows what was special about a shot that has potted a ball, unless the shot has lost the match.
  void PraiseShot();
  void PlaySound(int clip, float volume) override;  ///< silent while the computer plays for both
  void Log(pool::LogLevel level, std::string_view text) override;

  // ---- the match's parts
  CueAim aim;
  float spx = 0, spy = 0;  ///< where the tip will hit the cue ball, -1 to 1; positive y: back spin
  Turn turn{*this};
  PocketCall pocketCall{*this};
  BallsLeft ballsLeft{*this};
  TableTouch tableTouch{*this};
  MatchDisplay display{*this};
  OnlineMatch& Online() { return *online_; }

 protected:
  Match();

  pool::PoolTable m_PoolTable;
  std::unique_ptr<pool::VSRule> m_PoolRule;
  std::unique_ptr<pool::PoolAIBase> m_PoolAI;
  StateMachine<PoolCtr> m_StateMachine;
  std::unique_ptr<OnlineMatch> online_;

  MatchHud noHud_;
  MatchHud* hud_ = &noHud_;
  MatchListener noListener_;
  MatchListener* listener_ = &noListener_;
};
