#pragma once
#include "core/state/StateMachine.h"

class NetMgr;

/// Gets the player online: connects, logs in, tries again, and ends with success or with the connect dialog.
/// The menu starts it for its first login and for each reconnect, an online match when it has lost the line.
class NetState : public State<NetMgr> {
 public:
  /// They differ in their patience and in whom they tell. A match cannot go on offline.
  enum Kind { LOGIN, RECONNECT, RECONNECT_IN_MATCH };
  explicit NetState(Kind kind) : kind_(kind) {}

  void Enter(NetMgr& netMgr) override;
  void Execute(NetMgr& netMgr) override;

 private:
  void TryAgain(NetMgr& netMgr);
  void Succeed(NetMgr& netMgr);
  void Fail(NetMgr& netMgr);

  const Kind kind_;
  float m_Time = 0;  // seconds of game time
  float m_NextConnect = 0;
  int m_TryTimes = 0;
  bool m_ShowOfflineBtn = false;
  bool m_Forgotten = false;      // connected, and nobody has asked to log in
  bool m_PlayOnOffline = false;  // until the login succeeded, which ends it
};
