#pragma once
#include <cstdint>

#include "core/time/SimpleTimer.h"

class NetMgr;

enum class NetQualityState { NONE, WORST, BAD, GOOD, BEST };

/// Sends heartbeats, which keep the connection alive, and rates the connection by how fast the server
/// answers. After kMaxUnreachableTimes periods without an answer the connection counts as lost, even if the
/// socket is still open.
class NetQualityMgrByHeartbeat : public Alive {
 public:
  explicit NetQualityMgrByHeartbeat(NetMgr& netMgr);

  void Update();  ///< call in each step
  /// Call when a heartbeat is answered. `requestTime`: when it was sent; ms, device clock.
  void OnReceiveHeartbeat(int64_t requestTime);
  /// Starts to measure again. Call after each connection and login.
  void ResetCheck();

  NetQualityState M_NetQualityState() const { return m_NetQualityState; }
  int GetQualityStateId() const;  ///< for the signal icon: 1 (no connection) to 4 (best)
  /// Returns how long the server took for its last answer, ms. After a period without an answer:
  /// the time since the last heartbeat was sent. Only valid in `UpdateState`: while a heartbeat waits for its
  /// answer, the result is negative.
  float M_Delay() const { return float(m_ReceiveHeartbeatTime - m_SendHeartbeatTime); }

 private:
  static constexpr float kInterval = 6;           // s of real time between two heartbeats
  static constexpr int kMaxUnreachableTimes = 3;  // periods of `kInterval` + 1 s without an answer

  void UpdateState();

  NetMgr& m_NetMgr;
  SimpleTimer m_HeartbeatCheckTimer{kInterval, /*ignoreTimeScale=*/true};
  SimpleTimer m_UnReachableCheckTimer{kInterval + 1, /*ignoreTimeScale=*/true};
  int64_t m_SendHeartbeatTime = 0, m_ReceiveHeartbeatTime = 0;  // ms, device clock
  int m_UnreachableTimes = 0;                                   // periods without an answer, in a row
  NetQualityState m_NetQualityState = NetQualityState::NONE;
};
