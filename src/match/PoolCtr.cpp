#include "match/PoolCtr.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <glm/geometric.hpp>

#include "core/log/Debuger.h"
#include "core/sound/SoundManager.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/BallPlaces.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/match/VerifyTest.h"
#include "data/records/AssetData.h"
#include "data/records/SettingData.h"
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
PoolData& PData() { return GameData::Instance().poolData; }
RunningData& Running() { return GameData::Instance().runningData; }
const SettingData& Settings() { return GameData::Instance().settingData; }

/// What came of a shot, for the log.
std::string Outcome(const pool::RoundState& shot) {
  std::string pots;
  for (size_t id = 1; id < shot.ballRoundStates.size(); ++id)
    if (shot.ballRoundStates[id].potted) pots += " " + std::to_string(id);
  const bool self = shot.state == PoolRule::STATE_END ? shot.winner == 0 : shot.IsSelfRound();
  return fmt::format("hits {}, pots{}{}; {} {}", std::max(shot.firsthit, 0), pots.empty() ? " nothing" : pots,
                     shot.fouled ? ", foul" : "", self ? "the player" : "the opponent",
                     shot.state == PoolRule::STATE_END ? "has won" : "is next");
}

constexpr unsigned kSolids = 0xfe, kBlack = 1 << 8, kStripes = 0xfe00;  // a bit for each ball
}  // namespace

// ---- the match

PoolCtr::PoolCtr() = default;
PoolCtr::~PoolCtr() = default;

void PoolCtr::Create() {
  m_StateMachine.Init(*this, nullptr);
  online_ = std::make_unique<OnlineMatch>(*this);
  Rack();
}

/// A fresh rack, which also waits behind the menu.
void PoolCtr::Rack() {
  Prepare();
  m_PoolRule->isBallPosFromNet = false;
  Lay();
}

void PoolCtr::Lay() {
  m_PoolTable.reset();
  for (PoolBall& ball : m_PoolTable.balls) ball.Reset(true);
  aim = {};
  aim.Follow(CueBall(), true);
  show.Rack();
}

/// The rack of a match: online as the server has laid it, so that both tables are the same.
void PoolCtr::RackMatch() {
  Prepare();
  m_PoolRule->isBallPosFromNet = IsNet();
  if (IsNet()) m_PoolRule->SetCCBalls(ballPlaces(PData().balls));
  Lay();
}

void PoolCtr::SetHud(MatchHud* hud) { hud_ = hud ? hud : &nobody_; }
void PoolCtr::SetPeer(MatchPeer* peer) { peer_ = peer ? peer : &alone_; }

void PoolCtr::PrepareStartGame() {
  m_LastBreakingPlayId = IsNet() && !PData().isFirst ? 1 : 0;
  _Reset();
  Openning();
  online_->Begin();
  SetPeer(IsNet() ? &online_->events : nullptr);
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
    const auto seed = [] { return pool::PoolRandom(uint64_t(chance().range(0, 1 << 30))); };
    m_PoolAI->random = seed();
    if (auto* rule = dynamic_cast<pool::EightBallVsRule*>(m_PoolRule.get())) rule->random = seed();
  }
  m_PoolRule->SetListener(this);
  m_PoolRule->SetContext(this);
  m_PoolRule->SetBlockerAndHolePosition(IsTutorial());
  m_PoolTable.setRule(m_PoolRule.get());
}

void PoolCtr::_Reset() {
  m_LastPlayId = -1;
  RackMatch();
  tableTouch.Reset();
  if (PData().isTour) PData().UpdateOppoData_Tour();
  hud_->_Reset();
  PData().Init();
  GameData::Instance().netData.Init();
  if (PData().vsModeData) GameRoundState().rule = PData().vsModeData->m_Rule;
  if (pocketPickCtr) pocketPickCtr->_Reset();
  computer_.Reset();
  isNewShot = false;
  m_PoolAI->SetAILv(IsNet(), PData().selfData.lv, PData().GetCueStrength(CueId(false), 1, 0),
                    PData().GetAILv());
  needShowTargetPocketTip = targetPocketPicking = false;
  hud_->CloseSelectPocket();
}

void PoolCtr::Openning() {
  Platform::Vibrate(0.35f);
  GameRoundState().currentPlayer = m_LastBreakingPlayId;
  aim.shown = true;
  hud_->Set_TopUI_Invalid();
  m_StateMachine.Init(*this, nullptr);
  UpdateBallSlot();
  for (const bool self : {true, false}) hud_->OnChangeCue(self, CueId(self));
}

