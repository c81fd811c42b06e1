#include "match/online/OnlineMatch.h"

#include <cmath>

#include "core/log/Debuger.h"
#include "core/time/TimeUtil.h"
#include "core/values/Dsp.h"
#include "core/values/MColor.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "data/match/BallPlaces.h"
#include "data/match/ProtoHelper.h"
#include "data/match/RunningData.h"
#include "match/MatchStates.h"
#include "match/PlaySceneCtr.h"
#include "net/NetMgr.h"
#include "proto/login.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/opponent.h"
#include "ui/GameMgr.h"
#include "ui/UIMsgBox.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/host/UIMgr2D.h"
#include "ui/prompts/TipDlgCtr.h"

using pool::PoolRule;

namespace {
constexpr auto kTag = "OnlineMatch";
constexpr int kTableDiffers = 22;         // `result`: the server's table differs, and is included
constexpr int kResultOpen = 0;            // `rrr_state`: not final, and the server needs this game's result
constexpr int kResultFinal = 1;           // `rrr_state`: the round's result is final
constexpr float kResultPageDelay = 2.5f;  // s between the end of the match and the result page
constexpr float kReasonDelay = 1.5f;      // s more if the HUD also shows why the match has ended
constexpr float kResultTimeout = 8;       // s to wait for the server's result of the match
constexpr float kWaitingTipDelay = 2;     // s until the HUD says that it waits; part of kResultTimeout
constexpr float kOppoGraceTime = 2;       // s, see OppoGraceTime
constexpr float kServerTimeout = 30;      // s without a message until the game logs in again

GameData& Data() { return GameData::Instance(); }
SyncData& Sync() { return Data().netData.resume_SyncData; }
NetMgr& Net() { return NetMgr::Instance(); }

/// Returns whether the server knows that the player is ready for the round.
bool IsPrepared(const std::shared_ptr<const CCRoomPlayerStatus>& player) {
  return player && player->round_prepare_state() != 0;
}
int ShotCount(const std::shared_ptr<const CCRoomPlayerStatus>& player) {
  return player ? player->once_game_statis().shoot_cnt() : 0;
}
/// Returns whether the ball lies outside the table, where the player can't grab it. The opponent may have
/// left the cue ball there.
bool IsBeyondRails(const pool::PoolBall& ball) {
  constexpr float kHalfLength = 1085, kHalfWidth = 595;  // mm from the middle to the rails' outer edge
  return std::abs(ball.x) > kHalfLength || std::abs(ball.y) > kHalfWidth;
}
/// Returns how many seconds the match still waits for the opponent to reconnect; below 0 if the opponent is
/// connected.
float RemainingOppoWait() {
  return float(Sync().oppoOfflineEndTime - TimeUtil::CurrentTimeMills_Server()) / 1000;
}
/// Returns whether `table` belongs to the previous match. The player has left that match while the server's
/// message was on its way.
bool IsOfPreviousMatch(const CCSyncData& table) {
  const std::string current = Sync().oppoStatus ? Sync().oppoStatus->uid() : "";
  const std::string& opponent = table.oppo_player_status().uid();
  return !current.empty() && !opponent.empty() && opponent != current;
}
}  // namespace

OnlineMatch::OnlineMatch(Match& match)
    : sender(match), mirror(match, sender), relogin(match, *this), match(match) {
  AddMessageHandler(&OnlineMatch::NewShootResponse);
  AddMessageHandler(&OnlineMatch::PvpNewShootResponse);
  AddMessageHandler(&OnlineMatch::RoundPrepareResponse);
  AddMessageHandler(&OnlineMatch::RoundResultResponse);
  AddMessageHandler(&OnlineMatch::FreeBallMoveResponse);
  AddMessageHandler(&OnlineMatch::WaitOppoResponse);
  AddMessageHandler(&OnlineMatch::ForceGameOver);
  AddMessageHandler(&OnlineMatch::PvpResponse);
  // Both messages contain the whole state of the match, so all older messages are out of date.
  for (const int api : {CodeOf<CCLoginResponse>, CodeOf<CCNewMatchResponse>})
    Net().messages.On(api, *this, [this](const NetMessage&) { keptMessages.clear(); });
  Net().IsView2D = [] { return !PlaySceneCtr::Instance() || PlaySceneCtr::Instance()->IsView2D(); };
}

