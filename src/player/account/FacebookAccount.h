#pragma once
#include <memory>
#include <vector>

#include "core/base/Notice.h"
#include "engine/scene/Component.h"
#include "net/NetRequests.h"
#include "platform/ThirdPlatformUser.h"
#include "proto/account.fwd.h"

/// The account's link to Facebook, with which it is found again on another device. A login there leaves the
/// game; the menu then comes back by a login of its own, and only after that the link is asked for.
class FacebookAccount : public Component {
 public:
  /// What CONNECT does: asks first when the permission was refused once.
  static void Connect();
  static void Disconnect();
  /// The friends there; asked for with `Platform::GetFacebookFriends`.
  static inline Notice<const std::vector<ThirdPlatformFriendItem>&> onFriends;

  void Create() override;

 private:
  void Hear(const std::string& callback, const std::string& json);
  void Arrive(const std::string& json);
  bool LinkPending();
  void HandleLink(const std::shared_ptr<const CCFacebookLinkResponse>& answer);
  void Linked(const CCFacebookLinkResponse& answer);
  static void Recover(const CCFacebookLinkResponse& answer);

  std::optional<ThirdPlatformUserItem> pending_;  ///< logged in there, not linked yet
  std::optional<Alive> offered_;  ///< owns the offer's place in the queue; another one takes it away
};
