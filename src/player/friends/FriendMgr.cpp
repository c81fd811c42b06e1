/*
 * Keeps the friends, the open friend requests and the chats in step with the server. A login
 * requests the list, through Facebook first if the account is linked; chat messages that arrive
 * before the list are held back until it is there. Server messages reach the handlers through the
 * listeners set in Create, and changes to the lists end in SortAndNotify, which sorts the friends,
 * sets the menu's badge and tells the screens. Outgoing messages, friend requests and gifts stay
 * in a queue until they are answered, and each login sends the queue again. A change of the
 * account empties everything.
 */
#include "player/friends/FriendMgr.h"

#include <strings.h>

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "dialogs/DlgQueue.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/account/FacebookAccount.h"
#include "player/friends/TopBannerDlg.h"
#include "proto/chat.h"
#include "proto/friends.h"
#include "ui/MenuLink.h"
#include "ui/avatar/AvatarMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// `t_id` of a CCGetFriendsResponse with a single friend, which the server sends by itself. All other values
// belong to the full list that was requested.
constexpr int64_t kChangedFriend = -1, kNewFriend = -2;

bool IsLinkedToFacebook() { return GameData::Instance().playerData.IsFacebookIdValid(); }

/// Returns a friend's new status. Without a name, the server has left out everything that hasn't changed.
FriendStatus Complete(const FriendStatus& received, const FriendStatus& known) {
  // Example: a known friend has a name, level 5 and the state Online. An update with only Offline
  // keeps the name and the level, and changes the state.
  if (!received.name.empty()) return received;
  FriendStatus status = known;
  status.state = received.state;
  // In a shortened update, false may just mean that the field was left out. So such an update can
  // turn the visibility on, but not off.
  status.isStateVisible = known.isStateVisible || received.isStateVisible;
  // Only the step from another state to Offline sets the time. A repeated Offline would otherwise
  // move the logout to the present. A time sent by the server replaces this estimate below.
  const bool hasJustLeft = status.state == FriendStatus::Offline && known.state != FriendStatus::Offline;
  if (hasJustLeft) status.lastLogoutTime = TimeUtil::CurrentTimeMills_Server();
  if (received.lastLogoutTime > 0) status.lastLogoutTime = received.lastLogoutTime;
  return status;
}
}  // namespace

PlayerInfo PlayerInfo::From(const CCPlayerSimpleInfoItem& item) {
  return {item.id(),      item.name(),          item.third_id(), item.lv(),
          item.icon_id(), item.icon_frame_id(), item.coin()};
}
// Finds the word anywhere in the id, in upper or lower case.
bool PlayerInfo::IsRobot(const std::string& id) { return strcasestr(id.c_str(), "robot") != nullptr; }

FriendMgr& FriendMgr::Instance() {
  // The game's scene contains a FriendMgr. It is missing when only a dialog is shown, for example by
  // `--show`.
  FriendMgr* existing = scenes().first<FriendMgr>();
  return existing ? *existing : Node::create("FriendMgr").add<FriendMgr>();
}

