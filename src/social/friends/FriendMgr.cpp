/*
 * Remembers in two sets of ids who is a friend and who has been asked. A login requests the list
 * of friends, the answers fill the first set, and AddFriend fills the second. A change of account
 * empties both.
 */
#include "social/friends/FriendMgr.h"

#include <strings.h>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "proto/poolproto.pb.h"
#include "ui/avatar/AvatarMgr.h"

FriendMgr& FriendMgr::Instance() {
  FriendMgr* own = scenes().first<FriendMgr>();
  return own ? *own : Node::create("FriendMgr").add<FriendMgr>();  // a dialog that is shown alone
}

void FriendMgr::Create() {
  GlobalEvent::onLoginSuccess.AddListener(
      *this, [] { NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_GAME); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    friends_.clear();
    addedIdList_.clear();
  });
  NetMgr::Instance().messages.On<CCGetFriendsResponse>(*this, [this](auto& answer) {
    const bool isWhole = answer.t_id() >= 0;  // else one friend is new or has changed
    if (isWhole) friends_.clear();
    for (const auto& item : answer.items()) friends_.insert(item.item().uid());
  });
  AvatarMgr::Instance().IsFriend = [self = Ref<FriendMgr>(this)](const std::string& uid) {
    // Yields false once the FriendMgr is gone, as AvatarMgr keeps this callback.
    return self && self->IsFriend(uid);
  };
}

void FriendMgr::AddFriend(const std::string& id, int) {
  // Ignores ids that contain "robot" in upper or lower case. The insertion fails for an id that
  // was asked before, so no second request is sent.
  if (strcasestr(id.c_str(), "robot") || !addedIdList_.insert(id).second) return;
  NetMgr::Instance().HandleFriendsRequest(Var::HANDLE_FRIEND_TYPE_ADD, {id});
  Platform::ToastShort("Send friend request successfully");
}
