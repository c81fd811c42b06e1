/*
 * Answers the questions that the match's parts ask about mode, turn and state, mostly by combining
 * the saved player data, the round state of the table and the current state of the state machine.
 * The answers build on each other: whose turn it is decides whether a local player may aim, and
 * the state machine then decides whether input counts. Little is stored here; turning the cue is
 * the main change, and it keeps the 3D camera in step.
 */
#include "match/Match.h"

#include "core/log/Debuger.h"
#include "core/sound/SoundManager.h"
#include "data/PData.h"
#include "data/records/AssetData.h"
#include "match/MatchStates.h"
#include "match/PlaySceneCtr.h"
#include "match/online/OnlineMatch.h"

using pool::PoolRule;

// Defined here because the unique_ptr to OnlineMatch needs the complete type, which the header
// only declares.
Match::Match() = default;
Match::~Match() = default;

// ---- what kind of match

bool Match::IsNet() const { return PData().isNetVs; }
bool Match::IsVs() const { return PData().isNetVs || PData().isOpponentAI; }
bool Match::IsTutorial() const { return PData().poolType == PoolType::TUTORIAL; }

// ---- the table

bool Match::IsShowBreakOffArea() const { return GameRoundState().campstate == PoolRule::CAMP_STATE_BREAKOFF; }
// Relies on the order of the camp constants: each value from CAMP_STATE_SOLIDE_COLOR upward counts
// as decided.
bool Match::IsCampConfirmed() const {
  return GameRoundState().campstate >= PoolRule::CAMP_STATE_SOLIDE_COLOR;
}
// An empty table gives the origin, so MatchDisplay::ShowBalls can ask before balls exist.
Vec3 Match::CueBall() const {
  return m_PoolTable.balls.empty() ? Vec3(0) : TableView::ballPosition(m_PoolTable.balls[0]);
}
Vec2 Match::CueBallPixel() const {
  return playSceneCtr ? Vec2(playSceneCtr->CurrentCamera().worldToScreen(CueBall())) : Vec2(0);
}
CameraSF* Match::OrbitCamera() const {
  return playSceneCtr && !playSceneCtr->IsView2D() ? playSceneCtr->camera3D.get() : nullptr;
}
// The camera gets the normalized angle: 270 becomes -90 for both.
void Match::PointCue(float degrees) {
  aim.angle = CueAim::NormalizeAngle(degrees);
  if (CameraSF* orbit = OrbitCamera()) orbit->IdealYaw(aim.angle);
}

// ---- whose turn

bool Match::IsComputerTurn() const { return computerPlaysBoth || (PData().isOpponentAI && !IsSelfTurn()); }
// Against a friend, IsVs() is false, so player 1's turn is local too.
bool Match::IsLocalPlayerTurn() const { return !IsComputerTurn() && (IsSelfTurn() || !IsVs()); }
int Match::CueId(bool isSelf) const { return PData().GetCueId(isSelf); }
int Match::CueLevel(bool isSelf) const {
  const DD_Cue* owned =
      isSelf ? std::as_const(GameData::Instance().assetData).Get_DDCue(CueId(/*isSelf=*/true)) : nullptr;
  return owned ? owned->level : 0;
}

// Not a pure query: while a pocket must be called, every call shows the prompt again.
bool Match::CanAjustCueDir() {
  if (!pocketCall.NeedShowTargetPocketTip()) return CanResponsePlayUIEvent();
  hud_->ShowSelectPocket();
  return false;
}

// ---- the match's state

bool Match::IsWaittingState() const { return m_StateMachine.CurState() == MatchStates::Aim(); }
bool Match::IsRunningState() const { return m_StateMachine.CurState() == MatchStates::Running(); }
bool Match::IsGameEndState() const { return m_StateMachine.CurState() == MatchStates::GameEnd(); }
bool Match::IsPrepareState() const { return m_StateMachine.CurState() == MatchStates::RoundPrepare(); }
bool Match::IsWaitingRoundResultState() const {
  return m_StateMachine.CurState() == MatchStates::WaitResult();
}
bool Match::IsReloginState() const { return m_StateMachine.CurState() == MatchStates::ReLogin(); }

// ---- HUD, listener, sounds

void Match::PraiseShot() {
  // A negative winner lets the praise through. The comparison needs currentPlayer to still be the
  // shooter, so call this before the turn passes.
  const pool::RoundState& shot = GameRoundState();
  if (shot.combo > 0 && (shot.winner < 0 || shot.winner == shot.currentPlayer)) hud_->ShowPots(shot);
}

void Match::PlaySound(int clip, float volume) {
  if (!computerPlaysBoth) SoundManager::Instance().PlaySound2D(clip, volume);
}

void Match::Log(pool::LogLevel level, std::string_view text) {
  if (level == pool::LogLevel::Info)
    Debuger::Log("PoolTable", "{}", text);
  else
    Debuger::LogWarning("PoolTable", "{}", text);
}