void FriendMgr::Create() {
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { OnLoginSuccess(); });
  GlobalEvent::onFacebookConnected.AddListener(*this, [this] { OnConnFacebook(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Clear(); });
  FacebookAccount::onFriends.AddListener(*this, [this](const std::vector<ThirdPlatformFriendItem>& items) {
    // The Facebook friends have arrived, so the fallback timer must not request the shorter list
    // as well.
    getFacebookFriendsTimer_.Stop();
    NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_FACEBOOK, items);
  });
  // AvatarMgr keeps this function, possibly for longer than this component exists. So it holds a
  // Ref and tests it on each call.
  AvatarMgr::Instance().IsFriend = [self = Ref<FriendMgr>(this)](const std::string& uid) {
    return self && self->IsFriend(uid);
  };

  auto& messages = NetMgr::Instance().messages;
  messages.On<CCGetFriendsResponse>(*this, [this](auto& answer) {
    const bool isSingleFriend = answer.t_id() == kChangedFriend || answer.t_id() == kNewFriend;
    isSingleFriend ? HandleFriendChange(answer) : HandleFriendList(answer);
  });
  messages.On<CCFriendStateUpdateResponse>(*this, [this](auto& push) {
    const Friend changed = GetFriendData(push.uid());
    if (!changed) return;
    changed->Status = Complete(FriendStatus::From(push.state()), changed->Status);
    SortAndNotify();
  });
  messages.On<CCHandleFriendsResponse, CCHandleFriendsRequest>(*this, [this](auto& answer, auto* request) {
    // Ends the resending, whatever the result was. It may run twice for an id, once for the
    // request and once for the item; the second erase finds nothing. For a gift, the 24 hours
    // count from the answer.
    const auto confirm = [this](int type, const std::string& id) {
      unconfirmedRequests_[type].erase(id);
      const Friend receiver = type == Var::HANDLE_FRIEND_TYPE_SEND_GIFT ? GetFriendData(id) : nullptr;
      if (receiver) receiver->LastSendGiftTime = TimeUtil::CurrentTimeMills_Server();
    };
    if (request)  // the answer to friend requests and gifts may have no items
      for (const auto& id : request->friend_ids()) confirm(request->type(), id);
    for (const auto& item : answer.items()) {
      confirm(item.type(), item.target_id());
      // A friend leaves the list only when the server confirms the deletion.
      if (item.result() == Var::RESULT_OK && item.type() == Var::HANDLE_FRIEND_TYPE_DELETE)
        RemoveFriend(item.target_id());
    }
  });
  messages.On<CCGetFriendAddRequestsResponse>(*this, [this](auto& answer) { HandleFriendRequests(answer); });
  messages.On<CCHandleFriendAddRequestsResponse, CCHandleFriendAddRequestsRequest>(
      *this, [this](auto& answer, auto* request) {
        for (int i = 0; i < answer.items_size(); ++i) {
          const auto& item = answer.items(i);
          // An item may have no id. Then it belongs to the id at the same position in the request. If the
          // request has no such position, the id stays empty.
          const bool hasId = !item.target_id().empty() || !request || i >= request->request_ids_size();
          const std::string& senderId = hasId ? item.target_id() : request->request_ids(i);
          // An existing friendship settles the request too. After other errors the request stays
          // in the list, so the player can answer it again.
          if (item.result() == Var::RESULT_OK || item.result() == Var::RESULT_ERR_EXIST)
            RemoveRequest(senderId);
          onRequestAnswered.Invoke(senderId, item.result());
        }
      });
  messages.On<CCGetFriendsChatMessageResponse>(*this, [this](auto& push) { HandleChatMessages(push); });
  messages.On<CCFriendsChatResponse>(*this, [this](auto&) {
    // Clear() may have emptied the queue before a late answer arrives, and pop_front() on an empty
    // container is undefined.
    if (!unconfirmedMessages_.empty())
      unconfirmedMessages_.pop_front();  // answers arrive in the order of the messages
  });
  messages.On<CCFriendAddRequestsResultResponse>(*this, [this](auto& push) {
    // The queue may open the dialog after `push` is gone, so the function holds its own copies.
    DlgQueue::Add(*this, [player = PlayerInfo::From(push.item()),
                          hasAccepted = push.type() == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET] {
      return DlgPanelCtr::Open<FriendAddResultDlgCtr>(player, hasAccepted);
    });
  });
  SortAndNotify();  // sets the badge in the menu
}

// ---- the list of friends

Friend FriendMgr::GetFriendData(const std::string& uid) const {
  const auto found =
      std::ranges::find_if(friends_, [&](const Friend& entry) { return entry->UserId == uid; });
  // An empty id finds nobody, even if a record has an empty UserId.
  return uid.empty() || found == friends_.end() ? nullptr : *found;
}

/// Also counts friends who hide their state.
int FriendMgr::OnlineNum() const {
  return int(std::ranges::count_if(friends_, [](const Friend& entry) {
    return entry->Status.state == FriendStatus::Online || entry->Status.state == FriendStatus::InMatch;
  }));
}

// Runs on each login, also after a lost connection. Messages keep their first time when they are
// sent again. Entries leave the queues only through an answer or Clear(), so a further loss of the
// connection doesn't lose them.
void FriendMgr::OnLoginSuccess() {
  for (const UnconfirmedMessage& message : unconfirmedMessages_)
    NetMgr::Instance().FriendChatRequest(message.to, message.text, message.time);
  for (const auto& [type, ids] : unconfirmedRequests_)
    if (!ids.empty()) NetMgr::Instance().HandleFriendsRequest(type, {ids.begin(), ids.end()});
  if (hasFriendList_) return;  // after a reconnection, the server sends later changes by itself
  // The list is requested later here: by the listener of onFriends, or by the timer if Facebook
  // doesn't answer.
  if (IsLinkedToFacebook() && Platform::CanFacebook()) return GetFacebookFriends();
  NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_GAME);
}

void FriendMgr::GetFacebookFriends() {
  constexpr float kTimeout = 10;  // s; after this time, requests only the friends from the game
  // A second call restarts the wait, so the ten seconds count from the latest call.
  getFacebookFriendsTimer_.Stop();
  getFacebookFriendsTimer_ =
      Timer::Start(*this, kTimeout, [] { NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_GAME); });
  Platform::GetFacebookFriends();
}

