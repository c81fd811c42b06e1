#include "net/NetState.h"

#include <utility>

#include "core/log/Debuger.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "engine/base/Loop.h"
#include "net/NetMgr.h"

namespace {
constexpr auto kTag = "NetState";
constexpr float kConnectPause = 1;  // s between two attempts
}  // namespace

void NetState::Enter(NetMgr& netMgr) {
  m_Time = 0;
  m_NextConnect = kConnectPause;
  m_TryTimes = 0;
  m_ShowOfflineBtn = m_LoginMissing = netMgr.m_Refused = false;
  m_PlayOnOffline = NData().playOnOffline;
  if (netMgr.IsConnected())
    netMgr.Login();
  else
    netMgr.Connect();
  if (!NData().playOnOffline) netMgr.onConnecting.Invoke(Dsp::CONNECTING);
}

void NetState::Execute(NetMgr& netMgr) {
  // Connects again at most once a second, so that a server that always closes the connection gets a pause.
  // TryAgain repeats attempts that have failed, and counts them.
  if (NData().connectState != ConnectState::FAILED && m_Time >= m_NextConnect) {
    m_NextConnect = m_Time + kConnectPause;
    // If the connection is lost for a moment, the game forgets that a login runs. So the game logs in again
    // when two checks in a row find no login.
    if (!netMgr.IsConnected())
      netMgr.Connect();
    else if (NData().loginState == LoginState::NONE && std::exchange(m_LoginMissing, true))
      netMgr.Login();
  }

  if (NData().loginState != LoginState::NONE) m_LoginMissing = false;
  if (!netMgr.IsLoginSuccessed()) m_PlayOnOffline = NData().playOnOffline;

  m_Time += clockNow().dt;
  // The result of the login counts only after this time, so that the connecting overlay doesn't just flash.
  const float minTime = kind_ == LOGIN ? 2 : 1;  // s
  if (m_Time < minTime) return;
  if (m_Time >= float(kind_ == RECONNECT ? Var::TIMEOUT_RECONNECT : Var::TIMEOUT_LOGIN)) return Fail(netMgr);

  const int offlineTime = kind_ == LOGIN ? Var::OFFLINE_TIME_LOGIN : Var::OFFLINE_TIME_RECONNECT;
  if (m_Time > float(offlineTime) && !m_ShowOfflineBtn && !NData().playOnOffline &&
      kind_ != RECONNECT_IN_MATCH) {
    netMgr.onOfferOffline.Invoke();
    m_ShowOfflineBtn = true;
  }

  if (NData().connectState == ConnectState::FAILED || NData().loginState == LoginState::FAILED)
    return m_TryTimes < Var::MAX_TRYTIMES_LOGIN && !netMgr.IsAccountRefused() ? TryAgain(netMgr)
                                                                              : Fail(netMgr);
  if (netMgr.IsLoginSuccessed()) Succeed(netMgr);
}

void NetState::TryAgain(NetMgr& netMgr) {
  ++m_TryTimes;
  Debuger::Log(kTag, "try again, {} of {}", m_TryTimes, Var::MAX_TRYTIMES_LOGIN);
  if (netMgr.IsConnected())
    netMgr.Login();
  else
    netMgr.Connect();
}

void NetState::Succeed(NetMgr& netMgr) {
  netMgr.SetNetState(nullptr);
  netMgr.onConnectingEnded.Invoke();
  // The player has chosen to play offline, and the login ran in the background. Only an interrupted match may
  // disturb the player now.
  if (m_PlayOnOffline) {
    if (NData().playGameStateData.isvalid) netMgr.onResumeGame.Invoke();
    return;
  }
  const auto callback = kind_ == LOGIN ? netMgr.Callback_LoginSuccess : netMgr.Callback_ConnectSucess;
  if (callback) tryCall(kTag, callback);
  if (kind_ == LOGIN) netMgr.onFirstLoginSuccess.Invoke();
}

void NetState::Fail(NetMgr& netMgr) {
  NData().loginState = LoginState::NONE;
  netMgr.SetNetState(nullptr);
  if (NData().playOnOffline) return netMgr.onOfflineConnectFailed.Invoke();
  netMgr.onConnectingEnded.Invoke();
  if (kind_ == RECONNECT_IN_MATCH) {
    // Otherwise, a late connection would show the opponent that the player is back at the table.
    netMgr.Disconnect();
    return netMgr.onMatchReconnectFailed.Invoke();
  }
  (kind_ == LOGIN ? netMgr.onLoginFailed : netMgr.onReconnectFailed).Invoke(netMgr.GetDisConnectReason());
}
