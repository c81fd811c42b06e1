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
#include "player/friends/FriendStrips.h"
#include "proto/chat.h"
#include "proto/friends.h"
#include "ui/MenuLink.h"
#include "ui/avatar/AvatarMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// `t_id` of a CCGetFriendsResponse that the server sends by itself, with a single friend. All other values
// belong to the full list that was requested.
constexpr int64_t kOneChanged = -1, kOneNew = -2;

bool IsLinked() { return GameData::Instance().playerData.IsFacebookIdValid(); }
}  // namespace

PlayerInfo PlayerInfo::From(const CCPlayerSimpleInfoItem& item) {
  return {item.id(),      item.name(),          item.third_id(), item.lv(),
          item.icon_id(), item.icon_frame_id(), item.coin()};
}
bool PlayerInfo::IsRobot(const std::string& id) { return strcasestr(id.c_str(), "robot") != nullptr; }

FriendMgr& FriendMgr::Instance() {
  FriendMgr* own = scenes().first<FriendMgr>();
  return own ? *own : Node::create("FriendMgr").add<FriendMgr>();  // for a dialog without the game
}

void FriendMgr::Create() {
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { OnLoginSuccess(); });
  GlobalEvent::onFacebookConnected.AddListener(*this, [this] { OnConnFacebook(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Forget(); });
  FacebookAccount::onFriends.AddListener(*this, [this](const std::vector<ThirdPlatformFriendItem>& items) {
    getFacebookFriendsTimer_.Stop();
    NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_FACEBOOK, items);
  });
  AvatarMgr::Instance().IsFriend = [self = Ref<FriendMgr>(this)](const std::string& uid) {
    return self && self->IsFriend(uid);
  };

  auto& on = NetMgr::Instance().messages;
  on.On<CCGetFriendsResponse>(*this, [this](auto& answer) {
    const bool isOne = answer.t_id() == kOneChanged || answer.t_id() == kOneNew;
    isOne ? TakeOne(answer) : TakeList(answer);
  });
  on.On<CCFriendStateUpdateResponse>(*this, [this](auto& push) {
    const Friend whose = GetFriendData(push.uid());
    if (!whose) return;
    whose->Status = FriendStatus::From(push.state());
    Changed();
  });
  on.On<CCHandleFriendsResponse, CCHandleFriendsRequest>(*this, [this](auto& answer, auto* asked) {
    const auto hasArrived = [this](int type, const std::string& id) {
      unanswered_[type].erase(id);
      const Friend who = type == Var::HANDLE_FRIEND_TYPE_SEND_GIFT ? GetFriendData(id) : nullptr;
      if (who) who->LastSendGiftTime = TimeUtil::CurrentTimeMills_Server();
    };
    if (asked)  // the answer to friend requests and gifts may have no items
      for (const auto& id : asked->friend_ids()) hasArrived(asked->type(), id);
    for (const auto& item : answer.items()) {
      hasArrived(item.type(), item.target_id());
      if (item.result() == Var::RESULT_OK && item.type() == Var::HANDLE_FRIEND_TYPE_DELETE)
        Drop(item.target_id());
    }
  });
  on.On<CCGetFriendAddRequestsResponse>(*this, [this](auto& answer) { TakeRequests(answer); });
  on.On<CCHandleFriendAddRequestsResponse, CCHandleFriendAddRequestsRequest>(
      *this, [this](auto& answer, auto* asked) {
        for (int i = 0; i < answer.items_size(); ++i) {
          const auto& item = answer.items(i);
          const bool isNamed = !item.target_id().empty() || !asked || i >= asked->request_ids_size();
          const std::string& whose = isNamed ? item.target_id() : asked->request_ids(i);
          if (item.result() == Var::RESULT_OK || item.result() == Var::RESULT_ERR_EXIST) DropRequest(whose);
          onAnswered.Invoke(whose, item.result());
        }
      });
  on.On<CCGetFriendsChatMessageResponse>(*this, [this](auto& push) { TakeLines(push); });
  on.On<CCFriendsChatResponse>(*this, [this](auto&) {
    if (!unheard_.empty()) unheard_.pop_front();  // answers arrive in the order of the messages
  });
  on.On<CCFriendAddRequestsResultResponse>(*this, [this](auto& push) {
    DlgQueue::Add(*this, [who = PlayerInfo::From(push.item()),
                          isFriend = push.type() == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET] {
      return DlgPanelCtr::Open<FriendAddResultDlgCtr>(who, isFriend);
    });
  });
  Changed();
}

