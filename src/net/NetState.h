#pragma once
#include "core/state/StateMachine.h"

class NetMgr;

/// Connects and logs in, with retries, until the login succeeds or the game gives up. The menu starts this
/// for its first login and for each reconnect. An online match starts it when the connection is lost.
class NetState : public State<NetMgr> {
 public:
  /// The kinds differ in their time limits and in the screens that they notify. A match can't continue
  /// offline.
  enum Kind { LOGIN, RECONNECT, RECONNECT_IN_MATCH };
  explicit NetState(Kind kind) : kind_(kind) {}

  void Enter(NetMgr& netMgr) override;
  void Execute(NetMgr& netMgr) override;

 private:
  void TryAgain(NetMgr& netMgr);
  void Succeed(NetMgr& netMgr);
  void Fail(NetMgr& netMgr);

  const Kind kind_;
  float m_Time = 0;         // s since Enter, game time
  float m_NextConnect = 0;  // value of m_Time at which a lost connection may be opened again
  int m_TryTimes = 0;
  bool m_ShowOfflineBtn = false;  // the player has been offered to play offline
  bool m_LoginMissing = false;    // the last check found a connection without a login request
  // The player had chosen to play offline when the login succeeded. Stored here, because the login sets
  // NetData::playOnOffline to false.
  bool m_PlayOnOffline = false;
};
