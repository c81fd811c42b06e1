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
constexpr int kTableDiffers = 22;      // `result`: the server's table differs, and is included
constexpr int kUnsettled = 0;          // `rrr_state`: the two results differ
constexpr int kSettled = 1;            // `rrr_state`: the round's result is final
constexpr float kTimeToSee = 2.5f;     // s between the end of the match and the result page
constexpr float kTimeToRead = 1.5f;    // s more if a reason is shown
constexpr float kResultTimeout = 8;    // s to wait for the server's result
constexpr float kResultExpected = 2;   // s until the player is told to wait
constexpr float kOppoGraceTime = 2;    // s, see OppoGraceTime
constexpr float kSilenceTimeout = 30;  // s without a message until the game logs in again

GameData& Data() { return GameData::Instance(); }
SyncData& Sync() { return Data().netData.resume_SyncData; }
NetMgr& Net() { return NetMgr::Instance(); }

bool IsPrepared(const std::shared_ptr<const CCRoomPlayerStatus>& player) {
  return player && player->round_prepare_state() != 0;
}
int Shots(const std::shared_ptr<const CCRoomPlayerStatus>& player) {
  return player ? player->once_game_statis().shoot_cnt() : 0;
}
/// Returns whether the ball lies outside the table, where the player can't grab it. The opponent may have
/// left the cue ball there.
bool IsBeyondRails(const pool::PoolBall& ball) {
  constexpr float kLength = 1085, kWidth = 595;  // mm from the middle to the rails' outer edge
  return std::abs(ball.x) > kLength || std::abs(ball.y) > kWidth;
}
/// Returns how many seconds the match still waits for the opponent to reconnect; below 0 if the opponent is
/// connected.
float OppoAwayTime() { return float(Sync().oppoOfflineEndTime - TimeUtil::CurrentTimeMills_Server()) / 1000; }
/// Returns whether an answer belongs to the match before, which the player left while the answer was on its
/// way.
bool IsOfOther(const CCSyncData& told) {
  const std::string known = Sync().oppoStatus ? Sync().oppoStatus->uid() : "";
  const std::string& opponent = told.oppo_player_status().uid();
  return !known.empty() && !opponent.empty() && opponent != known;
}
}  // namespace

OnlineMatch::OnlineMatch(Match& match)
    : events(match), mirror(match, events), relogin(match, *this), match(match) {
  Take(&OnlineMatch::NewShootResponse);
  Take(&OnlineMatch::PvpNewShootResponse);
  Take(&OnlineMatch::RoundPrepareResponse);
  Take(&OnlineMatch::RoundResultResponse);
  Take(&OnlineMatch::FreeBallMoveResponse);
  Take(&OnlineMatch::WaitOppoResponse);
  Take(&OnlineMatch::ForceGameOver);
  Take(&OnlineMatch::PvpResponse);
  // Both messages contain the whole state of the match: older messages no longer count.
  for (const int api : {CodeOf<CCLoginResponse>, CodeOf<CCNewMatchResponse>})
    Net().messages.On(api, *this, [this](const NetMessage&) { kept.clear(); });
  Net().IsView2D = [] { return !PlaySceneCtr::Instance() || PlaySceneCtr::Instance()->IsView2D(); };
}

template <class M>
void OnlineMatch::Take(void (OnlineMatch::*handler)(const M&)) {
  Net().messages.On<M>(*this, [this, handler](const M& message) {
    Receive([this, handler, message] { (this->*handler)(message); });
  });
}

void OnlineMatch::Receive(std::function<void()> message) {
  if (Net().messages.Scene() != NetScene::Play || match.IsReloginState() || match.IsGameEndState()) {
    const NetData& net = Data().netData;
    const bool isOnTheWay = net.playGameStateData.isvalid || net.MatchSuccess() || net.nextRound;
    if (isOnTheWay) kept.push_back(std::move(message));
    return;
  }
  if (!match.IsNet()) return;
  if (silence.playing()) Await();  // starts the 30 s again
  message();
}

void OnlineMatch::ReceiveKept() {
  for (auto& message : std::exchange(kept, {})) Receive(std::move(message));
}

void OnlineMatch::Begin() {
  Stop();
  if (match.IsNet()) relogin.Begin();
  isOver = false;
}

void OnlineMatch::Stop() {
  endTimer.kill();
  HideOppoOffline();
  events.Stop();
  mirror.StartTurn();
  relogin.Stop();
  silence.kill();
  settled = nullptr;
  again = reported = nullptr;
}

/// Called first in each step in which the match waits for somebody. Returns true if the match is over or the
/// game logs in again.
bool OnlineMatch::Interrupted() {
  if (HandleNetResponse_Win()) return true;
  const bool isConnected = Net().M_IsConnected() || Net().IsConnected();  // the first may be a second old
  // A login of the menu may have reported that the match is over. Then the server sends nothing more for this
  // table.
  if (isConnected && !Data().netData.HasAllResults()) return false;
  relogin.Start();
  return match.IsReloginState();
}