void PoolCtr::StartGame() { ChangeState(IsNet() ? MatchStates::RoundPrepare() : MatchStates::Aim()); }

void PoolCtr::Rematch() {
  m_LastBreakingPlayId = 1 - m_LastBreakingPlayId;
  _Reset();
  Openning();
}

void PoolCtr::OnResume() { online_->relogin.Start(); }
void PoolCtr::ResumeOnline() { online_->GoOn(); }

void PoolCtr::ExitPlayScene() {
  online_->Stop();
  SetPeer(nullptr);
  show.HoldView();
  m_StateMachine.Init(*this, nullptr);
  if (pocketPickCtr) pocketPickCtr->_Reset();
  if (IsTutorial()) PData().poolType = PoolType::EIGHTBALL;  // two balls are no sight
  Rack();
}

/// Not in the menu, and not while a question holds the game: some things move by the step.
bool PoolCtr::Playing() const {
  return GameState::Instance().M_PlayState == PlayState::PLAY && clockNow().dt > 0;
}

void PoolCtr::Update(float dt) {
  if (!Playing()) return;
  aim.Follow(CueBall(), tableTouch.inHand);
  m_StateMachine.Update();
  if (tableTouch.inHand) hud_->UpdateMoveBallPos(CueBallPixel());
}

void PoolCtr::LateUpdate(float dt) {
  if (!Playing()) return;
  show.MoveView(dt);
  if (const CameraSF* orbit = Orbit()) {
    // The view is the aim: the cue closes a third of the gap in each step.
    if (IsWaittingState() && !needShowTargetPocketTip && !aim.Carried())
      aim.angle = CueAim::Between(0, aim.angle + 0.3f * CueAim::Between(aim.angle, orbit->Yaw()));
    if (aim.shown && !tableTouch.inHand) aim.Lift(m_PoolTable);
  }
  lesson.CheckLockCue();
  show.ShowBalls();
}

// ---- questions

bool PoolCtr::IsNet() const { return PData().isNetVs; }
bool PoolCtr::IsVs() const { return PData().isNetVs || PData().isOpponentAI; }
bool PoolCtr::IsTutorial() const { return PData().poolType == PoolType::TUTORIAL; }
bool PoolCtr::IsComputerTurn() const { return selfPlaying || (PData().isOpponentAI && !IsSelfTurn()); }
bool PoolCtr::IsWaittingState() const { return m_StateMachine.CurState() == MatchStates::Aim(); }
bool PoolCtr::IsRunningState() const { return m_StateMachine.CurState() == MatchStates::Running(); }
bool PoolCtr::IsGameEndState() const { return m_StateMachine.CurState() == MatchStates::GameEnd(); }
bool PoolCtr::IsPrepareState() const { return m_StateMachine.CurState() == MatchStates::RoundPrepare(); }
bool PoolCtr::IsWaitingRoundResultState() const {
  return m_StateMachine.CurState() == MatchStates::WaitResult();
}
bool PoolCtr::IsReloginState() const { return m_StateMachine.CurState() == MatchStates::ReLogin(); }
bool PoolCtr::IsOwnTurn() const { return !IsComputerTurn() && (IsSelfTurn() || !IsVs()); }
bool PoolCtr::CanResponsePlayUIEvent() const { return IsOwnTurn() && IsWaittingState(); }
bool PoolCtr::CanLocalSwitchView() const {
  return IsNet() ? CanResponsePlayUIEvent() : !PData().isOpponentAI || IsSelfTurn();
}

Vec3 PoolCtr::CueBall() const {
  return m_PoolTable.balls.empty() ? Vec3(0) : TableView::place(m_PoolTable.balls[0]);
}
Vec2 PoolCtr::CueBallPixel() const {
  return playSceneCtr ? Vec2(playSceneCtr->CurrentCamera().worldToScreen(CueBall())) : Vec2(0);
}
CameraSF* PoolCtr::Orbit() const {
  return playSceneCtr && !playSceneCtr->IsView2D() ? playSceneCtr->camera3D.get() : nullptr;
}
int PoolCtr::CueId(bool isSelf) const { return PData().GetCueId(isSelf); }
int PoolCtr::CueLevel(bool isSelf) const {
  const DD_Cue* owned =
      isSelf ? std::as_const(GameData::Instance().assetData).Get_DDCue(CueId(true)) : nullptr;
  return owned ? owned->level : 0;
}

