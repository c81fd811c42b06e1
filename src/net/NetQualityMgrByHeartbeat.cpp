#include "net/NetQualityMgrByHeartbeat.h"

#include "core/time/TimeUtil.h"
#include "net/NetMgr.h"

NetQualityMgrByHeartbeat::NetQualityMgrByHeartbeat(NetMgr& netMgr) : m_NetMgr(netMgr) {
  m_HeartbeatCheckTimer.OnTime.AddListener(*this, [this] {
    m_NetMgr.HeartbeatRequest();
    m_SendHeartbeatTime = TimeUtil::CurrentTimeMills();
  });
  m_UnReachableCheckTimer.OnTime.AddListener(*this, [this] {
    ++m_UnreachableTimes;
    // Nothing was received. With this time, `M_Delay` returns the time since the last heartbeat was sent.
    m_ReceiveHeartbeatTime = TimeUtil::CurrentTimeMills();
    UpdateState();
  });
  m_HeartbeatCheckTimer.Restart();
  m_UnReachableCheckTimer.Restart();
}

void NetQualityMgrByHeartbeat::Update() {
  m_HeartbeatCheckTimer.Update();
  m_UnReachableCheckTimer.Update();
}

void NetQualityMgrByHeartbeat::OnReceiveHeartbeat(int64_t requestTime) {
  ResetCheck();
  m_SendHeartbeatTime = requestTime;
  UpdateState();
}

void NetQualityMgrByHeartbeat::ResetCheck() {
  m_UnreachableTimes = 0;
  m_SendHeartbeatTime = m_ReceiveHeartbeatTime = TimeUtil::CurrentTimeMills();
  m_HeartbeatCheckTimer.Restart();
  m_UnReachableCheckTimer.Restart();
  m_NetQualityState = NetQualityState::BAD;  // until the first answer
}

void NetQualityMgrByHeartbeat::UpdateState() {
  // Heartbeats are sent every 6 s, but a period without an answer ends after 7 s. So the delay is about
  // 1000 ms after the first such period, and about 2000 ms after the second.
  const float delayMs = M_Delay();
  if (m_UnreachableTimes >= kMaxUnreachableTimes)
    m_NetQualityState = NetQualityState::WORST;
  else if (m_UnreachableTimes == 1 || delayMs > 1000)
    m_NetQualityState = NetQualityState::BAD;
  else
    m_NetQualityState = delayMs > 300 ? NetQualityState::GOOD : NetQualityState::BEST;
}

int NetQualityMgrByHeartbeat::GetQualityStateId() const {
  const bool isKnown = m_NetMgr.M_IsConnected() && m_NetQualityState != NetQualityState::NONE;
  return int(isKnown ? m_NetQualityState : NetQualityState::WORST);
}
