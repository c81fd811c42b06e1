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

/// A match as its parts know it: what lies on the table, whose turn it is, what the match is doing, and who
/// hears of it. PoolCtr begins and ends it; whatever else happens in it is done by its parts, and each of
/// them gets no more than this.
///
/// Player 0 sits at this device; 1 is the computer, a friend at the same screen, or somebody online. Angles
/// are degrees: 0 along the table, 90 toward the rail that is near in the 2D view.
class Match : public Component, public pool::PoolContext {
 public:
  FIELDS(Component, tableView, pocketPickCtr, ballMoveBox)

  Ref<PlaySceneCtr> playSceneCtr;  ///< sets itself; without one nothing is looked at
  Ref<TableView> tableView;
  Ref<PocketPickCtr> pocketPickCtr;
  Ref<Node> ballMoveBox;  ///< in the 2D view a touch on it takes the cue ball in hand

  ~Match() override;

  // ---- what kind of match
  bool IsNet() const override;
  bool IsVs() const;  ///< against the computer or somebody online, not a friend at the same screen
  bool IsTutorial() const;
  bool computerPlaysBoth = false;  ///< the computer plays both sides, without a pause: for tests

  // ---- the table
  pool::PoolTable& M_PoolTable() { return m_PoolTable; }
  const pool::PoolTable& M_PoolTable() const { return m_PoolTable; }
  pool::RoundState& GameRoundState() { return m_PoolTable.roundstate; }
  const pool::RoundState& GameRoundState() const { return m_PoolTable.roundstate; }
  pool::VSRule* M_PoolRule() { return m_PoolRule.get(); }
  pool::PoolAIBase& Computer() { return *m_PoolAI; }  ///< the opponent's mind
  bool IsFreeBall() const { return GameRoundState().isFreeBall; }
  bool IsShowBreakOffArea() const;
  bool IsBallInHand() const { return IsFreeBall() || IsShowBreakOffArea(); }  ///< the shooter may place it
  bool IsCampConfirmed() const;                                               ///< solids or stripes
  Vec3 CueBall() const;                                                       ///< its centre in the scene
  Vec2 CueBallPixel() const;
  CameraSF* Orbit() const;       ///< the camera of the 3D view; null in the 2D view
  void PointCue(float degrees);  ///< behind it the view is the aim, and turns along

  // ---- whose turn
  int CurPlayId() const { return GameRoundState().currentPlayer; }
  bool IsSelfTurn() const { return GameRoundState().IsSelfRound(); }
  bool IsComputerTurn() const;
  bool IsOwnTurn() const;  ///< of a person at this device
  int CueId(bool isSelf) const;
  int CueLevel(bool isSelf) const;
  /// Does the HUD's input count now? Only while a player at this device aims.
  bool CanResponsePlayUIEvent() const { return IsOwnTurn() && IsWaittingState(); }
  /// The same, and no pocket is still to be called; tells the player when one is.
  bool CanAjustCueDir();

  // ---- what it is doing, one of MatchStates
  void ChangeState(State<PoolCtr>* state) { m_StateMachine.ChangeState(state); }
  bool IsWaittingState() const;  ///< somebody aims
  bool IsRunningState() const;   ///< the balls run
  bool IsGameEndState() const;
  bool IsPrepareState() const;
  bool IsWaitingRoundResultState() const;
  bool IsReloginState() const;

  // ---- who hears of it
  MatchHud& Hud() { return *hud_; }
  MatchListener& Listener() { return *listener_; }
  /// Says what was special about a shot, unless it has just lost the match.
  void Praise();
  void PlaySound(int clip, float volume) override;  ///< of the table; silent while it plays itself
  void Log(pool::LogLevel level, std::string_view text) override;

  // ---- its parts
  CueAim aim;
  float spx = 0, spy = 0;  ///< where the tip will hit; positive y: back spin
  Turn turn{*this};
  PocketCall pocketCall{*this};
  BallsLeft ballsLeft{*this};
  TableTouch tableTouch{*this};
  MatchDisplay show{*this};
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