// ---- the turn

void PoolCtr::EnterAim() {
  hud_->Set_TopUI_Valid();
  aim.shown = true;
  show.StartAim();
  tableTouch.StartTurn();
  spx = spy = 0;
  aim.pull = 0;
  hud_->ResetControls();
  hud_->SetMoveBallVisible(false);

  PData().curPlayId = Running().curPlayId = CurPlayId();
  Running().roundTime = StartRoundTime();
  countedAt_ = clockNow().wallMs;
  UpdateBallSlot();
  ShowTurnTips();
  HandleTargetPocketPick();
  computer_.Reset();
  if (IsComputerTurn()) computer_.Start();
  CheckShowPushOut();
  ShowBallLight();
  hud_->UpdateUI_CueIcon(IsSelfTurn());
  hud_->SetGray(IsVs() && !IsSelfTurn());
  // Two of the tips are for the moment when the turn comes over.
  const bool helps = hud_->HelpTipInRoundStart() ? !IsFreeBall() : CurPlayId() != m_LastPlayId;
  if (helps && IsSelfTurn() && !IsTutorial())
    hud_->ShowHelpTip();
  else
    hud_->HideHelpTip();
  m_LastPlayId = CurPlayId();
  hud_->HideLeftTime();
  tipTimed = false;
  if (IsNet()) online_->EnterAim();
}

void PoolCtr::StepAim(float dt) {
  if (IsNet() && !online_->StepAim(dt)) return;
  HandleRoundTime(dt);
  if (!IsWaittingState()) return;
  if (IsComputerTurn()) computer_.Update(dt);
  tableTouch.Update();
}

float PoolCtr::StartRoundTime() {
  if (IsNet()) {  // who comes back late has less than a whole turn
    Var::FINAL_ROUNDTIME = std::max(Var::ROUNDTIME, Var::STANDARD_ROUNDTIME);
    return Var::ROUNDTIME;
  }
  // At one device both players get the time that this player's cue grants.
  Var::FINAL_ROUNDTIME = Var::STANDARD_ROUNDTIME_LOC + PData().GetRoundTimeAdd(CueId(true), CueLevel(true));
  return Var::FINAL_ROUNDTIME;
}

void PoolCtr::HandleRoundTime(float dt) {
  if (!IsNet() && playSceneCtr && playSceneCtr->IsCovered()) return;  // offline nobody waits
  // In the own turn online the server counts along, also through the moments that a slow machine does not
  // step. Who watches had better be late: the other one's shot may still be on its way.
  const int64_t now = clockNow().wallMs, passed = now - std::exchange(countedAt_, now);
  float& left = Running().roundTime;
  left -= IsNet() && IsSelfTurn() ? float(passed) / 1000 : dt;
  if (left <= (IsNet() ? -online_->PatienceWithOppo() : 0))
    m_PoolRule->onTimeOver(GameRoundState(), m_PoolTable.balls);
  hud_->UpdateUI_Role();
  if (!IsTutorial() && !tipTimed && int(left) <= 5) {
    tipTimed = true;
    hud_->ShowLeftTime(int(left), IsSelfTurn());
  }
}

void PoolCtr::ShowTurnTips() {
  const bool newPlayer = CurPlayId() != m_LastPlayId;
  if (newPlayer && IsVs()) {  // nothing is left for the small banner to say
    hud_->AddTip(IsSelfTurn() ? Dsp::SELF_TURN : Dsp::OPPO_TURN, {1, 1, 1, 1});
    if (IsSelfTurn()) Platform::Vibrate(0.35f);
    return;
  }
  if (IsTutorial()) return;
  if (IsShowBreakOffArea())
    m_PoolRule->OnTip(VSRule::TIP_BREAKING, CurPlayId());
  else if (newPlayer)  // the device changes hands: large enough for both
    hud_->AddTip(TipText(VSRule::TIP_TURN, PData().GetCurPlayerDspName(CurPlayId())), {1, 1, 1, 1});
}

