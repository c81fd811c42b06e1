#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "engine/base/Ref.h"
#include "proto/login.fwd.h"

class NetMgr;

/// The login: tells the server who plays and which tables are here, takes over what it answers, downloads
/// what is new and, for the menu's login, starts everything that lives online. At a start there are two: the
/// loader's ends with the downloads, the menu's goes all the way.
class NetLogin : public Alive {
 public:
  explicit NetLogin(NetMgr& netMgr);

  /// Sends nothing while the last login on this connection has no answer: for a new player a second one would
  /// make a second account, and winnings would go to the one that this game doesn't know.
  void Login();
  /// The server has swallowed it or is far too slow, or a match has begun since, of which the answer knows
  /// nothing: only a new connection helps.
  bool IsUnanswered() const;

 private:
  void HandleLogin(const std::shared_ptr<const CCLoginResponse>& answer);
  void TakeOverToken(const CCLoginResponse& answer);
  void LoginCofrim();
  std::function<void()> Patiently(std::function<void()> over);
  void DownloadConfigFiles(std::function<void()> downloadOver);
  void CheckDownloadUpdateInfo();
  void DownloadUpdateInfoOver();
  void CheckShowUpdateDlg();
  void SetLoginSuccess();
  void CheckRewards();
  void CheckVideoBonus();

  NetMgr& net_;
  int line_ = 0;           // the connection on which one was asked and has no answer yet
  double askedAt_ = 0;     // s, real time
  bool isNew_ = false;     // the account; the server waits for the confirmation that it is stored here
  int answers_ = 0;        // so far: downloads for an older one no longer count
  int videosBefore_ = -1;  // paid before the last one was asked for; -1: its reward has come
  int64_t lastTipVersionTime = 0, lastCheckVideoBonusTimeMills = 0;  // ms of the device's clock
};