/// Starts to wait for the server, which alone can continue the match. If it sends nothing for 30 s, the
/// message that the match is over may have been lost: logs in again to find out.
void OnlineMatch::Await() {
  silence.kill();
  silence = after(
      *this, kSilenceTimeout,
      [this] {
        if (!match.IsPrepareState() && !match.IsWaitingRoundResultState()) return;
        OppoAwayTime() > 0 ? Await() : relogin.Start();
      },
      true);
}

// ---- a round

void OnlineMatch::EnterPrepare() {
  events.Stop();
  mirror.StartTurn();
  PData().oppoShootData.Init();  // a shot that hasn't been played by now belongs to the last round
  pool::RoundState& state = match.GameRoundState();
  match.M_PoolRule()->SetStateToNextRound(state);
  state.combineShot = state.bankShot = false;
  state.nInOne = 0;
  match.ballsLeft.UpdateBallSlot();
  match.Hud().UpdateUI_CueIcon(match.IsSelfTurn());
  match.Hud().SetGray(!match.IsSelfTurn());
  if (!IsPrepared(Sync().selfStatus)) Net().RoundPrepareRequest();
  ShowOppoOffline();
  Await();
}

void OnlineMatch::StepPrepare(float dt) {
  ReceiveKept();
  if (match.IsPrepareState() && !Interrupted()) mirror.Update(dt);
}

void OnlineMatch::RoundPrepareResponse(const CCRoundPrepareResponse& answer) {
  if (answer.result() != 0 || !match.IsPrepareState()) return;
  SyncData& sync = Sync();
  sync.oppoOfflineEndTime = -1;
  sync.roundEndTime = answer.round_end_time();
  sync.ComputeRoundLeftTime();
  match.GameRoundState().currentPlayer = sync.turn == 0 ? 0 : 1;
  match.ChangeState(MatchStates::Aim());
  HideOppoOffline();
}

void OnlineMatch::EnterAim() {
  events.Stop();
  mirror.StartTurn();
  // Both games must begin with the same aim. In the 2D view, the game that watches sends its cue's angle. In
  // the 3D view the shooter sends the view, because the view sets the aim.
  if (!match.IsComputerTurn() && match.IsSelfTurn() == bool(match.OrbitCamera())) events.ShowAim();
}

bool OnlineMatch::StepAim(float dt) {
  if (Interrupted()) return false;
  if (PData().OppoShootOK() && !match.IsSelfTurn()) {
    if (!mirror.Finish(PData().oppoShootData, dt)) return false;
    PData().SetOppoShootOK(false);
    Play(PData().oppoShootData);
    return false;
  }
  mirror.Update(dt);
  events.Update(dt);
  return true;
}

void OnlineMatch::NewShootResponse(const CCNewShootResponse& answer) {
  if (answer.result() != kTableDiffers || IsOfOther(answer.sync_data())) return;
  Sync().Update(answer.sync_data());
  if (Sync().IsDecided()) return;  // the opponent has just left: let the balls come to rest
  Debuger::LogWarning(kTag, "the server has refused a shot");
  Resume();
}

void OnlineMatch::PvpNewShootResponse(const CCPvpNewShootResponse& push) {
  PData().oppoShootData.Update(push.request().shoot_status());
}

/// Plays a shot of the opponent, or repeats an interrupted shot, from the recorded positions of the balls.
void OnlineMatch::Play(const ShootData& shot) {
  SetPoolBalls(ballPlaces(shot.ccballs));
  match.GameRoundState().callPocket_HoleId = shot.targetPocketId;
  match.aim.angle = CueAim::NormalizeAngle(shot.aimAngle);
  match.turn.Strike({shot.strength, shot.spx, shot.spy, shot.aimAngle}, false);
}

float OnlineMatch::OppoGraceTime() const {
  return match.IsSelfTurn() || match.IsComputerTurn() ? 0 : kOppoGraceTime;
}

void OnlineMatch::RoundOver() {
  events.Stop();
  if (const auto sync = std::exchange(settled, nullptr)) return ApplyAgreedTable(*sync);
  match.ChangeState(MatchStates::WaitResult());
}

void OnlineMatch::EnterWait() {
  match.Hud().SetGray(!match.IsSelfTurn());
  Report();
  ShowOppoOffline();
  Await();
}

void OnlineMatch::StepWait() { Interrupted(); }

void OnlineMatch::Report() {
  reported = std::exchange(again, nullptr);
  if (!reported) {
    const pool::RoundState& state = match.GameRoundState();
    reported = std::make_shared<CCRoundResultStatus>(
        ProtoHelper::CreateCCRoundResultStatus(match.M_PoolTable().balls, state, state.state));
  }
  Net().RoundResultRequest(*reported);
}

