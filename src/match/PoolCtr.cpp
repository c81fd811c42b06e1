#include "match/PoolCtr.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "core/sound/SoundManager.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "data/PData.h"
#include "data/match/BallPlaces.h"
#include "data/match/RunningData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/base/Random.h"
#include "match/MatchStates.h"
#include "match/PlaySceneCtr.h"
#include "match/TipText.h"
#include "match/online/OnlineMatch.h"
#include "platform/Platform.h"
#include "pool/EightBallVsRule.h"
#include "pool/NineBallVsRule.h"
#include "pool/PoolAI8Ball.h"
#include "pool/PoolAI9Ball.h"
#include "pool/SpecStat.h"
#include "pool/TutorialRule.h"

using pool::PoolBall;
using pool::PoolRule;
using pool::VSRule;

namespace {

/// Describes the result of a shot, for the log. "hits 0": no ball was hit.
std::string DescribeShot(const pool::RoundState& shot) {
  std::string pots;
  for (size_t id = 1; id < shot.ballRoundStates.size(); ++id)
    if (shot.ballRoundStates[id].potted) pots += " " + std::to_string(id);
  const bool hasEnded = shot.state == PoolRule::STATE_END;
  const bool isAboutSelf = hasEnded ? shot.winner == 0 : shot.IsSelfRound();
  return fmt::format("hits {}, pots{}{}; {} {}", std::max(shot.firsthit, 0), pots.empty() ? " nothing" : pots,
                     shot.fouled ? ", foul" : "", isAboutSelf ? "the player" : "the opponent",
                     hasEnded ? "has won" : "is next");
}
}  // namespace

// ---- the match

void PoolCtr::Create() {
  m_StateMachine.Init(*this, /*current=*/nullptr);
  online_ = std::make_unique<OnlineMatch>(*this);
  RackForMenu();
}

/// Racks the balls for the table behind the menu.
void PoolCtr::RackForMenu() {
  Prepare();
  m_PoolRule->isBallPosFromNet = false;
  ResetTable();
}

void PoolCtr::ResetTable() {
  m_PoolTable.reset();
  for (PoolBall& ball : m_PoolTable.balls) ball.Reset(/*resetQuat=*/true);
  aim = {};
  aim.FollowBall(CueBall(), /*keepsAngle=*/true);
  display.ResetBalls();
}

/// Racks the balls for a match. Online, the server sends their positions, so that both players have the same
/// table.
void PoolCtr::RackForMatch() {
  Prepare();
  m_PoolRule->isBallPosFromNet = IsNet();
  if (IsNet()) m_PoolRule->SetCCBalls(ballPlaces(PData().balls));
  ResetTable();
}

void PoolCtr::SetHud(MatchHud* hud) { hud_ = hud ? hud : &noHud_; }
void PoolCtr::SetListener(MatchListener* listener) { listener_ = listener ? listener : &noListener_; }

void PoolCtr::PrepareStartGame() {
  m_LastBreakingPlayId = IsNet() && !PData().isFirst ? 1 : 0;
  _Reset();
  Openning();
  online_->Begin();
  SetListener(IsNet() ? &online_->sender : nullptr);
}

void PoolCtr::Prepare() {
  PoolData& match = PData();
  if (!m_PoolRule || match.lastPoolType != match.poolType) {
    m_PoolTable.clear();
    if (match.poolType == PoolType::NINEBALL) {
      m_PoolRule = std::make_unique<pool::NineBallVsRule>();
      m_PoolAI = std::make_unique<pool::PoolAI9Ball>(m_PoolTable, *this);
    } else {
      if (match.poolType == PoolType::TUTORIAL)
        m_PoolRule = std::make_unique<pool::TutorialRule>();
      else
        m_PoolRule = std::make_unique<pool::EightBallVsRule>();
      m_PoolAI = std::make_unique<pool::PoolAI8Ball>(m_PoolTable, *this);
    }
    match.lastPoolType = match.poolType;
    const auto randomSequence = [] { return pool::PoolRandom(uint64_t(randomNumbers().range(0, 1 << 30))); };
    m_PoolAI->random = randomSequence();
    if (auto* rule = dynamic_cast<pool::EightBallVsRule*>(m_PoolRule.get())) rule->random = randomSequence();
  }
  m_PoolRule->SetListener(this);
  m_PoolRule->SetContext(this);
  m_PoolRule->SetBlockerAndHolePosition(IsTutorial());
  m_PoolTable.setRule(m_PoolRule.get());
}

