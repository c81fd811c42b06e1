#pragma once
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/base/Notice.h"
#include "core/time/Timer.h"
#include "engine/scene/Component.h"
#include "player/friends/FriendData.h"
#include "player/friends/PlayerInfo.h"
#include "proto/chat.fwd.h"
#include "proto/friends.fwd.h"

/// A friend request that another player has sent to this player.
struct FriendRequest {
  PlayerInfo player;
  int64_t time = 0;  ///< ms of the server's clock
};

/// The player's friends, their chats, and the friend requests from other players. Screens show this data and
/// refresh it on `onChanged`:
///   FriendMgr::Instance().onChanged.AddListener(*this, [this] { Refresh(); });
///   FriendMgr& friends = FriendMgr::Instance();
///   if (!friends.IsFriendOrRequestedAdd(id)) friends.AddFriend(id, FriendMgr::kFromProfile);
class FriendMgr : public Component {
 public:
  static FriendMgr& Instance();

  /// Sorted: friends who are online first (see `FriendData::Weight`).
  const std::vector<Friend>& Friends() const { return friends_; }
  const std::vector<FriendRequest>& Requests() const { return requests_; }
  bool HasFriendList() const { return hasFriendList_; }  ///< the server has sent the list of friends
  Notice<> onChanged;                                    ///< friends, chats or requests have changed
  /// The server has answered after the player accepted or refused a request: the sender's id, and the result.
  Notice<const std::string&, int> onRequestAnswered;

  Friend GetFriendData(const std::string& uid) const;  ///< null if the id isn't a friend's
  bool IsFriend(const std::string& uid) const { return bool(GetFriendData(uid)); }
  /// Returns whether the id is a friend's, or `AddFriend` has sent a friend request to this id.
  bool IsFriendOrRequestedAdd(const std::string& uid) const {
    return addedIdList_.contains(uid) || IsFriend(uid);
  }
  int FriendNum() const { return int(friends_.size()); }
  int OnlineNum() const;  ///< friends who are online or in a match

  static constexpr int kFromResult = 2, kFromProfile = 3;  ///< screens with a button for `AddFriend`
  /// Sends a friend request and shows a short text about it. Does nothing for the server's computer players,
  /// and for a player who got such a request since the start of the game or the last change of the account.
  /// `source`: the screen whose button was pressed; it has no effect yet.
  void AddFriend(const std::string& id, int source);
  /// Sends a friend request, such as to a player found by a search. Until the server has answered, each login
  /// sends the request again.
  void SendFriendRequest(const std::string& id);
  /// Refuses a friend request. If the refusal gets lost, it is sent again after the next login.
  void RejectRequest(const std::string& id);
  /// Sends a gift to each of these friends. Until the server has answered, each login sends the gifts again.
  void SendGift(const std::vector<Friend>& to);
  /// Sends a chat message. Until the server has confirmed the message, each login sends it again.
  void SendMessage(FriendData& to, const std::string& text);
  void MarkRead(FriendData& friendData);  ///< marks all messages of the chat as read
  /// Call when the player has challenged this friend: the next challenge is possible after a minute.
  void RecordChallenge(FriendData& to);

  /// Call when the account was linked to Facebook: the list then includes the Facebook friends.
  void OnConnFacebook();
  /// Clears everything when the account changes. The next login requests the new account's friends.
  void Clear();

  void Create() override;

 private:
  void OnLoginSuccess();
  /// Sends a request of a Var::HANDLE_FRIEND_TYPE_... to these players. Until the server has answered, each
  /// login sends it again.
  void SendUntilAnswered(int type, const std::vector<std::string>& ids);
  void GetFacebookFriends();
  void HandleFriendList(const CCGetFriendsResponse& answer);
  void HandleFriendChange(const CCGetFriendsResponse& answer);
  void HandleFriendRequests(const CCGetFriendAddRequestsResponse& answer);
  void HandleChatMessages(const CCGetFriendsChatMessageResponse& push);
  void RemoveFriend(const std::string& uid);
  void RemoveRequest(const std::string& uid);
  /// Sorts the friends, updates the badge in the menu, and invokes `onChanged`. Call after each change.
  void SortAndNotify();

  std::vector<Friend> friends_;
  std::vector<FriendRequest> requests_;
  struct UnconfirmedMessage {
    std::string to, text;
    int64_t time;  ///< ms of the server's clock
  };
  std::deque<UnconfirmedMessage> unconfirmedMessages_;  ///< the oldest first
  std::set<std::string> addedIdList_;                   ///< players who got a request from `AddFriend`
  /// The friend requests and gifts that the server hasn't confirmed yet: the receivers' ids, by
  /// Var::HANDLE_FRIEND_TYPE_...
  std::map<int, std::set<std::string>> unconfirmedRequests_;
  /// The friend requests that this player has refused: the sender's id, and the time of the request. Cleared
  /// when the account changes.
  std::set<std::pair<std::string, int64_t>> refusedRequests_;
  bool hasFriendList_ = false;
  /// Chat messages that have arrived before the list of friends. They wait for the list, because each
  /// message belongs to a friend.
  std::vector<std::shared_ptr<const CCGetFriendsChatMessageResponse>> earlyMessages_;
  Timer getFacebookFriendsTimer_;
};