template <class M>
void OnlineMatch::AddMessageHandler(void (OnlineMatch::*handler)(const M&)) {
  Net().messages.On<M>(*this, [this, handler](const M& message) {
    Receive([this, handler, message] { (this->*handler)(message); });
  });
}

void OnlineMatch::Receive(std::function<void()> handler) {
  if (Net().messages.Scene() != NetScene::Play || match.IsReloginState() || match.IsGameEndState()) {
    const NetData& net = Data().netData;
    const bool isOnTheWay = net.playGameStateData.isvalid || net.MatchSuccess() || net.nextRound;
    if (isOnTheWay) keptMessages.push_back(std::move(handler));
    return;
  }
  if (!match.IsNet()) return;
  if (serverTimeout.playing()) RestartServerTimeout();
  handler();
}

void OnlineMatch::ReceiveKeptMessages() {
  for (auto& handler : std::exchange(keptMessages, {})) Receive(std::move(handler));
}

void OnlineMatch::Begin() {
  Stop();
  if (match.IsNet()) relogin.Begin();
  isResultShown = false;
}

void OnlineMatch::Stop() {
  endTimer.kill();
  HideOppoOffline();
  sender.Stop();
  mirror.Reset();
  relogin.Stop();
  serverTimeout.kill();
  pendingRoundResult = nullptr;
  resultToResend = reportedResult = nullptr;
}

/// Ends the match if the server's result has arrived, and logs in again if the connection is lost. Returns
/// true if the match is over or the game logs in again. Call it first in each step of a state that needs the
/// server.
bool OnlineMatch::HandleInterruption() {
  if (HandleNetResponse_Win()) return true;
  // M_IsConnected returns the result of the last check. IsConnected checks again before the match is
  // interrupted.
  const bool isConnected = Net().M_IsConnected() || Net().IsConnected();
  // A login of the menu may have reported that the match is over. Then the server sends nothing more for this
  // table.
  if (isConnected && !Data().netData.HasAllResults()) return false;
  relogin.Start();
  return match.IsReloginState();
}

/// Starts to wait for the server's next message, without which the match can't continue. If no message
/// arrives in time, the message that the match is over may have been lost. Then the game logs in again to
/// find out. While the opponent is away, the game waits longer.
void OnlineMatch::RestartServerTimeout() {
  serverTimeout.kill();
  serverTimeout = after(
      *this, kServerTimeout,
      [this] {
        if (!match.IsPrepareState() && !match.IsWaitingRoundResultState()) return;
        RemainingOppoWait() > 0 ? RestartServerTimeout() : relogin.Start();
      },
      /*realTime=*/true);
}

// ---- a round

void OnlineMatch::EnterPrepare() {
  sender.Stop();
  mirror.Reset();
  PData().oppoShootData.Init();  // a shot that hasn't been played yet belongs to the last round
  pool::RoundState& state = match.GameRoundState();
  match.M_PoolRule()->SetStateToNextRound(state);
  state.combineShot = state.bankShot = false;
  state.nInOne = 0;
  match.ballsLeft.UpdateBallSlot();
  match.Hud().UpdateUI_CueIcon(match.IsSelfTurn());
  match.Hud().SetGray(!match.IsSelfTurn());
  if (!IsPrepared(Sync().selfStatus)) Net().RoundPrepareRequest();
  ShowOppoOffline();
  RestartServerTimeout();
}

void OnlineMatch::StepPrepare(float dt) {
  ReceiveKeptMessages();
  if (match.IsPrepareState() && !HandleInterruption()) mirror.Update(dt);
}