void PoolCtr::_Reset() {
  turn.Reset();
  RackForMatch();
  tableTouch.Reset();
  if (PData().isTour) PData().UpdateOppoData_Tour();
  hud_->_Reset();
  PData().Init();
  GameData::Instance().netData.Init();
  if (PData().vsModeData) GameRoundState().rule = PData().vsModeData->m_Rule;
  const float maxStrength = PData().GetCueStrength(CueId(/*isSelf=*/false), /*strengthUnit=*/1, /*level=*/0);
  m_PoolAI->SetAILv(IsNet(), PData().selfData.lv, maxStrength, PData().GetAILv());
  pocketCall.Reset();
}

void PoolCtr::Openning() {
  Platform::Vibrate(/*seconds=*/0.35f);
  GameRoundState().currentPlayer = m_LastBreakingPlayId;
  aim.shown = true;
  hud_->Set_TopUI_Invalid();
  m_StateMachine.Init(*this, /*current=*/nullptr);
  ballsLeft.UpdateBallSlot();
  for (const bool self : {true, false}) hud_->OnChangeCue(self, CueId(self));
}

void PoolCtr::StartGame() { ChangeState(IsNet() ? MatchStates::RoundPrepare() : MatchStates::Aim()); }

void PoolCtr::Rematch() {
  m_LastBreakingPlayId = 1 - m_LastBreakingPlayId;
  _Reset();
  Openning();
}

void PoolCtr::OnResume() { online_->relogin.Start(); }
void PoolCtr::ResumeOnline() { online_->ContinueFromRecord(); }

void PoolCtr::ExitPlayScene() {
  online_->Stop();
  SetListener(nullptr);
  display.StopPitchChange();
  m_StateMachine.Init(*this, /*current=*/nullptr);
  pocketCall.Reset();
  if (IsTutorial()) PData().poolType = PoolType::EIGHTBALL;  // the menu shows a full rack
  RackForMenu();
}

/// Some values change by a fixed amount per step, so the steps of a paused match must be skipped.
bool PoolCtr::IsPlaying() const {
  return GameState::Instance().M_PlayState == PlayState::PLAY && clockNow().dt > 0;
}

void PoolCtr::Update(float dt) {
  if (!IsPlaying()) return;
  aim.FollowBall(CueBall(), tableTouch.isCarryingBall);
  m_StateMachine.Update();
  if (tableTouch.isCarryingBall) hud_->UpdateMoveBallPos(CueBallPixel());
}

void PoolCtr::LateUpdate(float dt) {
  if (!IsPlaying()) return;
  display.MoveView(dt);
  if (const CameraSF* orbit = OrbitCamera()) {
    // In the 3D view, the cue points where the camera looks. The camera turns smoothly, so the aim takes the
    // angle to which it is turning. Otherwise a quick shot would go where the camera still looks.
    if (IsWaittingState()) aim.angle = CueAim::NormalizeAngle(orbit->IdealYaw());
    if (aim.shown && !tableTouch.isCarryingBall) aim.RaiseButt(m_PoolTable);
  }
  lesson.CheckLockCue();
  display.ShowBalls();
}

// ---- 9-ball's push-out, for the player and the computer opponent

void PoolCtr::OnPushOut() {
  if (CanResponsePlayUIEvent()) AI_PushOut();
}
void PoolCtr::OnGiveUp() {
  if (CanResponsePlayUIEvent()) AI_GiveUp();
}
void PoolCtr::AI_PushOut() {
  turn.TakePushOut();
  Listener().PushedOut();
}
void PoolCtr::AI_GiveUp() {
  Listener().GaveUp();
  m_PoolRule->giveUpStrick(GameRoundState(), m_PoolTable.balls);
}

// ---- what the rule decides

