#include "match/online/MatchRelogin.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "match/MatchStates.h"
#include "match/PlaySceneCtr.h"
#include "match/online/OnlineMatch.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/login.h"
#include "proto/match.h"
#include "proto/player.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/prompts/TipDlgCtr.h"

namespace {
/// Returns the round of the tournament to which the offered match belongs, from 0 like PoolData::tourTurn.
int TournamentRound(const PlayGameStateData& offered) { return offered.tour_turn - 1; }
}  // namespace

MatchRelogin::MatchRelogin(Match& match, OnlineMatch& online) : match(match), online(online) {
  NetMgr& net = NetMgr::Instance();
  net.messages.On(CodeOf<CCLoginResponse>, *this, [this](const NetMessage&) {
    if (!abandonedOppoId.empty()) return LeaveAbandonedMatch();
    // If the match is already open at the table, this is a late answer to a login of the menu. Clear its
    // offer, because the game must not offer to resume the open match.
    const bool isAtTable = NetMgr::Instance().messages.Scene() == NetScene::Play;
    if (isAtTable && this->match.IsNet() && !this->match.IsReloginState()) NData().playGameStateData = {};
  });
  // The player leaves the match. If the connection is lost and the game doesn't know it yet, the server never
  // receives this request, and the next login offers the match again.
  net.onRequest.AddListener(*this, [this](int api) {
    if (api == CodeOf<CCLeaveRoomRequest> && this->match.IsNet() && GameMgr::Instance().IsInPlay())
      abandonedOppoId = GameData::Instance().poolData.GetOppoData().id;
  });
  // The result shows that the server knows that the player has left.
  net.messages.On(CodeOf<CCWinResponse>, *this, [this](const NetMessage&) { abandonedOppoId.clear(); });
  net.onMatchReconnectFailed.AddListener(*this, [this] {
    if (this->match.IsReloginState()) OnFailed();
  });
}

void MatchRelogin::Begin() {
  abandonedOppoId.clear();
  // The menu may still be logging in. The match needs that connection, so only the attempts and their overlay
  // end here. The login's answer is handled when it arrives.
  NetMgr::Instance().StopReconnect();
  NData().playOnOffline = NData().isBackConnecting = false;
  // An online match replaces an interrupted match. An offline match doesn't: the interrupted match waits
  // until the player returns to the menu.
  NData().playGameStateData = {};
}

void MatchRelogin::Start() {
  if (!match.IsNet() || match.IsGameEndState() || match.IsReloginState()) return;
  if (DlgPanelCtr* host = DlgPanelCtr::Instance(); host && host->isVisible<ConnectFailedDlgCtr>()) return;
  match.ChangeState(MatchStates::ReLogin());
  match.Hud().Set_TopUI_Invalid();
  NetMgr::Instance().StartReconnect(/*inPvp=*/true, [this, life = Ref<MatchRelogin>(this)] {
    if (life && this->match.IsReloginState()) OnReloginSuccess();
  });
}

void MatchRelogin::Stop() {
  if (match.IsReloginState()) NetMgr::Instance().StopReconnect();
}

void MatchRelogin::OnReloginSuccess() {
  // The login's record of the match is used only once.
  const PlayGameStateData offered = std::exchange(NData().playGameStateData, {});
  if (!offered.isvalid || !offered.ccsyncdata) return EndMatch(offered);
  if (offered.isTour) {
    if (!offered.IsPvpOk()) return EndMatch(offered);
    if (TournamentRound(offered) != GameData::Instance().poolData.tourTurn) return EnterNextRound(offered);
  }
  PlaySceneCtr& scene = *match.playSceneCtr;
  const int view = offered.ccsyncdata->view_state();
  if (!scene.IsOnly3dView() && view != scene.GetViewState()) scene.OnSwitchView(view);
  NData().resume_SyncData.Update(*offered.ccsyncdata);
  // If the answer to an earlier login lacked this match, the game now counts it as a new match. So assign it
  // to this table again. Not when a result waits to be shown, because OnTableEntered would delete it.
  if (!NData().winData.isValid) NData().OnTableEntered();
  online.ContinueFromRecord();
}

/// Leaves this match and enters the next round of the tournament, which began while the player was away.
void MatchRelogin::EnterNextRound(const PlayGameStateData& offered) {
  match.ChangeState(MatchStates::GameEnd());
  NData().playGameStateData = offered;
  GameMgr::Instance().M_MenuSceneCtr()->EnterToResumeMatch();
}

/// The server no longer offers this match: shows how it ended, or returns to the menu if this is unknown.
void MatchRelogin::EndMatch(const PlayGameStateData& offered) {
  PoolData& data = GameData::Instance().poolData;
  data.loseConnectInTour = !offered.isvalid;  // matters only in a tournament, which has then ended, too
  const int state = offered.ccsyncdata ? offered.ccsyncdata->game_state() : SyncData::kNoGame;
  const WinData& result = NData().winData;
  const bool isWin = result.isValid ? result.isWin : state == SyncData::kWon;
  if (result.isValid || isWin || state == SyncData::kLost) {
    data.winReason = isWin ? PvpWinReson::OPPO_LEAVE : PvpWinReson::SLEF_LEAVE;
    NData().resume_SyncData.game_state = isWin ? SyncData::kWon : SyncData::kLost;
    match.ChangeState(MatchStates::GameEnd());
    return online.EndMissedMatch(isWin);
  }
  match.ChangeState(MatchStates::GameEnd());
  match.playSceneCtr->OnBack2Menu();
  Platform::ToastShort(Dsp::REASULT_REASON_GAMEOVER);
}

void MatchRelogin::OnFailed() {
  match.ChangeState(MatchStates::ReconnectGivenUp());
  auto* dialog = DlgPanelCtr::Open<ConnectFailedDlgCtr>(
      fmt::format("{}\nCancel gives the match up.", Dsp::CONNECT_FAILED), /*cancle=*/true);
  if (!dialog) return;
  dialog->Delegate_OnTry = [life = Ref<MatchRelogin>(this)] {
    if (life) life->Start();
  };
  dialog->Delegate_OnCancle = [life = Ref<MatchRelogin>(this)] {
    if (life) life->OnCancle();
  };
}

void MatchRelogin::OnCancle() {
  abandonedOppoId = GameData::Instance().poolData.GetOppoData().id;
  Flurry::Statis_Play_Leave(Flurry::LEAVE_REASON_ONLINE_FAILED);
  match.ChangeState(MatchStates::GameEnd());
  match.playSceneCtr->OnBack2Menu();
}

/// Handles the login after the player has left a match. If the login offers that match, the server doesn't
/// know that the player has left. Then leaves the match again. `abandonedOppoId` stays set until the server
/// has confirmed that, because the connection may be lost again.
void MatchRelogin::LeaveAbandonedMatch() {
  PlayGameStateData& offered = NData().playGameStateData;
  if (offered.state < 0) return;  // not set: the game has ignored this login's answer
  const bool isSameRound = TournamentRound(offered) == GameData::Instance().poolData.tourTurn;
  const bool isSameTable = offered.oppoPlayer && offered.oppoPlayer->id() == abandonedOppoId;
  if (!isSameTable || !offered.IsMatchRunning() || (offered.isTour && !isSameRound))
    return abandonedOppoId.clear();
  offered = {};
  NetMgr::Instance().Leave(Var::LEAVE_IN_GAME);
}