void OnlineMatch::RoundPrepareResponse(const CCRoundPrepareResponse& answer) {
  if (answer.result() != Var::RESULT_OK || !match.IsPrepareState()) return;
  SyncData& sync = Sync();
  sync.oppoOfflineEndTime = -1;
  sync.roundEndTime = answer.round_end_time();
  sync.ComputeRoundLeftTime();
  match.GameRoundState().currentPlayer = sync.turn == 0 ? 0 : 1;
  match.ChangeState(MatchStates::Aim());
  HideOppoOffline();
}

void OnlineMatch::EnterAim() {
  sender.Stop();
  mirror.Reset();
  // Both games must begin with the same aim. In the 2D view, the game of the player who doesn't shoot sends
  // its cue's angle. In the 3D view, the shooter's game sends the view, because the view sets the aim.
  const bool is3dView = match.OrbitCamera() != nullptr;
  if (!match.IsComputerTurn() && match.IsSelfTurn() == is3dView) sender.SendFirstAim();
}

bool OnlineMatch::StepAim(float dt) {
  if (HandleInterruption()) return false;
  if (PData().OppoShootOK() && !match.IsSelfTurn()) {
    const bool isReady = mirror.MoveToShot(PData().oppoShootData, dt);
    if (!isReady) return false;
    PData().SetOppoShootOK(false);
    PlayShot(PData().oppoShootData);
    return false;
  }
  mirror.Update(dt);
  sender.Update(dt);
  return true;
}

void OnlineMatch::NewShootResponse(const CCNewShootResponse& answer) {
  if (answer.result() != kTableDiffers || IsOfPreviousMatch(answer.sync_data())) return;
  Sync().Update(answer.sync_data());
  if (Sync().IsDecided()) return;  // the opponent has just left: the match ends when the balls are at rest
  Debuger::LogWarning(kTag, "the server has refused a shot");
  ContinueFromRecord();
}

void OnlineMatch::PvpNewShootResponse(const CCPvpNewShootResponse& push) {
  PData().oppoShootData.Update(push.request().shoot_status());
}

/// Plays a shot of the opponent, or repeats an interrupted shot, from the recorded positions of the balls.
void OnlineMatch::PlayShot(const ShootData& shot) {
  SetPoolBalls(ballPlaces(shot.ccballs));
  match.GameRoundState().callPocket_HoleId = shot.targetPocketId;
  match.aim.angle = CueAim::NormalizeAngle(shot.aimAngle);
  match.turn.Strike({shot.strength, shot.spx, shot.spy, shot.aimAngle}, /*isNew=*/false);
}

float OnlineMatch::OppoGraceTime() const {
  return match.IsSelfTurn() || match.IsComputerTurn() ? 0 : kOppoGraceTime;
}

void OnlineMatch::RoundOver() {
  sender.Stop();
  if (const auto sync = std::exchange(pendingRoundResult, nullptr)) return ApplyAgreedTable(*sync);
  match.ChangeState(MatchStates::WaitResult());
}

void OnlineMatch::EnterWait() {
  match.Hud().SetGray(!match.IsSelfTurn());
  ReportResult();
  ShowOppoOffline();
  RestartServerTimeout();
}

void OnlineMatch::StepWait() { HandleInterruption(); }

void OnlineMatch::ReportResult() {
  reportedResult = std::exchange(resultToResend, nullptr);
  if (!reportedResult) {
    const pool::RoundState& state = match.GameRoundState();
    reportedResult = std::make_shared<CCRoundResultStatus>(
        ProtoHelper::CreateCCRoundResultStatus(match.M_PoolTable().balls, state, state.state));
  }
  Net().RoundResultRequest(*reportedResult);
}