/// A bit for each ball that a player still has to play at.
unsigned PoolCtr::LeftBalls(int player) const {
  if (IsTutorial()) return 0;
  unsigned left = 0;
  for (const PoolBall& ball : m_PoolTable.balls)
    if (ball.id != 0 && ball.isAvailable) left |= 1u << ball.id;
  if (PData().Is9BallMode()) return left;
  if (!IsCampConfirmed()) return kSolids | kStripes | kBlack;  // of an open table nobody has a last ball
  const bool solids = (GameRoundState().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR) == (player == 0);
  return left & ((solids ? kSolids : kStripes) | kBlack);
}

void PoolCtr::ShowBallLight() {
  const unsigned left = LeftBalls(CurPlayId());
  if (PData().Is9BallMode())  // the lowest; a push-out may hit any
    show.Light(GameRoundState().pushOutState == PoolRule::PUSH_OUT_RUNNING ? 0 : left & -left);
  else
    show.Light(!IsCampConfirmed() ? 0 : left == kBlack ? left : left & ~kBlack);
}

void PoolCtr::UpdateBallSlot() {
  if (IsTutorial()) return;
  constexpr int kSlots = 7;
  const bool nineBall = PData().Is9BallMode();
  hud_->ClearBallSlots();
  if (!nineBall && !IsCampConfirmed()) return;
  for (const int player : {0, 1}) {
    unsigned left = LeftBalls(player);
    if (!nineBall && left != kBlack) left &= ~kBlack;
    int slot = 0;
    for (int id = 1; id < 16 && slot < kSlots; ++id)
      if (left >> id & 1) hud_->FillBall(player * kSlots + slot++, id);
    if (slot == 0) hud_->FillBall(player * kSlots, -1);
  }
  nineBall ? hud_->UpdateUI_LightColor(IsSelfTurn() ? 0 : kSlots) : hud_->UpdateUI_FillBallColor(CurPlayId());
}

int& PoolCtr::TargetPocket() const {
  return IsSelfTurn() ? PData().selfTargetPocketId : PData().oppoTargetPocketId;
}

void PoolCtr::HandleTargetPocketPick() {
  PoolData& match = PData();
  needShowTargetPocketTip = targetPocketPicking = false;
  hud_->CloseSelectPocket();
  // A call counts for one shot, unless the server says that it still holds.
  if (!std::exchange(match.selfTargetPocketIdValid, false)) match.selfTargetPocketId = -1;
  if (!std::exchange(match.oppoTargetPocketIdValid, false)) match.oppoTargetPocketId = -1;

  if (TargetPocket() != -1) {
    GameRoundState().callPocket_HoleId = TargetPocket();
    if (pocketPickCtr) pocketPickCtr->MarkPick(TargetPocket());
  } else if (VSRule::IsCallPocketBall(GameRoundState()) && std::has_single_bit(LeftBalls(CurPlayId()))) {
    targetPocketPicking = true;
    needShowTargetPocketTip = IsOwnTurn();
    if (needShowTargetPocketTip) hud_->ShowSelectPocket();
    if (pocketPickCtr) pocketPickCtr->ShowAll();
  } else if (pocketPickCtr) {
    pocketPickCtr->_Reset();
  }
}

void PoolCtr::PickTargetPocket(int id) {
  PlaySound(SoundManager::button_click_ID, 1);
  MarkTargetPocket(id);
  peer_->PocketCalled(id);
}
void PoolCtr::MarkTargetPocket(int id) {
  targetPocketPicking = needShowTargetPocketTip = false;
  TargetPocket() = GameRoundState().callPocket_HoleId = id;
  if (pocketPickCtr) pocketPickCtr->MarkPick(id);
  hud_->CloseSelectPocket();
}

void PoolCtr::CheckShowPushOut() {
  using enum MatchHud::PushOut;
  const int state = PData().Is9BallMode() ? GameRoundState().pushOutState : 0;
  const auto button = state == PoolRule::PUSH_OUT_START     ? Offered
                      : state == PoolRule::PUSH_OUT_RUNNING ? MatchHud::PushOut::Running
                      : state == PoolRule::PUSH_OUT_GIVEUP  ? MayGiveUp
                                                            : Hidden;
  hud_->UpdatePushOut(button, IsSelfTurn() || !IsVs());
}

