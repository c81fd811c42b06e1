#pragma once
#include <set>
#include <string>

#include "engine/scene/Component.h"

/// Who the player's friends are, and who has been asked to become one.
///   if (!FriendMgr::Instance().IsFriendOrRequestedAdd(id)) FriendMgr::Instance().AddFriend(id, 3);
class FriendMgr : public Component {
 public:
  static FriendMgr& Instance();

  bool IsFriend(const std::string& uid) const { return friends_.contains(uid); }
  bool IsFriendOrRequestedAdd(const std::string& uid) const {
    return IsFriend(uid) || addedIdList_.contains(uid);
  }
  /// Asks once, never a computer. `way`: 2 from a result, 3 from a profile.
  void AddFriend(const std::string& id, int way);

  void Create() override;

 private:
  std::set<std::string> friends_, addedIdList_;  ///< ids
};
