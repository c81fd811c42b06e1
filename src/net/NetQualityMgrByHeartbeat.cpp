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
    m_ReceiveHeartbeatTime = TimeUtil::CurrentTimeMills();
    Judge();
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
  Judge();
}

void NetQualityMgrByHeartbeat::ResetCheck() {
  m_UnreachableTimes = 0;
  m_SendHeartbeatTime = m_ReceiveHeartbeatTime = TimeUtil::CurrentTimeMills();
  m_HeartbeatCheckTimer.Restart();
  m_UnReachableCheckTimer.Restart();
  m_NetQualityState = NetQualityState::BAD;
}

void NetQualityMgrByHeartbeat::Judge() {
  const float delay = M_Delay();
  if (m_UnreachableTimes >= kMaxUnreachableTimes)
    m_NetQualityState = NetQualityState::WORST;
  else if (m_UnreachableTimes == 1 || delay > 1000)
    m_NetQualityState = NetQualityState::BAD;
  else
    m_NetQualityState = delay > 300 ? NetQualityState::GOOD : NetQualityState::BEST;
}

int NetQualityMgrByHeartbeat::GetQualityStateId() const {
  const bool known = m_NetMgr.M_IsConnected() && m_NetQualityState != NetQualityState::NONE;
  return known ? int(m_NetQualityState) : 1;
}