void PoolCtr::OnPushOut() {
  if (CanResponsePlayUIEvent()) AI_PushOut();
}
void PoolCtr::OnGiveUp() {
  if (CanResponsePlayUIEvent()) AI_GiveUp();
}
void PoolCtr::AI_PushOut() {
  TakePushOut();
  peer_->PushedOut();
}
void PoolCtr::TakePushOut() {
  m_PoolRule->onPushOut(GameRoundState());
  CheckShowPushOut();
  ShowBallLight();
}
void PoolCtr::AI_GiveUp() {
  peer_->GaveUp();
  m_PoolRule->giveUpStrick(GameRoundState(), m_PoolTable.balls);
  CheckShowPushOut();
}
int PoolCtr::GetAITargetPocketId() const { return IsComputerTurn() ? TargetPocket() : -1; }

// ---- what the rule decides

void PoolCtr::OnPotBall(PoolBall& ball) {
  if (ball.id == 8 && GameRoundState().firstpot == 8 && IsSelfTurn())
    PData().vsStatisData.isPot8BallInFirstShoot = true;
  if (tableView && ball.inHole) tableView->glints[size_t(ball.inHole->id)] = 1;
  hud_->OnBallInHole(GameRoundState(), ball.id, ball.inHole ? ball.inHole->id : -1);
  UpdateBallSlot();
}

void PoolCtr::OnRoundOver() {
  lesson.Release();
  hud_->OnTutorialShot(true);
}

void PoolCtr::ConfirmCamp() {
  const bool solids = GameRoundState().campstate == PoolRule::CAMP_STATE_SOLIDE_COLOR;
  // Two players at one device: it speaks to the shooter. Else to this device's player, whoever shot.
  const bool own = IsVs() || IsSelfTurn() ? solids : !solids;
  const float bright = IsVs() && !IsSelfTurn() ? 0.5f : 1;
  hud_->AddTip(own ? Dsp::PLAY_SOLIDE : Dsp::PLAY_STRIP, {bright, bright, bright, 1});
  UpdateBallSlot();
  peer_->GroupsDecided(GameRoundState().campstate);
}

void PoolCtr::SwitchPlayer() {
  PlaySound(GameRoundState().fouled ? SoundManager::foul_ID : SoundManager::newTurn_ID, 1);
  CountShot();
  GameRoundState().SwitchPlayer();
  if (IsSelfTurn()) PData().vsStatisData.pottedCountInOneTurn = 0;
  RoundOver();
}

void PoolCtr::OnContinueTurn() {
  if (IsTutorial()) {
    PlaySound(SoundManager::newTurn_ID, 1);
    RoundOver();
    lesson.Release();
    aim.targetBall = -1;  // the last shot's: the ball has to be found anew
    aim.shown = true;
    return hud_->OnTutorialShot(false);
  }
  CountShot();
  RoundOver(true);
}

void PoolCtr::OnWin(int playId) {
  PData().winReason = playId == CurPlayId() ? PvpWinReson::BEAT_OPPO : PvpWinReson::FAIL_BEAT_OPPO;
  RoundOver();
}

void PoolCtr::SetWinner(int playId) {
  GameData::Instance().SetWinner(playId == 0);
  (playId == 0 ? Running().play1Score : Running().play2Score)++;
}

/// What the own shot adds to the records. One that is struck again after a lost line has been counted.
void PoolCtr::CountShot() {
  if (!std::exchange(isNewShot, false) || !IsSelfTurn()) return;
  const pool::RoundState& shot = GameRoundState();
  if (!shot.fouled) PoolData::onCounted.Invoke(PoolData::COUNTED_CLEAN_SHOT, 1);
  if (shot.fouled || shot.validPotCnt < 1) return;
  PoolData::onCounted.Invoke(PoolData::COUNTED_POTS, shot.validPotCnt);
  VSStatisData& best = PData().vsStatisData;
  best.maxComboInOneRound = std::max(best.maxComboInOneRound, shot.combo);
  best.maxPottedInOneShoot = std::max(best.maxPottedInOneShoot, shot.validPotCnt);
  best.pottedCountInOneTurn += shot.validPotCnt;
}

