#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "engine/base/Ref.h"
#include "proto/login.fwd.h"

class NetMgr;

/// Logs in: sends the account and the list of local tables, stores the answer, downloads new tables, and
/// starts everything that needs the server. When the game starts, it logs in twice: the loading screen needs
/// only the downloads, and the menu then does the complete login.
class NetLogin : public Alive {
 public:
  explicit NetLogin(NetMgr& netMgr);

  /// Sends the login request. If a request on this connection is still unanswered, waits for its answer
  /// instead: a new player's second request would create a second account, and rewards would go to the
  /// account that the game doesn't know.
  void Login();
  /// Returns whether the login must be repeated on a new connection. This is so when its answer is overdue,
  /// or when a match has begun or ended since the request, because the answer would not include it.
  bool NeedsNewConnection() const;

 private:
  void HandleLogin(const std::shared_ptr<const CCLoginResponse>& answer);
  void HandleLateLogin(const CCLoginResponse& answer);
  void StoreNewAccount(const CCLoginResponse& answer);
  void LoginCofrim();
  /// Returns a callback for the end of a download, which runs `onDone`. If the download is too slow, `onDone`
  /// runs after kFileTimeout; files that arrive later are still used. `onDone` runs only once.
  std::function<void()> WithFileTimeout(std::function<void()> onDone);
  void DownloadConfigFiles(std::function<void()> downloadOver);
  void CheckDownloadUpdateInfo();
  void DownloadUpdateInfoOver();
  void CheckShowUpdateDlg();
  void SetLoginSuccess();
  void CheckRewards();
  void CheckVideoBonus();

  NetMgr& net_;
  int unansweredConnection_ = 0;  // connection with a login request that has no answer yet; 0: none
  double requestTime_ = 0;        // s, real time
  bool mustConfirm_ = false;      // the server waits for the confirmation that the new account has been saved
  /// Number of login answers so far. When a new answer arrives, downloads for an older one no longer continue
  /// the login.
  int answerCount_ = 0;
  /// Number of video ads whose reward was paid when the last reward was requested; -1: that reward has
  /// arrived.
  int paidVideosAtRequest_ = -1;
  int videoBonusConnection_ = 0;  // connection of the last request for the reward of a video ad
  /// When an optional update was last offered, and when the reward for video ads was last requested: ms,
  /// device clock.
  int64_t lastTipVersionTime = 0, lastCheckVideoBonusTimeMills = 0;
};