void OnlineMatch::RoundResultResponse(const CCRoundResultResponse& answer) {
  if (answer.result() != Var::RESULT_OK || IsOfPreviousMatch(answer.sync_data())) return;
  // While a player still aims (`IsWaittingState`), this game hasn't sent its result yet. The state WaitResult
  // sends it.
  if (answer.rrr_state() == kResultOpen && match.IsWaittingState())
    match.ChangeState(MatchStates::WaitResult());
  if (answer.rrr_state() != kResultFinal) return;
  if (match.IsRunningState()) {
    pendingRoundResult = std::make_shared<CCSyncData>(answer.sync_data());
  } else {
    ApplyAgreedTable(answer.sync_data());
  }
}

void OnlineMatch::ApplyAgreedTable(const CCSyncData& sync) {
  HideOppoOffline();
  if (!match.IsWaittingState()) match.PraiseShot();  // during an aim, the last shot has already been praised
  Sync().Update(sync);
  UpdateRoomStatus();
  match.ChangeState(Sync().IsDecided() ? MatchStates::GameEnd() : MatchStates::RoundPrepare());
}

/// Sets the turn, the balls, the called pocket and the cues to what the server's record says.
void OnlineMatch::UpdateRoomStatus() {
  SyncData& sync = Sync();
  PoolData& data = PData();
  pool::RoundState& state = match.GameRoundState();
  state.state = PoolRule::STATE_WAITING;
  state.winner = -1;  // only the server decides who has won
  state.currentPlayer = sync.turn == 0 ? 0 : 1;
  state.combo = sync.combo;
  state.isFreeBall = sync.freeBallState >= 0;
  state.pushOutState = sync.pushOutState;
  state.campstate = sync.camp;
  SetPoolBalls(ballPlaces(sync.ccballs));
  if (match.IsBallInHand() && IsBeyondRails(match.M_PoolTable().balls[0]))
    match.M_PoolRule()->PutOnHeadSpot(match.M_PoolTable().balls);
  // If the server counts the shots, it knows whether the break is over. This game may have missed the break,
  // and have received only the balls' positions after it.
  if (sync.selfStatus && sync.selfStatus->has_once_game_statis())
    match.M_PoolTable().isFirstShoot = ShotCount(sync.selfStatus) + ShotCount(sync.oppoStatus) == 0;
  sync.isValid = false;  // this record has been used
  sync.ComputeRoundLeftTime();

  const int pocket = sync.shootStatus ? sync.shootStatus->target_pocket_id() : -1;
  const bool isSelfTurn = match.IsSelfTurn();
  data.selfTargetPocketId = isSelfTurn ? pocket : -1;
  data.oppoTargetPocketId = isSelfTurn ? -1 : pocket;
  data.selfTargetPocketIdValid = isSelfTurn && pocket >= 0;
  data.oppoTargetPocketIdValid = !isSelfTurn && pocket >= 0;
  // Take only the opponent's cue from the server. It may not know yet that this player has changed cues.
  if (sync.oppoStatus) data.GetOppoData().cue_id = sync.oppoStatus->cue_id();
  for (const bool isSelf : {true, false}) match.Hud().OnChangeCue(isSelf, match.CueId(isSelf));
  Data().runningData.roundTime = Var::ROUNDTIME;
  match.Hud().Set_TopUI_Valid();
  match.ballsLeft.UpdateBallSlot();
}

void OnlineMatch::SetPoolBalls(std::span<const pool::BallPlace> balls) {
  pool::PoolTable& table = match.M_PoolTable();
  table.SetBalls(balls);
  // Stop all movement and spin: the next shot must begin with the same state in both games.
  for (pool::PoolBall& ball : table.balls)
    if (ball.isAvailable) ball.Reset(/*resetQuat=*/false);
}

void OnlineMatch::ContinueFromRecord() {
  EnterRecordedState();
  ReceiveKeptMessages();
  // The opponent may have lost or regained the connection meanwhile, even after the server wrote the record.
  if (!match.IsGameEndState()) ShowOppoConnection(RemainingOppoWait());
}

