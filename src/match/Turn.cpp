#include "match/Turn.h"

#include <algorithm>
#include <utility>

#include "core/log/Debuger.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "data/match/BallPlaces.h"
#include "data/match/RunningData.h"
#include "data/match/VerifyTest.h"
#include "match/MatchStates.h"
#include "match/PlaySceneCtr.h"
#include "match/TipText.h"
#include "match/online/OnlineMatch.h"
#include "platform/Platform.h"
#include "pool/NineBallVsRule.h"

using pool::NineBallVsRule;
using pool::PoolRule;
using pool::VSRule;

namespace {
constexpr int kCountdown = 5;  // the last seconds of a turn, which the HUD counts down

RunningData& GetRunningData() { return GameData::Instance().runningData; }
}  // namespace

void Turn::Reset() {
  m_LastPlayId = -1;
  computer.Reset();
}

void Turn::Start() {
  MatchHud& hud = match.Hud();
  hud.Set_TopUI_Valid();
  match.aim.shown = true;
  match.display.StartAim();
  match.tableTouch.StartTurn();
  match.spx = match.spy = 0;
  match.aim.pull = 0;
  hud.ResetControls();

  hasUncountedShot = false;  // if the last shot was interrupted, it won't be repeated any more
  PData().curPlayId = GetRunningData().curPlayId = match.CurPlayId();
  GetRunningData().roundTime = StartRoundTime();
  clockReadAt = clockNow().wallMs;
  match.ballsLeft.UpdateBallSlot();
  ShowTips();
  match.pocketCall.HandleTargetPocketPick();
  computer.Reset();
  if (match.IsComputerTurn()) computer.Start();
  CheckShowPushOut();
  match.ballsLeft.ShowBallLight();
  hud.UpdateUI_CueIcon(match.IsSelfTurn());
  hud.SetGray(match.IsVs() && !match.IsSelfTurn());
  ShowHelp();
  m_LastPlayId = match.CurPlayId();
  tipTimed = false;
  if (match.IsNet()) match.Online().EnterAim();
}

void Turn::Step(float dt) {
  if (match.IsNet() && !match.Online().StepAim(dt)) return;
  HandleRoundTime(dt);
  if (!match.IsWaittingState()) return;
  if (match.IsComputerTurn()) computer.Update(dt);
  match.tableTouch.Update();
}

// ---- the clock

float Turn::StartRoundTime() {
  // FINAL_ROUNDTIME is the time of a whole turn, for the HUD's bar.
  if (match.IsNet()) {  // after an interruption, ROUNDTIME may be only the rest of a turn
    // After a slow login, the game's server time is behind, and ROUNDTIME is too long. The server refuses
    // shots after the real end of the turn.
    if (match.IsSelfTurn()) {
      const float timeAdd =
          PData().GetRoundTimeAdd(match.CueId(/*isSelf=*/true), match.CueLevel(/*isSelf=*/true));
      const float wholeTurn = std::max(PData().roundTime, Var::STANDARD_ROUNDTIME) + timeAdd;
      Var::ROUNDTIME = std::min(Var::ROUNDTIME, wholeTurn);
    }
    Var::FINAL_ROUNDTIME = std::max(Var::ROUNDTIME, Var::STANDARD_ROUNDTIME);
    return Var::ROUNDTIME;
  }
  // Offline, the cue of the player at this device decides the time of both players.
  Var::FINAL_ROUNDTIME =
      Var::STANDARD_ROUNDTIME_LOC +
      PData().GetRoundTimeAdd(match.CueId(/*isSelf=*/true), match.CueLevel(/*isSelf=*/true));
  return Var::FINAL_ROUNDTIME;
}

void Turn::HandleRoundTime(float dt) {
  const bool isNet = match.IsNet();
  match.Hud().UpdateUI_Role();
  if (!isNet && match.playSceneCtr && match.playSceneCtr->IsCovered()) {  // offline, dialogs stop the clock
    match.Hud().HideLeftTime();
    tipTimed = false;  // the countdown appears again when the clock continues
    return;
  }
  // In the player's online turn, real time counts, because the server counts it, too. On a slow machine, the
  // steps (`dt`) cover less time than has really passed. In the opponent's turn, this is welcome: the clock
  // runs slower, and the opponent's shot may still be on its way.
  const int64_t now = clockNow().wallMs, passed = now - std::exchange(clockReadAt, now);
  float& secondsLeft = GetRunningData().roundTime;
  secondsLeft -= isNet && match.IsSelfTurn() ? float(passed) / 1000 : dt;
  if (secondsLeft <= (isNet ? -match.Online().OppoGraceTime() : 0))
    match.M_PoolRule()->onTimeOver(match.GameRoundState(), match.M_PoolTable().balls);
  if (!match.IsTutorial() && !tipTimed && int(secondsLeft) <= kCountdown) {
    tipTimed = true;
    match.Hud().ShowLeftTime(int(secondsLeft), match.IsSelfTurn());
  }
}

