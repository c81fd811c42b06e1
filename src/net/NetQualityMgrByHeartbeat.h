#pragma once
#include <cstdint>

#include "core/time/SimpleTimer.h"

class NetMgr;

enum class NetQualityState { NONE, WORST, BAD, GOOD, BEST };

/// Keeps the connection alive and judges it by how fast the server answers. After three silent periods the
/// connection counts as lost, even while the socket still believes in it.
class NetQualityMgrByHeartbeat : public Alive {
 public:
  explicit NetQualityMgrByHeartbeat(NetMgr& netMgr);

  void Update();
  void OnReceiveHeartbeat(int64_t requestTime);
  /// Starts afresh: after each connect and login.
  void ResetCheck();

  NetQualityState M_NetQualityState() const { return m_NetQualityState; }
  int GetQualityStateId() const;  ///< for the signal's picture: 1 none or worst, 4 best
  float M_Delay() const { return float(m_ReceiveHeartbeatTime - m_SendHeartbeatTime); }  ///< ms

 private:
  static constexpr float kInterval = 6;  // s of real time
  static constexpr int kMaxUnreachableTimes = 3;

  void Judge();

  NetMgr& m_NetMgr;
  SimpleTimer m_HeartbeatCheckTimer{kInterval, true}, m_UnReachableCheckTimer{kInterval + 1, true};
  int64_t m_SendHeartbeatTime = 0, m_ReceiveHeartbeatTime = 0;  // ms of the device's clock
  int m_UnreachableTimes = 0;
  NetQualityState m_NetQualityState = NetQualityState::NONE;
};