/// Every way out of a turn leads here: a shot has been judged, the time is out, or the turn was given up.
void PoolCtr::RoundOver(bool goesOn) {
  if (Debuger::EnableLog)
    Debuger::Log("Shot",
                 IsRunningState() ? Outcome(GameRoundState()) : "none: the time is out, or it was given up");
  if (IsTutorial()) return ChangeState(MatchStates::Aim());
  pool::SpecStat::stat(GameRoundState());
  if (goesOn && !GameRoundState().IsSpecial()) PlaySound(SoundManager::newTurn_ID, 1);  // praise has its own
  if (IsNet()) return online_->RoundOver();
  if (GameRoundState().state == PoolRule::STATE_END) {
    SetWinner(GameRoundState().winner);
    ChangeState(MatchStates::GameEnd());
    hud_->ClearBallSlots();
    PoolData::onCounted.Invoke(IsVs() ? PoolData::COUNTED_AGAINST_COMPUTER : PoolData::COUNTED_AT_ONE_TABLE,
                               1);
    if (playSceneCtr) playSceneCtr->ShowGameReulst();
    return;
  }
  ChangeState(MatchStates::Aim());
  Praise();
}

/// Says what was special about a shot, unless it has just lost the match.
void PoolCtr::Praise() {
  const pool::RoundState& shot = GameRoundState();
  if (shot.combo > 0 && (shot.winner < 0 || shot.winner == shot.currentPlayer)) hud_->ShowPots(shot);
}

/// It is nobody's turn any more, and the table says so.
void PoolCtr::EnterGameEnd() {
  aim.shown = false;
  tableTouch.PutAway();
  if (pocketPickCtr) pocketPickCtr->_Reset();
  hud_->CloseSelectPocket();
  hud_->UpdatePushOut(MatchHud::PushOut::Hidden, false);
  hud_->HideHelpTip();
  hud_->ResetControls();
  hud_->SetGray(true);
  hud_->Set_TopUI_Invalid();
}

void PoolCtr::Tip(int tipId, int playId) {
  const std::string name = PData().GetCurPlayerDspName(playId);
  // The rules know one word for three fouls, and it fits only the break.
  const pool::RoundState& shot = GameRoundState();
  if (tipId == VSRule::TIP_FOUL_BADSTROCKE && shot.campstate != PoolRule::CAMP_STATE_BREAKOFF)
    return hud_->AddRuleTip(shot.blockcount == 0 && shot.validPotCnt < 1
                                ? Dsp::PLAY_FOUL_NO_CUSHION
                                : StrUtil::Fill(Dsp::PLAY_FOUL_WRONG_BALL, Dsp::PLAYER_REPLACE, name));
  hud_->AddRuleTip(TipText(tipId, name));
}

void PoolCtr::PlaySound(int clip, float volume) {
  if (!selfPlaying) SoundManager::Instance().PlaySound2D(clip, volume);
}

void PoolCtr::Log(pool::LogLevel level, std::string_view text) {
  if (level == pool::LogLevel::Info)
    Debuger::Log("PoolTable", "{}", text);
  else
    Debuger::LogWarning("PoolTable", "{}", text);
}

// ---- aiming

bool PoolCtr::CanAjustCueDir() {
  if (!needShowTargetPocketTip) return CanResponsePlayUIEvent();
  hud_->ShowSelectPocket();
  return false;
}

float PoolCtr::GetCueSensitive() const {
  const float setting = Var::GetCueSensitive(Settings().cueSensitiveLevel);
  return aim.targetBall >= 0 ? setting / 2 : setting;
}

void PoolCtr::AdjustCueDir(Vec2 touchPos, Vec2 delta) {
  if (CameraSF* orbit = Orbit()) {
    show.HoldView();
    if (IsTutorial()) delta.y = 0;  // whoever only learns to aim shall not lose sight of the ball
    orbit->OnDrag(delta * GetCueSensitive());
    return peer_->AimTurned(false);
  }
  if (!CanAjustCueDir()) return;
  // The finger leads the cue round the ball; on the ball itself it has no direction yet. Seen from above, the
  // aim grows clockwise.
  const Vec2 ball = CueBallPixel(), before = touchPos - ball, now = before + delta;
  const Vec2 edge =
      playSceneCtr->CurrentCamera().worldToScreen(CueBall() + Vec3(TableView::kBallRadius, 0, 0));
  if (std::min(glm::length(before), glm::length(now)) < glm::length(edge - ball)) return;
  const float turned = glm::degrees(std::atan2(now.x * before.y - now.y * before.x, glm::dot(now, before)));
  aim.angle = CueAim::Between(0, aim.angle + turned * GetCueSensitive() * 2);
  peer_->AimTurned(false);
}

