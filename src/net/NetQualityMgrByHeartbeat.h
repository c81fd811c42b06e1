#pragma once
#include <cstdint>

#include "core/time/SimpleTimer.h"

class NetMgr;

enum class NetQualityState { NONE, WORST, BAD, GOOD, BEST };

/// Sends heartbeats, which keep the connection alive, and rates the connection by how fast the server
/// answers. After three periods without an answer the connection counts as lost, even if the socket is still
/// open.
class NetQualityMgrByHeartbeat : public Alive {
 public:
  explicit NetQualityMgrByHeartbeat(NetMgr& netMgr);

  void Update();
  void OnReceiveHeartbeat(int64_t requestTime);
  /// Starts to measure again. Call after each connection and login.
  void ResetCheck();

  NetQualityState M_NetQualityState() const { return m_NetQualityState; }
  int GetQualityStateId() const;  ///< for the signal icon: 1 (no connection) to 4 (best)
  float M_Delay() const { return float(m_ReceiveHeartbeatTime - m_SendHeartbeatTime); }  ///< ms

 private:
  static constexpr float kInterval = 6;  // s between two heartbeats, real time
  static constexpr int kMaxUnreachableTimes = 3;

  void UpdateState();

  NetMgr& m_NetMgr;
  SimpleTimer m_HeartbeatCheckTimer{kInterval, true}, m_UnReachableCheckTimer{kInterval + 1, true};
  int64_t m_SendHeartbeatTime = 0, m_ReceiveHeartbeatTime = 0;  // ms, device clock
  int m_UnreachableTimes = 0;
  NetQualityState m_NetQualityState = NetQualityState::NONE;
};