void PoolCtr::OnPotBall(PoolBall& ball) {
  if (ball.id == 8 && GameRoundState().firstpot == 8 && IsSelfTurn())
    PData().vsStatisData.isPot8BallInFirstShoot = true;
  if (tableView && ball.inHole) tableView->pocketFlashes[size_t(ball.inHole->id)] = 1;
  hud_->OnBallInHole(GameRoundState(), ball.id, ball.inHole ? ball.inHole->id : -1);
  ballsLeft.UpdateBallSlot();
}

/// Only the tutorial's rule calls this, when the player has potted the ball.
void PoolCtr::OnRoundOver() {
  lesson.ReleaseAim();
  hud_->OnTutorialShot(/*potted=*/true);
}

void PoolCtr::ConfirmCamp() {
  const bool player0HasSolids = GameRoundState().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR;
  // Against the computer or an online opponent (`IsVs`), the text is about the player at this device, who is
  // player 0. For two players at one device, it is about the shooter.
  const bool saysSolids = IsVs() || IsSelfTurn() ? player0HasSolids : !player0HasSolids;
  // The text is darker when the opponent's shot has decided the groups.
  const float brightness = IsVs() && !IsSelfTurn() ? 0.5f : 1;
  hud_->AddTip(saysSolids ? Dsp::PLAY_SOLIDE : Dsp::PLAY_STRIP, {brightness, brightness, brightness, 1});
  ballsLeft.UpdateBallSlot();
  Listener().GroupsDecided(GameRoundState().campstate);
}

void PoolCtr::SwitchPlayer() {
  PlaySound(GameRoundState().fouled ? SoundManager::foul_ID : SoundManager::newTurn_ID, 1);
  turn.CountShot();
  GameRoundState().SwitchPlayer();
  if (IsSelfTurn()) PData().vsStatisData.pottedCountInOneTurn = 0;
  RoundOver();
}

void PoolCtr::OnContinueTurn() {
  if (IsTutorial()) {  // the ball wasn't potted: the player tries again
    PlaySound(SoundManager::newTurn_ID, 1);
    RoundOver();
    lesson.ReleaseAim();
    aim.targetBall = -1;  // the player has to aim at the ball again
    aim.shown = true;
    return hud_->OnTutorialShot(/*potted=*/false);
  }
  turn.CountShot();
  RoundOver(/*sameShooter=*/true);
}

void PoolCtr::OnWin(int playId) {
  PData().winReason = playId == CurPlayId() ? PvpWinReson::BEAT_OPPO : PvpWinReson::FAIL_BEAT_OPPO;
  RoundOver();
}

/// Called at the end of every turn: a shot has been judged, the time is over, or the turn was given up.
void PoolCtr::RoundOver(bool sameShooter) {
  if (Debuger::EnableLog)
    Debuger::Log("Shot", IsRunningState() ? DescribeShot(GameRoundState())
                                          : "none: the time is over, or the turn was given up");
  if (IsTutorial()) return ChangeState(MatchStates::Aim());
  pool::SpecStat::stat(GameRoundState());
  // Praise for a special shot has its own sound.
  if (sameShooter && !GameRoundState().IsSpecial()) PlaySound(SoundManager::newTurn_ID, 1);
  if (IsNet()) return online_->RoundOver();
  if (GameRoundState().state == PoolRule::STATE_END) return EndOffline();
  // If the break has missed the rack, or has potted the 8, the next shot breaks a whole rack, too. The
  // simulation must know that, because the balls would hardly scatter otherwise. Online, only the first shot
  // counts as a break, in both players' games.
  const bool hasMissedRack = PData().recordShootData.isFirstShoot && GameRoundState().firsthit < 0;
  const bool hasNewRack = IsShowBreakOffArea() && !GameRoundState().fouled;  // the 8 was potted
  if (IsRunningState() && (hasMissedRack || hasNewRack)) m_PoolTable.isFirstShoot = true;
  ChangeState(MatchStates::Aim());
  PraiseShot();
}

