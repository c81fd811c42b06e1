#include "net/NetMgr.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "core/log/Debuger.h"
#include "core/values/Dsp.h"
#include "data/PData.h"
#include "engine/base/Loop.h"
#include "net/DealMgr.h"
#include "net/Frame.h"
#include "net/NetAnswers.h"
#include "net/NetLogin.h"
#include "platform/Platform.h"
#include "proto/MessageText.h"
#include "proto/account.h"
#include "proto/activities.h"
#include "proto/connection.h"
#include "proto/login.h"
#include "proto/matching.h"
#include "proto/offers.h"
#include "proto/opponent.h"
#include "proto/ranking.h"
#include "proto/shop.h"
#include "proto/tour.h"

namespace {

constexpr int kUnencryptedPort = 5678;
constexpr float kConnectTimeout = 12;  // s
// When the socket can't connect, the state changes to FAILED only after this pause (s). So the next attempt
// doesn't follow at once.
constexpr float kFailurePause = 2;
constexpr std::chrono::milliseconds kMaxHandlingTime(4);  // for messages in one step; the others wait

// Requests that must not be sent twice: the player would pay twice, or the second request would fail.
constexpr int kNotRepeatable[] = {CodeOf<CCGetRewardReqest>,
                                  CodeOf<CCGetTaskRewardRequest>,
                                  CodeOf<CCBuyItemRequest>,
                                  CodeOf<CCOpenBoxRequest>,
                                  CodeOf<CCComposeCueRequest>,
                                  CodeOf<CCCueChargeRequest>,
                                  CodeOf<CCUpgradeCueRequest>,
                                  CodeOf<CCHandleActivityExchangeRequest>,
                                  CodeOf<CCOpenActivityBoxRequest>,
                                  CodeOf<CCActivityGoodsDealRequest>,
                                  CodeOf<CCHandleActivityContentRequest>,
                                  CodeOf<CCRefreshComDailyActContentRequest>,
                                  CodeOf<CCGetWeekRankRewardRequest>,
                                  CodeOf<CCFacebookUnlinkRequest>};

bool IsNotRepeatable(int api, const std::string& body) {
  if (!std::ranges::count(kNotRepeatable, api)) return false;
  const auto charge = api == CodeOf<CCCueChargeRequest> ? Decode<CCCueChargeRequest>(body) : nullptr;
  const auto reward = api == CodeOf<CCGetRewardReqest> ? Decode<CCGetRewardReqest>(body) : nullptr;
  // Automatic recharge can be switched on and off again and again: the last request counts.
  const bool isSwitch = charge && charge->operate_type() != 0;
  const bool isVideoAd = reward && reward->type() == Var::REWARD_TYPE_AD;  // each video ad has its own reward
  return !isSwitch && !isVideoAd;
}

/// Returns the part of a request's body that is the same when the request is repeated. The amount of a task's
/// reward is left out, because it can grow while the answer is on its way. Automatic recharge counts as a
/// recharge, because the server recharges an empty cue at once.
std::string RequestKey(int api, std::string body) {
  const auto charge = api == CodeOf<CCCueChargeRequest> ? Decode<CCCueChargeRequest>(body) : nullptr;
  if (charge && charge->operate_type() == Var::CUE_OPERATE_OPEN_CHARGE) {
    auto key = *charge;
    key.set_operate_type(Var::CUE_OPERATE_CHARGE);
    return key.SerializeAsString();
  }
  const auto claim = api == CodeOf<CCGetTaskRewardRequest> ? Decode<CCGetTaskRewardRequest>(body) : nullptr;
  if (!claim) return body;
  auto key = *claim;
  key.mutable_item()->clear_num();
  return key.SerializeAsString();
}

/// Logs a message, marked as in src/proto: ">" to the server, "<" to the game.
void LogMessage(char direction, int api, const std::string& body) {
  constexpr int kPeriodic[] = {CodeOf<CCHeartbeatRequest>, CodeOf<CCHeartbeatResponse>,
                               CodeOf<CCRoomMgrStateRequest>, CodeOf<CCRoomMgrStateResponse>};
  if (!Debuger::EnableLog || std::ranges::count(kPeriodic, api)) return;
  // These are sent or received every second while a player aims or a tournament runs. Log only the first in a
  // row.
  constexpr int kStreams[] = {CodeOf<CCPVPRequest>, CodeOf<CCPVPResponse>, CodeOf<CCTourRoomStateResponse>};
  static int lastApi = 0;
  if (std::exchange(lastApi, api) == api && std::ranges::count(kStreams, api)) return;
  Debuger::Log("NetMgr", "{} {}", direction, MessageText(api, body));
}

}  // namespace

NetMgr& NetMgr::Instance() {
  static NetMgr& instance = *new NetMgr;
  return instance;
}