/// After a change of the account there is no list yet, and the connection still belongs to the old account.
/// So the list has to wait for the next login.
void FriendMgr::OnConnFacebook() {
  if (hasFriendList_ && IsLinkedToFacebook() && Platform::CanFacebook()) GetFacebookFriends();
  // Linking Facebook removes the "f" badge, even if no new list is requested.
  SortAndNotify();
}

/// Friends who are in the list already keep their record, with the chat and the last challenge.
void FriendMgr::HandleFriendList(const CCGetFriendsResponse& answer) {
  // GetFriendData searches the old list, so friends_ may be replaced only after the loop. Friends
  // who are missing from the answer drop out.
  std::vector<Friend> newList;
  for (const auto& item : answer.items()) {
    const Friend received = FriendData::ConvertFrom(item), existing = GetFriendData(received->UserId);
    if (existing) existing->Update(*received);
    newList.push_back(existing ? existing : received);
  }
  friends_ = std::move(newList);
  // Has to be set before the held messages are handled, or HandleChatMessages would put them back
  // into earlyMessages_.
  hasFriendList_ = true;
  for (const auto& push : std::exchange(earlyMessages_, {})) HandleChatMessages(*push);
  // If the answer to an accepted request was lost, its sender is a friend now, but the request is still here.
  std::erase_if(requests_, [this](const auto& request) { return IsFriend(request.player.id); });
  SortAndNotify();
}

// Reads only the first item. The status is completed before Update, because Update copies it as a
// whole. Without a state in the item, the known status stays.
void FriendMgr::HandleFriendChange(const CCGetFriendsResponse& answer) {
  if (answer.items().empty()) return;
  const Friend received = FriendData::ConvertFrom(answer.items(0));
  if (const Friend existing = GetFriendData(received->UserId)) {
    received->Status =
        answer.items(0).has_state() ? Complete(received->Status, existing->Status) : existing->Status;
    existing->Update(*received);
  } else {
    friends_.push_back(received);
  }
  // The sender is a friend now, so an open request from them is settled.
  RemoveRequest(received->UserId);
  SortAndNotify();
}

void FriendMgr::RemoveFriend(const std::string& uid) {
  if (std::erase_if(friends_, [&](const Friend& entry) { return entry->UserId == uid; })) SortAndNotify();
}

// Queued messages and requests belong to the old account; if they stayed, the next login would
// send them in the name of the new one. Resetting hasFriendList_ makes that login request a new
// list.
void FriendMgr::Clear() {
  friends_.clear();
  requests_.clear();
  unconfirmedMessages_.clear();
  addedIdList_.clear();
  unconfirmedRequests_.clear();
  refusedRequests_.clear();
  earlyMessages_.clear();
  hasFriendList_ = false;
  getFacebookFriendsTimer_.Stop();
  SortAndNotify();
}

// Call it after a loop over friends_, not inside it, because it reorders the list. Friends of
// equal weight are ordered by the latest logout, and complete ties keep their order. The badge
// shows the most urgent thing: 3 requests and an unread message give 3; without requests, the
// unread message comes before the hint to link Facebook.
void FriendMgr::SortAndNotify() {
  std::ranges::stable_sort(friends_, [](const Friend& a, const Friend& b) {
    return std::pair(a->Weight(), a->Status.lastLogoutTime) >
           std::pair(b->Weight(), b->Status.lastLogoutTime);
  });
  const bool hasUnread =
      std::ranges::any_of(friends_, [](const Friend& entry) { return entry->HasUnreadMsg(); });
  const bool canLinkFacebook = Platform::CanFacebook() && !IsLinkedToFacebook();
  if (!requests_.empty())
    MenuLink::SetBadge("friends", int(requests_.size()));
  else
    MenuLink::SetBadge("friends", hasUnread ? "💬" : canLinkFacebook ? "f" : "");
  onChanged.Invoke();
}

// ---- friend requests

void FriendMgr::AddFriend(const std::string& id, int /*source*/) {
  // The insertion fails if the id is in the set already, so a second tap sends nothing and shows
  // no toast.
  if (PlayerInfo::IsRobot(id) || !addedIdList_.insert(id).second) return;
  SendFriendRequest(id);
  Platform::ToastShort("Friend request sent");
}

void FriendMgr::SendFriendRequest(const std::string& id) {
  SendUntilAnswered(Var::HANDLE_FRIEND_TYPE_ADD, {id});
}

// The ids are stored before sending. Without a login nothing is sent now, and OnLoginSuccess sends
// them later. The set keeps an id once, however often it is added.
void FriendMgr::SendUntilAnswered(int type, const std::vector<std::string>& ids) {
  unconfirmedRequests_[type].insert(ids.begin(), ids.end());
  if (NetMgr::Instance().IsLoginSuccessed()) NetMgr::Instance().HandleFriendsRequest(type, ids);
}

