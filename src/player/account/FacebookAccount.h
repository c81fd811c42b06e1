#pragma once
#include <memory>
#include <vector>

#include "core/base/Notice.h"
#include "engine/scene/Component.h"
#include "net/NetRequests.h"
#include "platform/ThirdPlatformUser.h"
#include "proto/account.fwd.h"

/// Links the account to Facebook, so that the player can recover it on another device. For the Facebook
/// login, the player leaves the game. When the player returns, the menu logs in again, and then the game asks
/// the server for the link.
class FacebookAccount : public Component {
 public:
  /// Starts the Facebook login. If the player has cancelled it before, a dialog asks first.
  static void Connect();
  static void Disconnect();
  /// The player's Facebook friends have arrived. `Platform::GetFacebookFriends` requests them.
  static inline Notice<const std::vector<ThirdPlatformFriendItem>&> onFriends;

  void Create() override;

 private:
  void HandleCallback(const std::string& callback, const std::string& json);
  void HandleLogin(const std::string& json);
  bool RequestPendingLink();  ///< returns false if there is no `pendingUser_`
  void HandleLinkResponse(const std::shared_ptr<const CCFacebookLinkResponse>& answer);
  void CompleteLink(const CCFacebookLinkResponse& answer);
  static void SwitchAccount(const CCFacebookLinkResponse& answer);

  std::optional<ThirdPlatformUserItem> pendingUser_;  ///< the Facebook user to link at the next login
  /// Owns the offer to recover an account while that offer waits in the `DlgQueue`. A new value removes the
  /// offer from the queue.
  std::optional<Alive> queuedOffer_;
};