/// Sets the table to what the server's record says, and enters the state that the match has there.
void OnlineMatch::EnterRecordedState() {
  UpdateRoomStatus();
  // Show the player in turn on the HUD. The start of a turn would do this, but a shot that is still in play
  // comes first.
  match.Hud().UpdateUI_CueIcon(match.IsSelfTurn());
  match.Hud().SetGray(!match.IsSelfTurn());
  Data().runningData.curPlayId = match.CurPlayId();
  match.Hud().UpdateUI_Role();
  HideOppoOffline();
  const SyncData& sync = Sync();
  match.M_PoolRule()->SetStateToNextRound(match.GameRoundState());
  pendingRoundResult = nullptr;

  if (sync.IsDecided()) return match.ChangeState(MatchStates::GameEnd());
  if (sync.roundEndTime == -1) return match.ChangeState(MatchStates::RoundPrepare());
  // Whether the server has this player's result of the shot in play. 0: there was no shot; 1: no; 2: yes.
  constexpr int kNoShot = 0, kNotConfirmed = 1;
  const int confirmState = sync.selfStatus ? sync.selfStatus->rrs().confirm_state() : kNoShot;
  if (!sync.shootStatus || !sync.shootStatus->has_shooted() || confirmState == kNoShot) {
    match.ChangeState(MatchStates::Aim());
    if (match.IsSelfTurn()) sender.ReleaseControls();
    return;
  }
  // If the result doesn't say whose turn is next, the server has stored only its balls. Then the shot must be
  // played again, too.
  if (confirmState == kNotConfirmed || sync.selfStatus->rrs().turn() == 0) {
    ShootData shot;
    shot.Update(*sync.shootStatus);
    return PlayShot(shot);
  }
  resultToResend = std::make_shared<CCRoundResultStatus>(sync.selfStatus->rrs());
  SetPoolBalls(ProtoHelper::BallPlaces(resultToResend->balls()));
  // The HUD hasn't praised this shot yet, so take what was special about it from its result. The combo in the
  // server's record is that of the shot before.
  const CCPotStatus& pots = resultToResend->pot_status();
  pool::RoundState& state = match.GameRoundState();
  state.combo = pots.comb();
  state.nInOne = pots.n_in_one();
  state.combineShot = pots.has_combintion_shooted();
  state.bankShot = pots.has_bank_shooted();
  state.winner = resultToResend->win();  // a shot that loses the match isn't praised
  match.ChangeState(MatchStates::WaitResult());
}

void OnlineMatch::FreeBallMoveResponse(const CCFreeballMoveResponse& answer) {
  if (answer.result() != kTableDiffers || !match.IsWaittingState()) return;
  SetPoolBalls(ProtoHelper::BallPlaces(answer.balls()));
}

// ---- the opponent's connection

void OnlineMatch::WaitOppoResponse(const CCWaitOppoResponse& push) {
  if (push.result() != Var::RESULT_OK) return;
  Sync().oppoOfflineEndTime = push.offline_end_time();
  if (match.IsPrepareState() || match.IsWaitingRoundResultState()) ShowOppoOffline();
}

void OnlineMatch::ShowOppoOffline() {
  if (Sync().oppoOfflineEndTime < 1) return HideOppoOffline();
  if (std::exchange(isWaitingShown, true)) return;
  const float wait = RemainingOppoWait();
  match.Hud().ShowWaitingOppo(wait);
  // If the wait is long, the HUD soon also shows beside the opponent that they reconnect.
  constexpr float kLongWait = 25, kReconnectingDelay = 10;  // s
  if (wait < kLongWait) return;
  reconnectingTimer =
      after(*this, kReconnectingDelay, [this, wait] { ShowOppoConnection(wait - kReconnectingDelay); });
}

void OnlineMatch::HideOppoOffline() {
  reconnectingTimer.kill();
  if (std::exchange(isWaitingShown, false)) match.Hud().HideWaitingOppo();
  if (isReconnectingShown) ShowOppoConnection(/*remainingWait=*/0);
}