void OnlineMatch::RoundResultResponse(const CCRoundResultResponse& answer) {
  if (answer.result() != 0 || IsOfOther(answer.sync_data())) return;
  if (answer.rrr_state() == kUnsettled && match.IsWaittingState())
    match.ChangeState(MatchStates::WaitResult());
  if (answer.rrr_state() != kSettled) return;
  if (match.IsRunningState()) {
    settled = std::make_shared<CCSyncData>(answer.sync_data());  // used when the balls have come to rest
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

/// Sets the table to what the server's record says.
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
  // If the server counts the shots, it knows whether the break is over. This game may not have seen the
  // break, and only have placed the balls after it.
  if (sync.selfStatus && sync.selfStatus->has_once_game_statis())
    match.M_PoolTable().isFirstShoot = Shots(sync.selfStatus) + Shots(sync.oppoStatus) == 0;
  sync.isValid = false;
  sync.ComputeRoundLeftTime();

  const int pocket = sync.shootStatus ? sync.shootStatus->target_pocket_id() : -1;
  const bool self = match.IsSelfTurn();
  data.selfTargetPocketId = self ? pocket : -1;
  data.oppoTargetPocketId = self ? -1 : pocket;
  data.selfTargetPocketIdValid = self && pocket >= 0;
  data.oppoTargetPocketIdValid = !self && pocket >= 0;
  // Take only the opponent's cue from the server. It may not know yet that this player has changed cues.
  if (sync.oppoStatus) data.GetOppoData().cue_id = sync.oppoStatus->cue_id();
  for (const bool player : {true, false}) match.Hud().OnChangeCue(player, match.CueId(player));
  Data().runningData.roundTime = Var::ROUNDTIME;
  match.Hud().Set_TopUI_Valid();
  match.ballsLeft.UpdateBallSlot();
}

void OnlineMatch::SetPoolBalls(std::span<const pool::BallPlace> balls) {
  pool::PoolTable& table = match.M_PoolTable();
  table.SetBalls(balls);
  // Stop all movement and spin: the next shot must begin with the same state in both games.
  for (pool::PoolBall& ball : table.balls)
    if (ball.isAvailable) ball.Reset(false);
}

void OnlineMatch::GoOn() {
  Resume();
  ReceiveKept();
}

void OnlineMatch::Resume() {
  UpdateRoomStatus();
  // Set this now: a shot that is still in play is shown before the next turn begins.
  match.Hud().UpdateUI_CueIcon(match.IsSelfTurn());
  match.Hud().SetGray(!match.IsSelfTurn());
  Data().runningData.curPlayId = match.CurPlayId();
  match.Hud().UpdateUI_Role();
  // The opponent may have lost or regained the connection meanwhile.
  HideOppoOffline();
  ShowOppoConnection(OppoAwayTime());
  const SyncData& sync = Sync();
  match.M_PoolRule()->SetStateToNextRound(match.GameRoundState());
  settled = nullptr;

  if (sync.IsDecided()) return match.ChangeState(MatchStates::GameEnd());
  if (sync.roundEndTime == -1) return match.ChangeState(MatchStates::RoundPrepare());
  // Does the server have this player's result of the shot in play? 0: there was no shot; 1: no; 2: yes. If
  // the result doesn't say whose turn is next, the server has kept only its balls: then the shot is played
  // again, as for 1.
  const int own = sync.selfStatus ? sync.selfStatus->rrs().confirm_state() : 0;
  if (!sync.shootStatus || !sync.shootStatus->has_shooted() || own == 0) {
    match.ChangeState(MatchStates::Aim());
    if (match.IsSelfTurn()) events.LetGo();
    return;
  }
  if (own == 1 || sync.selfStatus->rrs().turn() == 0) {
    ShootData shot;
    shot.Update(*sync.shootStatus);
    return Play(shot);
  }
  again = std::make_shared<CCRoundResultStatus>(sync.selfStatus->rrs());
  SetPoolBalls(ProtoHelper::BallPlaces(again->balls()));
  // The player hasn't been told yet what was special about this shot. The combo in the server's record is
  // that of the shot before.
  const CCPotStatus& pots = again->pot_status();
  pool::RoundState& state = match.GameRoundState();
  state.combo = pots.comb();
  state.nInOne = pots.n_in_one();
  state.combineShot = pots.has_combintion_shooted();
  state.bankShot = pots.has_bank_shooted();
  state.winner = again->win();  // a shot that loses the match isn't praised
  match.ChangeState(MatchStates::WaitResult());
}

void OnlineMatch::FreeBallMoveResponse(const CCFreeballMoveResponse& answer) {
  if (answer.result() != kTableDiffers || !match.IsWaittingState()) return;
  SetPoolBalls(ProtoHelper::BallPlaces(answer.balls()));
}

// ---- the opponent's connection

void OnlineMatch::WaitOppoResponse(const CCWaitOppoResponse& push) {
  if (push.result() != 0) return;
  Sync().oppoOfflineEndTime = push.offline_end_time();
  if (match.IsPrepareState() || match.IsWaitingRoundResultState()) ShowOppoOffline();
}

void OnlineMatch::ShowOppoOffline() {
  if (Sync().oppoOfflineEndTime < 1) return HideOppoOffline();
  if (std::exchange(isOppoOffline, true)) return;
  constexpr float kShown = 25, kUntilShown = 10;  // s
  const float left = OppoAwayTime();
  match.Hud().ShowWaitingOppo(left);
  if (left < kShown) return;
  offlineTimer = after(*this, kUntilShown, [this, left] { ShowOppoConnection(left - kUntilShown); });
}

void OnlineMatch::HideOppoOffline() {
  offlineTimer.kill();
  if (std::exchange(isOppoOffline, false)) match.Hud().HideWaitingOppo();
  if (isOfflineShown) ShowOppoConnection(0);
}

void OnlineMatch::ShowOppoConnection(float awayTime) {
  isOfflineShown = awayTime > 0;
  match.Hud().UpateUI_OppoNetStateCtr(isOfflineShown ? MatchHud::kReconnecting : MatchHud::kConnected,
                                      awayTime);
}

// ---- the end

void OnlineMatch::EnterGameEnd() {
  // Close the question whether to leave: the match is over, and its result will follow.
  if (DlgPanelCtr* host = DlgPanelCtr::Instance(); host && host->visible<LeaveDlgCtr>())
    host->get<LeaveDlgCtr>()->OnCancle();
  events.Stop();
  HideOppoOffline();
  ShowOppoConnection(0);  // CCOppoNetStateResponse may have shown it, too
  if (isOver) return;
  constexpr float kRest = kResultTimeout - kResultExpected;
  const auto decide = [this] { Decide(Sync().game_state == SyncData::kWon); };
  const auto tell = [this, decide] {
    match.Hud().AddTip("Waiting for the result", {1, 1, 1, 1});
    endTimer = after(*this, kRest, decide, true);
  };
  endTimer = after(*this, kResultExpected, tell, true);
}

void OnlineMatch::StepGameEnd() { HandleNetResponse_Win(); }

bool OnlineMatch::HandleNetResponse_Win() {
  WinData& result = Data().netData.winData;
  if (!std::exchange(result.isValid, false)) return false;
  if (!match.IsGameEndState()) match.ChangeState(MatchStates::GameEnd());
  OnNetResponse_Win(result.isWin, result.isTourChampion, result.gameOverReason);
  return true;
}

void OnlineMatch::EndMeanwhile(bool isWin) {
  if (!HandleNetResponse_Win()) Decide(isWin);
}

/// Ends the match without the server's result, which may have been lost with the connection. `isWin` is what
/// the match itself says.
void OnlineMatch::Decide(bool isWin) {
  constexpr int kFinal = 2;
  const bool isChampion = isWin && PData().isTour && PData().tourTurn == kFinal;
  WinData& result = Data().netData.winData;
  result.isTourChampion = isChampion;
  result.isProvisional = true;
  OnNetResponse_Win(isWin, isChampion, -1);
}

void OnlineMatch::OnNetResponse_Win(bool isWin, bool isChampion, int gameOverReason) {
  if (std::exchange(isOver, true)) return;
  Data().SetWinner(isWin);
  const PoolData& data = PData();
  match.Hud().AddTip(isWin ? Dsp::SELF_WIN : Dsp::SELF_LOSE, MColor::YELLOW_PLAY_TIP);
  const std::string why = isWin ? data.GetGameOverReasonDsp(gameOverReason) : data.GetGameReasultReasonDsp();
  if (!why.empty()) match.Hud().AddTip(why, {1, 1, 1, 1});
  endTimer.kill();
  endTimer = after(
      *this, why.empty() ? kTimeToSee : kTimeToSee + kTimeToRead,
      [this, isWin, isChampion] {
        PData().CountResult(isWin, isChampion);
        match.playSceneCtr->ShowGameReulst();
      },
      true);
}

void OnlineMatch::ForceGameOver(const CCEnforceGameOverResponse& push) {
  if (push.result() != 0) return;
  match.ChangeState(MatchStates::GameEnd());
  match.playSceneCtr->OnBack2Menu();
  GameMgr::Instance().ResumeGame();
  UIMgr2D::Instance().UpdateUI_Menu();
  UIAPI::ShowMsgBox(push.title(), push.des(), "OK");
}