// ---- tips

void Turn::ShowTips() {
  const bool newPlayer = match.CurPlayId() != m_LastPlayId;
  if (newPlayer && match.IsVs()) {
    match.Hud().AddTip(match.IsSelfTurn() ? Dsp::SELF_TURN : Dsp::OPPO_TURN, {1, 1, 1, 1});
    if (match.IsSelfTurn()) Platform::Vibrate(/*seconds=*/0.35f);
    if (!match.IsShowBreakOffArea()) return;  // the large text is enough, except before the break
  }
  if (match.IsTutorial()) return;
  if (match.IsShowBreakOffArea())
    match.M_PoolRule()->OnTip(VSRule::TIP_BREAKING, match.CurPlayId());
  else if (newPlayer)  // two players at one device: a large text that both can read
    match.Hud().AddTip(TipText(VSRule::TIP_TURN, PData().GetCurPlayerDspName(match.CurPlayId())),
                       {1, 1, 1, 1});
}

void Turn::ShowHelp() {
  MatchHud& hud = match.Hud();
  // Most tips appear before every shot, except with ball in hand after a foul. The tips about the opponent's
  // state and the chat appear only when the turn has passed to the player.
  const bool fitsTurn =
      hud.MayShowHelpTipBeforeEachShot() ? !match.IsFreeBall() : match.CurPlayId() != m_LastPlayId;
  if (fitsTurn && match.IsSelfTurn() && !match.IsTutorial())
    hud.ShowHelpTip();
  else
    hud.HideHelpTip();
}

void Turn::CheckShowPushOut() {
  using enum MatchHud::PushOut;
  const pool::RoundState& state = match.GameRoundState();
  const auto button = !PData().Is9BallMode()                           ? Hidden
                      : state.pushOutState == PoolRule::PUSH_OUT_START ? Offered
                      : NineBallVsRule::IsValidPushOut(state)          ? Running
                      : NineBallVsRule::MayGiveUp(state)               ? MayGiveUp
                                                                       : Hidden;
  match.Hud().UpdatePushOut(button, match.IsSelfTurn() || !match.IsVs());
}

void Turn::TakePushOut() {
  match.M_PoolRule()->onPushOut(match.GameRoundState());
  CheckShowPushOut();
  match.ballsLeft.ShowBallLight();
}

// ---- the shot

void Turn::Strike(const CueAim::Shot& shot, bool isNew) {
  Debuger::Log("Shot", "{} strikes with {:.0f} mm/s at {:.2f} degrees, spin {:.2f} {:.2f}",
               match.IsSelfTurn() ? "the player" : "the opponent", shot.strength, shot.angle, shot.spx,
               shot.spy);
  pool::PoolTable& table = match.M_PoolTable();
  RecordShootData& record = PData().recordShootData;
  record.Update(shot.strength, shot.spx, shot.spy, shot.angle, ballStates(table.balls));
  record.comb = table.roundstate.combo;
  record.isFirstShoot = table.isFirstShoot;
  VerifyTest::TestClientStart(table, shot.angle, shot.spx, shot.spy, shot.strength, PData().contestType(),
                              table.isFirstShoot);
  table.click(shot.strength, shot.spx, shot.spy, shot.angle);
  rollingTime = 0;
  if (isNew) {
    hasUncountedShot = true;
    if (match.IsNet() && match.IsSelfTurn()) PData().UseDurability(match.CueId(/*isSelf=*/true));
    match.Listener().Struck(shot);
  }
  match.ChangeState(MatchStates::Running());
}

/// An online opponent may have placed the cue ball beyond the rails. There it would roll for minutes, and
/// block the match. No other shot takes 20 s, so the rest of such a shot is simulated much faster, with the
/// same result.
void Turn::UpdateShot(float dt) {
  constexpr float kMaxShotTime = 20;  // s
  constexpr float kSpeedUp = 100;
  rollingTime += dt;
  match.M_PoolTable().tick(rollingTime > kMaxShotTime ? dt * kSpeedUp : dt);
}

void Turn::CountShot() {
  if (!std::exchange(hasUncountedShot, false) || !match.IsSelfTurn()) return;
  const pool::RoundState& shot = match.GameRoundState();
  if (!shot.fouled) PoolData::onAchievementProgress.Invoke(PoolData::COUNTED_CLEAN_SHOT, 1);
  if (shot.fouled || shot.validPotCnt < 1) return;
  PoolData::onAchievementProgress.Invoke(PoolData::COUNTED_POTS, shot.validPotCnt);
  VSStatisData& best = PData().vsStatisData;
  best.maxComboInOneRound = std::max(best.maxComboInOneRound, shot.combo);
  best.maxPottedInOneShoot = std::max(best.maxPottedInOneShoot, shot.validPotCnt);
  best.pottedCountInOneTurn += shot.validPotCnt;
}
