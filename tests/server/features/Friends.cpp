#include "core/values/Var.h"
#include "server/house/Room.h"

// So that nobody is alone here, a newcomer knows one of the house's people. They accept every friendship.

namespace {

struct FriendList {
  std::map<std::string, CCFriendItem> friends;  ///< by id
  std::map<std::string, int64_t> requests;      ///< who wants to be one, and since when
  SAVED(FriendList, friends, requests)
};

enum Presence { kOnline = 0, kOffline = 1, kPlaying = 2 };  // CCPlayerState.state
constexpr int64_t kPushed = -1;                             // CCGetFriendsResponse.t_id

FriendList& ListOf(Account& account) { return account.state<FriendList>(); }

CCPlayerSimpleInfoItem Card(const Account& account) {
  CCPlayerSimpleInfoItem card;
  card.set_id(account.player.id());
  card.set_name(account.player.name());
  card.set_lv(account.player.lv());
  card.set_icon_id(account.player.icon_id());
  card.set_icon_frame_id(account.player.icon_frame_id());
  card.set_coin(account.player.coin());
  return card;
}

CCFriendItemEx AsFriend(const House& house, Account& account, const CCFriendItem& friendship) {
  CCFriendItemEx entry;
  entry.set_time(house.Now());
  *entry.mutable_item() = friendship;
  auto& state = *entry.mutable_state();
  state.set_state(!account.IsHere() ? kOffline : Room::IsPlaying(account) ? kPlaying : kOnline);
  state.set_last_logout_time(house.Now() - HouseClock::kHour);
  state.set_name(account.player.name());
  state.set_lv(account.player.lv());
  state.set_icon_id(account.player.icon_id());
  state.set_icon_frame_id(account.player.icon_frame_id());
  state.set_show_status_to_friend(account.player.setting_data().show_status_to_friend());
  return entry;
}

void PushFriend(const House& house, Account& to, Account& who) {
  CCGetFriendsResponse push;
  push.set_t_id(kPushed);
  *push.add_items() = AsFriend(house, who, ListOf(to).friends.at(who.Id()));
  to.Send(360, push);
}

void Befriend(const House& house, Account& one, Account& other) {
  ListOf(one).friends[other.Id()].set_uid(other.Id());
  ListOf(other).friends[one.Id()].set_uid(one.Id());
  PushFriend(house, one, other);
  PushFriend(house, other, one);
}

/// Tells the one who asked to be friends how it ended.
void TellDecision(const Account& asker, const Account& decider, int decision) {
  CCFriendAddRequestsResultResponse push;
  push.set_type(decision);
  *push.mutable_item() = Card(decider);
  asker.Send(504, push);
}

void FillRequests(const House& house, Account& account, CCGetFriendAddRequestsResponse& answer) {
  for (const auto& [id, time] : ListOf(account).requests) {
    const auto asker = house.Find(id);
    if (!asker) continue;
    auto& entry = *answer.add_itemexs();
    entry.set_time(time);
    entry.mutable_item()->set_uid(id);
    entry.mutable_item()->set_time(time);
    *entry.mutable_player_info_item() = Card(*asker);
  }
}

void AskToBeFriends(const House& house, Account& asker, Account& target) {
  if (target.isBot) {
    Befriend(house, asker, target);
    return TellDecision(asker, target, Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET);
  }
  ListOf(target).requests[asker.Id()] = house.Now();
  CCGetFriendAddRequestsResponse push;
  push.set_result(Var::RESULT_OK);
  FillRequests(house, target, push);
  target.Send(367, push);
}

void Part(Account& one, Account& other) {
  ListOf(one).friends.erase(other.Id());
  ListOf(other).friends.erase(one.Id());
}

}  // namespace

void Friends(House& house) {
  house.on<AreFriends>([](AreFriends& question) {
    question.are = ListOf(question.one).friends.contains(question.other.Id());
  });
  house.on<NewAccount>([&house](NewAccount& made) {
    for (const auto& [id, account] : house.Everybody())
      if (account->isBot) return ListOf(made.account).friends[id].set_uid(id);
  });

  house.Answer<CCGetFriendsRequest, CCGetFriendsResponse>(
      60, 360, [&house](auto& own, auto& request, auto& answer) {
        answer.set_t_id(request.t_id());
        for (const auto& [id, friendship] : ListOf(own).friends)
          if (const auto account = house.Find(id))
            *answer.add_items() = AsFriend(house, *account, friendship);
      });
  house.Answer<CCHandleFriendsRequest, CCHandleFriendsResponse>(
      61, 361, [&house](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        for (const auto& id : request.friend_ids()) {
          const auto target = house.Find(id);
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          item.set_result(target ? Var::RESULT_OK : Var::RESULT_ERR_USER_NOT_FOUND);
          if (!target) continue;
          if (request.type() == Var::HANDLE_FRIEND_TYPE_ADD) AskToBeFriends(house, own, *target);
          if (request.type() == Var::HANDLE_FRIEND_TYPE_DELETE) Part(own, *target);
          if (request.type() != Var::HANDLE_FRIEND_TYPE_SEND_GIFT) continue;
          ListOf(own).friends[id].set_send_gift_time(house.Now());
          house.Raise(GiftSent{own, *target});
        }
      });
  house.Answer<CCSearchPlayersRequest, CCSearchPlayersResponse>(
      66, 366, [&house](auto&, auto& request, auto& answer) {
        for (const auto& [id, account] : house.Everybody())
          if (id == request.condition().value1() ||
              account->player.name().find(request.condition().value1()) != std::string::npos)
            *answer.add_items() = Card(*account);
      });
  house.Answer<CCGetFriendAddRequestsRequest, CCGetFriendAddRequestsResponse>(
      67, 367, [&house](auto& own, auto&, auto& answer) { FillRequests(house, own, answer); });
  house.Answer<CCHandleFriendAddRequestsRequest, CCHandleFriendAddRequestsResponse>(
      68, 368, [&house](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        for (const auto& id : request.request_ids()) {
          const auto asker = ListOf(own).requests.erase(id) ? house.Find(id) : nullptr;
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_result(asker ? Var::RESULT_OK : Var::RESULT_ERR_USER_NOT_FOUND);
          if (!asker) continue;
          if (request.type() == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET) Befriend(house, own, *asker);
          TellDecision(*asker, own, request.type());
        }
      });
}