NetMgr::NetMgr()
    : m_Login(std::make_unique<NetLogin>(*this)), m_Answers(std::make_unique<NetAnswers>(*this)) {
  m_NetStateMachine.Init(*this, /*current=*/nullptr);
  m_CheckConnectTimer.OnTime.AddListener(*this, [this] { CheckConnect(); });
  m_GetRoomMgrStateTimer.OnTime.AddListener(*this, [this] { RoomMgrStateRequest(); });
}

NetMgr::~NetMgr() = default;

void NetMgr::Init() {
  m_CheckConnectTimer.Restart();
  m_GetRoomMgrStateTimer.Restart();
}

void NetMgr::Update() {
  if (pausePerStepMs && (CheckNetConnect() || NData().connectState == ConnectState::RUNNING))
    std::this_thread::sleep_for(std::chrono::milliseconds(pausePerStepMs));
  ApplyConnectOutcomes();
  m_NetStateMachine.Update();
  m_CheckConnectTimer.Update();
  m_GetRoomMgrStateTimer.Update();
  m_NetQualityMgr.Update();
  CheckConnectTimeout();
  // Many messages at once must not delay the frame.
  const auto handlingEnd = std::chrono::steady_clock::now() + kMaxHandlingTime;
  while (auto message = m_NetSocketMgr.OnMessage()) {
    message->answeredRequest = m_PendingRequests.TakeAnswered(message->api);
    LogMessage('<', message->api, message->content);
    // If no request waits for this message, it may be the late answer to a request that has timed out.
    m_AnsweredRequest =
        message->answeredRequest ? message->RequestNumber() : m_PendingRequests.TakeTimedOut(message->api);
    messages.Handle(*message);
    m_AnsweredRequest = 0;
    if (m_SearchHoldRequest && message->answeredRequest &&
        message->answeredRequest->number == m_SearchHoldRequest)
      ReleaseNextSearch();
    if (std::chrono::steady_clock::now() > handlingEnd) break;
  }
  m_Delays.Update();
}

void NetMgr::Close() {
  m_NetStateMachine.SetState(nullptr);
  m_NetSocketMgr.Stop();
}

// ---- connecting

void NetMgr::Connect(ConnectedCallback callback) {
  if (NData().connectState == ConnectState::RUNNING) return;
  if (IsConnected() && !m_Login->NeedsNewConnection()) {
    if (!callback) return;
    connectedCallback = std::move(callback);
    return Login();
  }
  connectedCallback = std::move(callback);
  NData().loginState = LoginState::NONE;
  const std::string host = Platform::GetServerAddr();
  if (host.empty()) {
    Debuger::Log("NetMgr", "there is no server address");
    NData().connectState = ConnectState::FAILED;
    return;
  }
  const int port = Platform::GetServerPort();
  NData().connectState = ConnectState::RUNNING;
  m_Attempt =
      m_NetSocketMgr.Connect({.host = host, .port = port, .ssl = port != kUnencryptedPort, .dns = HOST});
  connectTime = 0;
}

void NetMgr::ApplyConnectOutcomes() {
  while (const auto outcome = m_NetSocketMgr.TakeOutcome()) {
    if (outcome->attempt != m_Attempt) continue;
    if (outcome->connected) {
      m_NetQualityMgr.ResetCheck();
      NData().connectState = ConnectState::SUCCESS;
      m_Delays.AddDelayEvent(
          *this, [this] { Login(); }, /*delayTime=*/0);
      continue;
    }
    const auto setFailed = [this, attempt = m_Attempt] {
      if (attempt == m_Attempt) NData().connectState = ConnectState::FAILED;
    };
    m_Delays.AddDelayEvent(*this, setFailed, kFailurePause);
  }
}

void NetMgr::CheckConnectTimeout() {
  if (NData().connectState != ConnectState::RUNNING) return;
  connectTime += clockNow().dt;
  if (connectTime > kConnectTimeout) NData().connectState = ConnectState::FAILED;
}

void NetMgr::Disconnect() {
  m_NetSocketMgr.Close();
  m_Attempt = 0;  // ignores an outcome that is still in the queue
  NData().connectState = ConnectState::NONE;
}

void NetMgr::CheckConnect() {
  netAvailable = IsNetAvailable();
  const bool wasConnected = std::exchange(m_IsConnected, IsConnected());
  if (wasConnected && !m_IsConnected) onDisConnect.Invoke();
}

bool NetMgr::IsConnected() {
  const bool connected = netAvailable && NData().connectState == ConnectState::SUCCESS &&
                         m_NetQualityMgr.M_NetQualityState() != NetQualityState::WORST && CheckNetConnect();
  if (!connected) NData().loginState = LoginState::NONE;
  return connected;
}