void PoolCtr::EndOffline() {
  const bool won = GameRoundState().winner == 0;
  GameData& data = GameData::Instance();
  data.SetWinner(won);
  (won ? data.runningData.play1Score : data.runningData.play2Score)++;
  ChangeState(MatchStates::GameEnd());
  hud_->ClearBallSlots();
  PoolData::onAchievementProgress.Invoke(
      IsVs() ? PoolData::COUNTED_AGAINST_COMPUTER : PoolData::COUNTED_AT_ONE_TABLE, 1);
  if (playSceneCtr) playSceneCtr->ShowGameReulst();
}

void PoolCtr::Tip(int tipId, int playId) {
  const std::string name = PData().GetCurPlayerDspName(playId);
  // The rules use this tip for two fouls, but its text, "Illegal break", fits neither.
  if (tipId == VSRule::TIP_FOUL_BADSTROCKE) {
    const pool::RoundState& shot = GameRoundState();
    const bool hitNoCushion = shot.blockcount == 0 && shot.validPotCnt < 1;
    return hud_->AddRuleTip(hitNoCushion
                                ? Dsp::PLAY_FOUL_NO_CUSHION
                                : StrUtil::Replace(Dsp::PLAY_FOUL_WRONG_BALL, Dsp::PLAYER_REPLACE, name));
  }
  hud_->AddRuleTip(TipText(tipId, name));
}

// ---- the shooter's input

bool PoolCtr::CanLocalSwitchView() const {
  return IsNet() ? CanResponsePlayUIEvent() : !PData().isOpponentAI || IsSelfTurn();
}

bool PoolCtr::PullCue(float force) {
  if (!CanAjustCueDir() || tableTouch.isCarryingBall) return false;
  if (!aim.shown) {               // the player hasn't placed the ball in hand yet
    if (force == 0) return true;  // a press without a pull doesn't fix the ball in hand yet
    tableTouch.FixBallInHand();
    if (!aim.shown) return false;
  }
  aim.pull = force;
  Listener().Pulled(force);
  return true;
}

void PoolCtr::AdjustSpin(float x, float y) {
  spx = x;
  spy = -y;  // `y` is positive for top spin, `spy` for back spin
  Listener().SpinSet({x, y});
}

void PoolCtr::Shoot(float force) {
  if (!aim.shown || !CanResponsePlayUIEvent()) return;
  PoolData& match = PData();
  const int cue = CueId(/*isSelf=*/true);
  constexpr float kMinTutorialStrength = 4000;  // mm/s, so that a weak pull also pots the ball
  const float strength = match.GetCueStrength(cue, force, CueLevel(/*isSelf=*/true));
  const int spinLevel = CueLevel(IsSelfTurn());  // 0 for the second player at this device
  turn.Strike({.strength = IsTutorial() ? std::max(strength, kMinTutorialStrength) : strength,
               .spx = match.GetCueSpin(cue, spx, spinLevel),
               .spy = match.GetCueSpin(cue, spy, spinLevel),
               .angle = aim.angle});
  hud_->HideHelpTip();
}

void PoolCtr::OnReplayShoot() {
  constexpr int64_t kMaxResendAge = 25000;  // ms: an older shot isn't sent to the opponent again
  const RecordShootData shot = PData().recordShootData;
  if (shot.poolBalls.empty()) return;
  m_PoolTable.SetBalls(ballPlaces(shot.poolBalls));
  for (PoolBall& ball : m_PoolTable.balls)
    if (ball.isAvailable) ball.Reset(/*resetQuat=*/true);
  GameRoundState().state = PoolRule::STATE_WAITING;
  GameRoundState().combo = shot.comb;
  m_PoolTable.isFirstShoot = shot.isFirstShoot;  // the simulation treats a break differently
  const bool isRecent = TimeUtil::CurrentTimeMills() - shot.shootTime < kMaxResendAge;
  const bool mustSend = IsNet() && (IsSelfTurn() || IsComputerTurn()) && isRecent;
  turn.Strike({shot.strength, shot.spx, shot.spy, shot.aimAngle}, mustSend);
}

void PoolCtr::ChangeCue() {
  hud_->OnChangeCue(/*isSelf=*/true, CueId(/*isSelf=*/true));
  if (!IsNet() || IsSelfTurn()) hud_->UpdateUI_CueIcon(/*isSelf=*/true);
}
