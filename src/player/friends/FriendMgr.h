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

/// Somebody wants to be friends.
struct FriendRequest {
  PlayerInfo player;
  int64_t time = 0;  ///< ms of the server's clock
};

/// The player's friends, what they have written, and who wants to become one. All screens show what is here:
///   FriendMgr::Instance().onChanged.AddListener(*this, [this] { Refresh(); });
///   if (!FriendMgr::Instance().IsFriendOrRequestedAdd(id)) FriendMgr::Instance().AddFriend(id, 3);
class FriendMgr : public Component {
 public:
  static FriendMgr& Instance();

  /// Who can play now comes first.
  const std::vector<Friend>& Friends() const { return friends_; }
  const std::vector<FriendRequest>& Requests() const { return requests_; }
  bool HasList() const { return hasList_; }  ///< the server has told who they are
  Notice<> onChanged;                        ///< any of it
  /// Whose request a yes or no was for, and the server's result.
  Notice<const std::string&, int> onAnswered;

  Friend GetFriendData(const std::string& uid) const;  ///< null: no friend
  bool IsFriend(const std::string& uid) const { return bool(GetFriendData(uid)); }
  bool IsFriendOrRequestedAdd(const std::string& uid) const {
    return addedIdList_.contains(uid) || IsFriend(uid);
  }
  int FriendNum() const { return int(friends_.size()); }
  int OnlineNum() const;

  /// Asks once in a run, never a computer. `way`: 2 from a result, 3 from a profile.
  void AddFriend(const std::string& id, int way);
  /// Asks whoever was looked for; until the server has answered, each login asks again.
  void Ask(const std::string& id);
  /// When the line is lost just then, the next login refuses it again.
  void RejectRequest(const std::string& id);
  /// The same: the next login gives again what may not have arrived.
  void SendGift(const std::vector<Friend>& to);
  /// Without a line it waits for the next login.
  void SendMessage(FriendData& to, const std::string& line);
  void MarkRead(FriendData& whose);
  /// A challenge has gone out: another one has to wait for a minute.
  void NoteChallenge(FriendData& to);

  /// Linking the account brings the friends from there.
  void OnConnFacebook();
  void Forget();  ///< they were another account's; the next login asks for the own

  void Create() override;

 private:
  void OnLoginSuccess();
  void Send(int type, const std::vector<std::string>& ids);
  void GetFacebookFriends();
  void TakeList(const CCGetFriendsResponse& answer);
  void TakeOne(const CCGetFriendsResponse& answer);
  void TakeRequests(const CCGetFriendAddRequestsResponse& answer);
  void TakeLines(const CCGetFriendsChatMessageResponse& push);
  void Drop(const std::string& uid);
  void DropRequest(const std::string& uid);
  void Changed();

  std::vector<Friend> friends_;
  std::vector<FriendRequest> requests_;
  struct Line {
    std::string to, text;
    int64_t at;  ///< server's time, ms
  };
  std::deque<Line> unheard_;           ///< said, and the server hasn't answered yet; the oldest first
  std::set<std::string> addedIdList_;  ///< asked in this run, whatever they have answered
  /// Whom a request or a gift is for, by Var::HANDLE_FRIEND_TYPE_...; the server hasn't said that it knows.
  std::map<int, std::set<std::string>> unanswered_;
  std::set<std::pair<std::string, int64_t>> refused_;  ///< in this run: who asked, and when
  bool hasList_ = false;
  /// Lines that came before the list: nobody knows yet whose they are.
  std::vector<std::shared_ptr<const CCGetFriendsChatMessageResponse>> early_;
  Timer getFacebookFriendsTimer_;
};