void OnlineMatch::ShowOppoConnection(float remainingWait) {
  isReconnectingShown = remainingWait > 0;
  match.Hud().UpateUI_OppoNetStateCtr(isReconnectingShown ? MatchHud::kReconnecting : MatchHud::kConnected,
                                      remainingWait);
}

// ---- the end

void OnlineMatch::EnterGameEnd() {
  // Close the dialog that asks whether to leave: the match is over, and its result will follow.
  if (DlgPanelCtr* host = DlgPanelCtr::Instance(); host && host->isVisible<LeaveDlgCtr>())
    host->get<LeaveDlgCtr>()->OnCancle();
  sender.Stop();
  HideOppoOffline();
  ShowOppoConnection(/*remainingWait=*/0);  // CCOppoNetStateResponse may have shown a lost connection
  if (isResultShown) return;
  constexpr float kRemainingTime = kResultTimeout - kWaitingTipDelay;
  const auto endMatch = [this] { EndWithoutServerResult(Sync().game_state == SyncData::kWon); };
  const auto showWaitingTip = [this, endMatch] {
    match.Hud().AddTip("Waiting for the result", {1, 1, 1, 1});
    endTimer = after(*this, kRemainingTime, endMatch, /*realTime=*/true);
  };
  endTimer = after(*this, kWaitingTipDelay, showWaitingTip, /*realTime=*/true);
}

void OnlineMatch::StepGameEnd() { HandleNetResponse_Win(); }

bool OnlineMatch::HandleNetResponse_Win() {
  WinData& result = Data().netData.winData;
  if (!std::exchange(result.isValid, false)) return false;
  if (!match.IsGameEndState()) match.ChangeState(MatchStates::GameEnd());
  OnNetResponse_Win(result.isWin, result.isTourChampion, result.gameOverReason);
  return true;
}

void OnlineMatch::EndMissedMatch(bool isWin) {
  if (!HandleNetResponse_Win()) EndWithoutServerResult(isWin);
}

/// Ends the match without the server's result, which may have been lost with the connection. `isWin`: the
/// player has won, as far as this game knows.
void OnlineMatch::EndWithoutServerResult(bool isWin) {
  constexpr int kFinalRound = 2;  // the rounds of a tournament are 0, 1 and 2
  const bool isChampion = isWin && PData().isTour && PData().tourTurn == kFinalRound;
  WinData& result = Data().netData.winData;
  result.isTourChampion = isChampion;
  result.isProvisional = true;
  OnNetResponse_Win(isWin, isChampion, /*gameOverReason=*/-1);  // -1: unknown
}

void OnlineMatch::OnNetResponse_Win(bool isWin, bool isChampion, int gameOverReason) {
  if (std::exchange(isResultShown, true)) return;
  Data().SetWinner(isWin);
  const PoolData& data = PData();
  match.Hud().AddTip(isWin ? Dsp::SELF_WIN : Dsp::SELF_LOSE, MColor::YELLOW_PLAY_TIP);
  const std::string reason =
      isWin ? data.GetGameOverReasonDsp(gameOverReason) : data.GetGameReasultReasonDsp();
  if (!reason.empty()) match.Hud().AddTip(reason, {1, 1, 1, 1});
  endTimer.kill();
  endTimer = after(
      *this, reason.empty() ? kResultPageDelay : kResultPageDelay + kReasonDelay,
      [this, isWin, isChampion] {
        PData().CountResult(isWin, isChampion);
        match.playSceneCtr->ShowGameReulst();
      },
      /*realTime=*/true);
}

void OnlineMatch::ForceGameOver(const CCEnforceGameOverResponse& push) {
  if (push.result() != Var::RESULT_OK) return;
  match.ChangeState(MatchStates::GameEnd());
  match.playSceneCtr->OnBack2Menu();
  GameMgr::Instance().ResumeGame();
  UIMgr2D::Instance().UpdateUI_Menu();
  UIAPI::ShowMsgBox(push.title(), push.des(), "OK");
}