void PoolCtr::QuickAjustCueDir(Vec2 point) {
  if (Orbit() || IsTutorial() || !CanAjustCueDir() || !aim.shown) return;
  const Vec2 way = point - CueBallPixel();
  if (glm::length(way) < 1e-5f) return;
  aim.angle = CueAim::AngleOf({-way.y, 0, way.x});
  peer_->AimSet();
}

bool PoolCtr::FineAdjustCueDir(Vec2 delta) {
  if (!CanAjustCueDir()) return false;
  const float turn = delta.y * GetCueSensitive() * 0.7f;
  if (CameraSF* orbit = Orbit())
    orbit->RotateCamareY(turn);
  else
    aim.angle = CueAim::Between(0, aim.angle + turn * Clock::kStep);
  peer_->AimTurned(true);
  return true;
}

bool PoolCtr::PullCue(float force) {
  if (!aim.shown || !CanAjustCueDir()) return false;
  aim.pull = force;
  peer_->Pulled(force);
  return true;
}

void PoolCtr::AdjustSpin(float x, float y) {
  spx = x;
  spy = -y;
  peer_->SpinSet({x, y});
}

void PoolCtr::Shoot(float force) {
  if (!aim.shown || !CanResponsePlayUIEvent()) return;
  PoolData& match = PData();
  const int cue = CueId(true);
  const float strength = match.GetCueStrength(cue, force, CueLevel(true));
  const int level = CueLevel(IsSelfTurn());
  Strike({.strength = IsTutorial() ? std::max(strength, 4000.0f) : strength,
          .spx = match.GetCueSpin(cue, spx, level),
          .spy = match.GetCueSpin(cue, spy, level),
          .angle = aim.angle});
  hud_->HideHelpTip();
}

void PoolCtr::Strike(const Shot& shot, bool isNew) {
  Debuger::Log("Shot", "{} strikes with {:.0f} mm/s at {:.2f} degrees, spin {:.2f} {:.2f}",
               IsSelfTurn() ? "the player" : "the opponent", shot.strength, shot.angle, shot.spx, shot.spy);
  PData().recordShootData.Update(shot.strength, shot.spx, shot.spy, shot.angle,
                                 ballStates(m_PoolTable.balls));
  PData().recordShootData.comb = GameRoundState().combo;
  PData().recordShootData.isFirstShoot = m_PoolTable.isFirstShoot;
  VerifyTest::TestClientStart(m_PoolTable, shot.angle, shot.spx, shot.spy, shot.strength,
                              PData().contestType(), m_PoolTable.isFirstShoot);
  m_PoolTable.click(shot.strength, shot.spx, shot.spy, shot.angle);
  isNewShot = isNew;
  if (isNew && IsNet()) online_->Struck(shot);
  ChangeState(MatchStates::Running());
}

void PoolCtr::OnReplayShoot() {
  constexpr int64_t kFresh = 25000;  // ms: so long the other side may still want it
  const RecordShootData shot = PData().recordShootData;
  if (shot.poolBalls.empty()) return;
  m_PoolTable.SetBalls(ballPlaces(shot.poolBalls));
  for (PoolBall& ball : m_PoolTable.balls)
    if (ball.isAvailable) ball.Reset(true);
  GameRoundState().state = PoolRule::STATE_WAITING;
  GameRoundState().combo = shot.comb;
  m_PoolTable.isFirstShoot = shot.isFirstShoot;  // a break rolls differently
  const bool told =
      IsNet() && (IsSelfTurn() || IsComputerTurn()) && TimeUtil::CurrentTimeMills() - shot.shootTime < kFresh;
  Strike({shot.strength, shot.spx, shot.spy, shot.aimAngle}, told);
}

void PoolCtr::ChangeState(State<PoolCtr>* state) { m_StateMachine.ChangeState(state); }

void PoolCtr::StartRunning() {
  hud_->SettleRuleTips();
  if (GameRoundState().pushOutState != PoolRule::PUSH_OUT_RUNNING)
    hud_->UpdatePushOut(MatchHud::PushOut::Hidden, false);  // too late for this shot
  tableTouch.PutAway();
  aim.Strike();
  if (pocketPickCtr) pocketPickCtr->_Reset();
  show.StartRunning();
}

void PoolCtr::ChangeCue() {
  hud_->OnChangeCue(true, CueId(true));
  if (!IsNet() || IsSelfTurn()) hud_->UpdateUI_CueIcon(true);
}