void FriendMgr::HandleFriendRequests(const CCGetFriendAddRequestsResponse& answer) {
  if (answer.result() != Var::RESULT_OK) return;
  std::vector<std::string> refusedAgain;
  for (const auto& entry : answer.itemexs()) {
    const PlayerInfo sender = PlayerInfo::From(entry.player_info_item());
    // The server still lists a request that the player has refused, so the refusal is repeated and
    // the request stays hidden. The time is part of the key: after refusing a request of time 100,
    // one of time 200 from the same sender is shown.
    if (refusedRequests_.contains({sender.id, entry.item().time()}))
      refusedAgain.push_back(sender.id);
    else if (std::ranges::none_of(requests_,
                                  [&](const auto& existing) { return existing.player.id == sender.id; }))
      requests_.push_back({sender, entry.item().time()});
  }
  if (!refusedAgain.empty())
    NetMgr::Instance().HandleFriendAddRequestsRequest(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_REFUSE,
                                                      refusedAgain);
  // The oldest request comes first.
  std::ranges::stable_sort(requests_, {}, &FriendRequest::time);
  SortAndNotify();
}

// The request disappears at once, without waiting for the answer. Its id and time are remembered
// in case the server sends it again.
void FriendMgr::RejectRequest(const std::string& id) {
  NetMgr::Instance().HandleFriendAddRequestsRequest(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_REFUSE, {id});
  for (const auto& request : requests_)
    if (request.player.id == id) refusedRequests_.emplace(id, request.time);
  // Erases from requests_, so it has to follow the loop above.
  RemoveRequest(id);
}

void FriendMgr::RemoveRequest(const std::string& uid) {
  if (std::erase_if(requests_, [&](const auto& request) { return request.player.id == uid; }))
    SortAndNotify();
}

// ---- gifts, messages and challenges

void FriendMgr::SendGift(const std::vector<Friend>& to) {
  std::vector<std::string> ids;
  for (const Friend& entry : to) {
    // Set before the answer, so that CanSendGift() turns false at once and a second tap can't send
    // another gift.
    entry->LastSendGiftTime = TimeUtil::CurrentTimeMills_Server();
    ids.push_back(entry->UserId);
  }
  if (ids.empty()) return;
  SendUntilAnswered(Var::HANDLE_FRIEND_TYPE_SEND_GIFT, ids);
  SortAndNotify();
}

void FriendMgr::HandleChatMessages(const CCGetFriendsChatMessageResponse& push) {
  constexpr int kSentByThisPlayer = 0;
  // Until the list is there, the senders can't be found and their messages would be dropped. So
  // the whole push is copied and handled by HandleFriendList.
  if (!hasFriendList_)
    return earlyMessages_.push_back(std::make_shared<const CCGetFriendsChatMessageResponse>(push));
  for (const auto& chat : push.messages()) {
    const Friend chatFriend = GetFriendData(chat.friend_id());
    if (!chatFriend) continue;
    for (const auto& message : chat.messages()) {
      if (message.content().empty()) continue;
      // The player's own messages count as read, or they would raise the number of unread ones.
      const bool isSelf = message.flag() == kSentByThisPlayer;
      chatFriend->ChatDatas.push_back(
          {.Msg = message.content(), .IsSelf = isSelf, .TimeStamp = message.time(), .Read = isSelf});
    }
  }
  SortAndNotify();
}

// The message appears in the chat at once, even without a connection. The queue, the request and
// the chat entry share one time.
void FriendMgr::SendMessage(FriendData& to, const std::string& text) {
  const int64_t now = TimeUtil::CurrentTimeMills_Server();
  unconfirmedMessages_.push_back({to.UserId, text, now});
  if (NetMgr::Instance().IsLoginSuccessed()) NetMgr::Instance().FriendChatRequest(to.UserId, text, now);
  to.ChatDatas.push_back({.Msg = text, .IsSelf = true, .TimeStamp = now, .Read = true});
  SortAndNotify();
}

void FriendMgr::MarkRead(FriendData& friendData) {
  // Without this test, a listener of onChanged that marks the chat as read would call itself
  // without end.
  if (!friendData.HasUnreadMsg()) return;
  for (FriendChatData& entry : friendData.ChatDatas) entry.Read = true;
  SortAndNotify();
}

void FriendMgr::RecordChallenge(FriendData& to) {
  // The device's clock, because IsChallenged() compares with it.
  to.SendChallengeTime = TimeUtil::CurrentTimeMills();
  SortAndNotify();
}
