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

  /// Waits for the answer where one was asked on this connection already: a newcomer's second one would make
  /// a second account, and what is won would go to the one that the game doesn't know.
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
  bool isNew_ = false;     // the account, and the server waits to hear that it is kept here
  int answers_ = 0;        // a newer login makes the downloads of an older one count for nothing
  int videosBefore_ = -1;  // were paid when the last one's reward was asked for; -1: it has come
  int64_t lastTipVersionTime = 0, lastCheckVideoBonusTimeMills = 0;  // ms of the device's clock
};