bool NetMgr::CheckNetConnect() const { return m_NetSocketMgr.Connected(); }

const char* NetMgr::GetDisConnectReason() const {
  if (m_Refused) return Dsp::INVALID_USER;
  // With a network, the server couldn't be reached. Without a network, no service is available.
  return netAvailable ? Dsp::ERROR_CONNECT_SERVER_FAILED : Dsp::ERROR_SERVER_DISABLE;
}

void NetMgr::StartLogin(NetState_Callback callback) {
  Callback_LoginSuccess = std::move(callback);
  m_NetStateMachine.ChangeState(&g_State_Login);
}

void NetMgr::StartReconnect(bool inPvp, NetState_Callback callback) {
  Callback_ConnectSucess = std::move(callback);
  m_NetStateMachine.ChangeState(inPvp ? &g_State_Reconnect_InPvp : &g_State_Reconnect_NotInPvp);
  // The connection may have been lost since the last check, for example while the window was minimised.
  // Report the loss now, because the new connection may be ready before the next check.
  CheckConnect();
}
void NetMgr::StopReconnect() {
  if (!IsNetState_Handling()) return;
  SetNetState(nullptr);
  onConnectingEnded.Invoke();
}

// ---- the login

void NetMgr::Login() { m_Login->NeedsNewConnection() ? Connect() : m_Login->Login(); }
void NetMgr::LoginSuccess() {
  NData().loginState = LoginState::SUCCESS;
  m_IsConnected = true;  // so that a loss before the next check is noticed, too
  // On a new connection, the answers to the last connection's requests never arrive. They aren't needed
  // either, because the login's answer contained the player's record.
  if (std::exchange(m_PendingConnection, m_Attempt) != m_Attempt) m_PendingRequests.Clear();
  m_SearchHoldRequest = 0;
  m_NextSearch.reset();  // the screen that searches sends a new search
}
void NetMgr::LoginFailed() { NData().loginState = LoginState::FAILED; }
bool NetMgr::IsLoginSuccessed() const { return NData().LoginSuccess(); }
void NetMgr::StartSyncData() { NData().syncState = SyncState::RUNNING; }
void NetMgr::SyncSuccess() { NData().syncState = SyncState::SUCCESS; }
void NetMgr::SyncFaild() { NData().syncState = SyncState::FAILED; }

void NetMgr::StartNextRound() {
  if (const auto found = std::exchange(NData().nextRound, nullptr)) m_Answers->StoreMatch(*found);
}

// ---- requests

int NetMgr::Request(int64_t transaction_id, int api, std::string body) {
  if (api == CodeOf<CCMatchRequest> && m_SearchHoldRequest) {
    m_NextSearch = std::move(body);
    return 0;
  }
  if (IsNotRepeatable(api, body))
    if (const auto* first = m_PendingRequests.Find(api, RequestKey(api, body))) {
      Debuger::Log("NetMgr", "not sent twice: {}", MessageText(api, body));
      return first->number;
    }
  LogMessage('>', api, body);
  const int number = ++m_RequestCount;
  // A login request that isn't sent on this connection must be dropped, because the next connection sends its
  // own. Two requests of a new player would create two accounts.
  const bool onlyThisConnection = api == CodeOf<CCLoginRequest>;
  m_NetSocketMgr.Send(PackRequest(api, transaction_id, body), onlyThisConnection);
  m_PendingRequests.Add({.api = api, .body = RequestKey(api, std::move(body)), .number = number});
  onRequest.Invoke(api);
  if (api == CodeOf<CCMatchQuitRequest> || api == CodeOf<CCQuitRoomRequest>) HoldNextSearch();
  return number;
}

void NetMgr::HoldNextSearch() {
  m_NextSearch.reset();
  // Don't wait for the answer of a server that has never answered a RoomMgrStateRequest.
  if (!NData().roomMgrData.isvalid) return;
  m_SearchHoldRequest = RoomMgrStateRequest();
  const auto release = [this, request = m_SearchHoldRequest] {
    if (request == m_SearchHoldRequest) ReleaseNextSearch();
  };
  m_Delays.AddDelayEvent(*this, release, DealMgr::ANSWER_TIMEOUT);
}

void NetMgr::ReleaseNextSearch() {
  m_SearchHoldRequest = 0;
  if (auto search = std::exchange(m_NextSearch, std::nullopt))
    Request(TimeUtil::CurrentTimeMills_Server(), CodeOf<CCMatchRequest>, std::move(*search));
}

void NetMgr::HeartbeatRequest() {
  if (!CheckNetConnect()) return;
  const int64_t now = TimeUtil::CurrentTimeMills();
  CCHeartbeatRequest request;
  request.set_request_time(now);
  if (auto body = Encode(request)) Request(now, CodeOf<CCHeartbeatRequest>, std::move(*body));
}