// ---- the list of friends

Friend FriendMgr::GetFriendData(const std::string& uid) const {
  const auto found = std::ranges::find_if(friends_, [&](const Friend& one) { return one->UserId == uid; });
  return uid.empty() || found == friends_.end() ? nullptr : *found;
}

/// Also counts friends who hide their state.
int FriendMgr::OnlineNum() const {
  return int(std::ranges::count_if(friends_, [](const Friend& one) {
    return one->Status.state == FriendStatus::Online || one->Status.state == FriendStatus::InMatch;
  }));
}

void FriendMgr::OnLoginSuccess() {
  for (const Line& line : unheard_) NetMgr::Instance().FriendChatRequest(line.to, line.text, line.at);
  for (const auto& [type, ids] : unanswered_)
    if (!ids.empty()) NetMgr::Instance().HandleFriendsRequest(type, {ids.begin(), ids.end()});
  if (hasList_) return;  // after a reconnection, the server sends later changes by itself
  if (IsLinked() && Platform::CanFacebook()) return GetFacebookFriends();
  NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_GAME);
}

void FriendMgr::GetFacebookFriends() {
  constexpr float kPatience = 10;
  getFacebookFriendsTimer_.Stop();
  getFacebookFriendsTimer_ =
      Timer::Start(*this, kPatience, [] { NetMgr::Instance().GetFriendsRequest(Var::FRIENDS_TYPE_GAME); });
  Platform::GetFacebookFriends();
}

/// After a change of the account there is no list yet, and the connection still belongs to the old account.
/// So the list has to wait for the next login.
void FriendMgr::OnConnFacebook() {
  if (hasList_ && IsLinked() && Platform::CanFacebook()) GetFacebookFriends();
  Changed();
}

/// Friends who are in the list already keep their record, with the chat and the last challenge.
void FriendMgr::TakeList(const CCGetFriendsResponse& answer) {
  std::vector<Friend> now;
  for (const auto& item : answer.items()) {
    const Friend told = FriendData::ConvertFrom(item), known = GetFriendData(told->UserId);
    if (known) known->Update(*told);
    now.push_back(known ? known : told);
  }
  friends_ = std::move(now);
  hasList_ = true;
  for (const auto& push : std::exchange(early_, {})) TakeLines(*push);
  // If the answer to an accepted request was lost, its sender is a friend now, but the request is still here.
  std::erase_if(requests_, [this](const auto& request) { return IsFriend(request.player.id); });
  Changed();
}

void FriendMgr::TakeOne(const CCGetFriendsResponse& answer) {
  if (answer.items().empty()) return;
  const Friend told = FriendData::ConvertFrom(answer.items(0));
  if (const Friend known = GetFriendData(told->UserId))
    known->Update(*told);
  else
    friends_.push_back(told);
  DropRequest(told->UserId);
  Changed();
}

void FriendMgr::Drop(const std::string& uid) {
  if (std::erase_if(friends_, [&](const Friend& one) { return one->UserId == uid; })) Changed();
}

void FriendMgr::Forget() {
  friends_.clear();
  requests_.clear();
  unheard_.clear();
  addedIdList_.clear();
  unanswered_.clear();
  refused_.clear();
  early_.clear();
  hasList_ = false;
  getFacebookFriendsTimer_.Stop();
  Changed();
}

void FriendMgr::Changed() {
  std::ranges::stable_sort(friends_, [](const Friend& a, const Friend& b) {
    return std::pair(a->Weight(), a->Status.lastLogoutTime) >
           std::pair(b->Weight(), b->Status.lastLogoutTime);
  });
  const bool isUnread = std::ranges::any_of(friends_, [](const Friend& one) { return one->HasUnreadMsg(); });
  if (!requests_.empty())
    MenuLink::Badge("friends", int(requests_.size()));
  else
    MenuLink::Badge("friends", isUnread ? "💬" : Platform::CanFacebook() && !IsLinked() ? "f" : "");
  onChanged.Invoke();
}

// ---- friend requests

void FriendMgr::AddFriend(const std::string& id, int) {
  if (PlayerInfo::IsRobot(id) || !addedIdList_.insert(id).second) return;
  Ask(id);
  Platform::ToastShort("Friend request sent");
}

void FriendMgr::Ask(const std::string& id) { Send(Var::HANDLE_FRIEND_TYPE_ADD, {id}); }

void FriendMgr::Send(int type, const std::vector<std::string>& ids) {
  unanswered_[type].insert(ids.begin(), ids.end());
  if (NetMgr::Instance().IsLoginSuccessed()) NetMgr::Instance().HandleFriendsRequest(type, ids);
}

void FriendMgr::TakeRequests(const CCGetFriendAddRequestsResponse& answer) {
  if (answer.result() != Var::RESULT_OK) return;
  std::vector<std::string> unheard;
  for (const auto& entry : answer.itemexs()) {
    const PlayerInfo who = PlayerInfo::From(entry.player_info_item());
    if (refused_.contains({who.id, entry.item().time()}))
      unheard.push_back(who.id);
    else if (std::ranges::none_of(requests_, [&](const auto& known) { return known.player.id == who.id; }))
      requests_.push_back({who, entry.item().time()});
  }
  if (!unheard.empty())
    NetMgr::Instance().HandleFriendAddRequestsRequest(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_REFUSE, unheard);
  std::ranges::stable_sort(requests_, {}, &FriendRequest::time);
  Changed();
}

void FriendMgr::RejectRequest(const std::string& id) {
  NetMgr::Instance().HandleFriendAddRequestsRequest(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_REFUSE, {id});
  for (const auto& request : requests_)
    if (request.player.id == id) refused_.emplace(id, request.time);
  DropRequest(id);
}

void FriendMgr::DropRequest(const std::string& uid) {
  if (std::erase_if(requests_, [&](const auto& request) { return request.player.id == uid; })) Changed();
}

// ---- gifts, messages and challenges

void FriendMgr::SendGift(const std::vector<Friend>& to) {
  std::vector<std::string> ids;
  for (const Friend& one : to) {
    one->LastSendGiftTime = TimeUtil::CurrentTimeMills_Server();
    ids.push_back(one->UserId);
  }
  if (ids.empty()) return;
  Send(Var::HANDLE_FRIEND_TYPE_SEND_GIFT, ids);
  Changed();
}

void FriendMgr::TakeLines(const CCGetFriendsChatMessageResponse& push) {
  constexpr int kOwn = 0;
  if (!hasList_) return early_.push_back(std::make_shared<const CCGetFriendsChatMessageResponse>(push));
  for (const auto& chat : push.messages()) {
    const Friend with = GetFriendData(chat.friend_id());
    if (!with) continue;
    for (const auto& line : chat.messages()) {
      if (line.content().empty()) continue;
      const bool isSelf = line.flag() == kOwn;
      with->ChatDatas.push_back({line.content(), isSelf, FriendChatType::Normal, line.time(), isSelf});
    }
  }
  Changed();
}

void FriendMgr::SendMessage(FriendData& to, const std::string& line) {
  const int64_t now = TimeUtil::CurrentTimeMills_Server();
  unheard_.push_back({to.UserId, line, now});
  if (NetMgr::Instance().IsLoginSuccessed()) NetMgr::Instance().FriendChatRequest(to.UserId, line, now);
  to.ChatDatas.push_back({line, true, FriendChatType::Normal, now, true});
  Changed();
}

void FriendMgr::MarkRead(FriendData& whose) {
  if (!whose.HasUnreadMsg()) return;
  for (FriendChatData& line : whose.ChatDatas) line.Read = true;
  Changed();
}

void FriendMgr::NoteChallenge(FriendData& to) {
  to.SendChallengeTime = TimeUtil::CurrentTimeMills();
  Changed();
}
