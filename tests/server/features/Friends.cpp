#include "server/features/Friends.h"

#include <cstring>

#include "core/values/Var.h"
#include "server/bots/Persons.h"
#include "server/house/Room.h"

// Friendships. Friends see when a player comes, goes or plays, and how often each has won. The bots are
// friends with each other, and some of them with every new player.

namespace {

struct FriendList {
  std::map<std::string, CCFriendItem> friends;  ///< by id
  std::map<std::string, int64_t> requests;      ///< times of the friend requests, by the sender's id
  int64_t lastHere = 0;
  bool isIntroduced = false;  ///< has got the friends that every new player gets
  SAVED(FriendList, friends, requests, lastHere, isIntroduced)
};

enum Presence { kOnline = 0, kOffline = 1, kPlaying = 2 };  // CCPlayerState.state
constexpr int64_t kChanged = -1, kNew = -2;                 // CCGetFriendsResponse.t_id
// A minute less than a day: the game counts from its request, which is a little earlier
constexpr int64_t kBetweenGifts = ServerClock::kDay - ServerClock::kMinute;
constexpr int kMostFound = 50;
constexpr const char* kFirstFriends[] = {"Ida", "Wilma", "Jon"};

FriendList& ListOf(Account& account) { return account.state<FriendList>(); }
bool IsFull(Account& account) { return int(ListOf(account).friends.size()) >= Var::MAX_FRIEND_NUM; }
std::string PictureOf(const CCPlayer& player) {
  return player.other_data().link_facebook_state() ? player.face_book_id() : "";
}

// ---- what friends see

CCPlayerSimpleInfoItem Card(const Account& account) {
  CCPlayerSimpleInfoItem card;
  card.set_id(account.player.id());
  card.set_name(account.player.name());
  card.set_lv(account.player.lv());
  card.set_third_id(PictureOf(account.player));
  card.set_icon_id(account.player.icon_id());
  card.set_icon_frame_id(account.player.icon_frame_id());
  card.set_coin(account.player.coin());
  return card;
}

CCPlayerState StateOf(Account& account) {
  CCPlayerState state;
  state.set_state(!account.IsHere() ? kOffline : Room::IsPlaying(account) ? kPlaying : kOnline);
  state.set_last_logout_time(ListOf(account).lastHere);
  state.set_name(account.player.name());
  state.set_lv(account.player.lv());
  state.set_icon_id(account.player.icon_id());
  state.set_icon_frame_id(account.player.icon_frame_id());
  state.set_show_status_to_friend(account.player.setting_data().show_status_to_friend());
  return state;
}

CCFriendItemEx AsFriend(const TestServer& server, Account& account, const CCFriendItem& friendship) {
  CCFriendItemEx entry;
  entry.set_time(server.Now());
  *entry.mutable_item() = friendship;
  entry.mutable_item()->set_third_id(PictureOf(account.player));
  *entry.mutable_state() = StateOf(account);
  return entry;
}

void PushFriend(const TestServer& server, Account& to, Account& who, int64_t what) {
  CCGetFriendsResponse push;
  push.set_result(Var::RESULT_OK);
  push.set_t_id(what);
  *push.add_items() = AsFriend(server, who, ListOf(to).friends.at(who.Id()));
  to.Send(push);
}

void TellState(const TestServer& server, Account& account) {
  CCFriendStateUpdateResponse push;
  push.set_time(server.Now());
  push.set_uid(account.Id());
  *push.mutable_state() = StateOf(account);
  for (const auto& [id, friendship] : ListOf(account).friends)
    if (const auto other = server.Find(id)) other->Send(push);
}

// ---- becoming friends

void Link(Account& one, Account& other, int type = Var::FRIENDS_TYPE_GAME) {
  for (auto [own, who] : {std::pair(&one, &other), std::pair(&other, &one)}) {
    auto& friendship = ListOf(*own).friends[who->Id()];
    friendship.set_uid(who->Id());
    friendship.set_type(type);
    ListOf(*own).requests.erase(who->Id());
  }
}

int AskToBeFriends(const TestServer& server, Account& asker, Account& target) {
  if (&asker == &target || !target.player.setting_data().accept_add_friend()) return Var::RESULT_ERR_INVALID;
  if (IsFriendOf(asker, target)) return Var::RESULT_ERR_EXIST;
  if (!ListOf(target).requests.emplace(asker.Id(), server.Now()).second) return Var::RESULT_OK;
  CCGetFriendAddRequestsResponse push;
  push.set_result(Var::RESULT_OK);
  FillRequests(server, target, push);
  target.Send(push);
  return Var::RESULT_OK;
}

/// Accepts a friend request. If the friendship isn't possible now, the request stays in the list.
int Accept(const TestServer& server, Account& own, Account& asker) {
  if (IsFriendOf(own, asker)) return ListOf(own).requests.erase(asker.Id()), Var::RESULT_ERR_EXIST;
  if (IsFull(own)) return Var::RESULT_ERR_SELF_TOP_LIMIT;
  if (IsFull(asker)) return Var::RESULT_ERR_OPPO_TOP_LIMIT;
  Link(own, asker);
  PushFriend(server, own, asker, kNew);
  PushFriend(server, asker, own, kNew);
  return Var::RESULT_OK;
}

int Answer(const TestServer& server, Account& own, const std::string& askerId, int decision) {
  const auto asker = server.Find(askerId);
  if (!asker || !ListOf(own).requests.contains(askerId)) return Var::RESULT_ERR_USER_NOT_FOUND;
  const bool yes = decision == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET;
  if (const int result = yes ? Accept(server, own, *asker) : Var::RESULT_OK; result != Var::RESULT_OK)
    return result;
  ListOf(own).requests.erase(askerId);
  CCFriendAddRequestsResultResponse told;
  told.set_type(decision);
  *told.mutable_item() = Card(own);
  asker->Send(told);
  return Var::RESULT_OK;
}

// ---- what friends do

int Remove(Account& own, Account& other) {
  if (!IsFriendOf(own, other)) return Var::RESULT_ERR_FRIEND_NOT_EXIST;
  ListOf(own).friends.erase(other.Id());
  ListOf(other).friends.erase(own.Id());
  CCHandleFriendsResponse told;
  told.set_result(Var::RESULT_OK);
  told.set_type(Var::HANDLE_FRIEND_TYPE_DELETE);
  auto& item = *told.add_items();
  item.set_target_id(own.Id());
  item.set_type(Var::HANDLE_FRIEND_TYPE_DELETE);
  item.set_result(Var::RESULT_OK);
  other.Send(told);
  return Var::RESULT_OK;
}

int SendGift(TestServer& server, Account& own, Account& other) {
  if (!IsFriendOf(own, other)) return Var::RESULT_ERR_FRIEND_NOT_EXIST;
  auto& friendship = ListOf(own).friends.at(other.Id());
  if (!CanSendGift(server, friendship)) return Var::RESULT_ERR_OWNED;
  friendship.set_send_gift_time(server.Now());
  server.Raise(GiftSent{own, other});
  return Var::RESULT_OK;
}

void Score(const TestServer& server, const MatchOver& over) {
  if (!over.opponent || !IsFriendOf(over.account, *over.opponent)) return;
  auto& friendship = ListOf(over.account).friends.at(over.opponent->Id());
  over.won ? friendship.set_vs_score_self(friendship.vs_score_self() + 1)
           : friendship.set_vs_score_oppo(friendship.vs_score_oppo() + 1);
  PushFriend(server, over.account, *over.opponent, kChanged);
}

void BefriendFromFacebook(const TestServer& server, Account& own, const CCGetFriendsRequest& request) {
  for (const auto& [id, account] : server.Everybody())
    for (const auto& item : request.items())
      if (account.get() != &own && !item.id().empty() && PictureOf(account->player) == item.id() &&
          !IsFriendOf(own, *account))
        Link(own, *account, Var::FRIENDS_TYPE_FACEBOOK);
}

/// Adds many friends at once, to test long lists.
void BefriendMany(TestServer& server, Account& own, int64_t count) {
  for (int64_t i = 1; i <= count; ++i) {
    Account& regular = *server.Welcome();
    regular.player.set_name(fmt::format("Regular {}", i));
    regular.player.set_lv(int(i % 60));
    regular.player.set_icon_id(int(i % 8));
    ListOf(regular).lastHere = server.Now() - i * ServerClock::kHour;
    Link(own, regular);
  }
  CCGetFriendsResponse all;
  all.set_result(Var::RESULT_OK);
  all.set_t_id(server.Now());
  FillFriends(server, own, all);
  own.Send(all);
}

/// Makes each bot a friend of some other bots, once.
void IntroducePeople(TestServer& server) {
  const auto people = Persons();
  for (size_t i = 0; i < people.size(); ++i) {
    Account& person = *AccountOf(server, people[i]);
    if (std::exchange(ListOf(person).isIntroduced, true)) continue;
    ListOf(person).lastHere = server.Now() - int64_t(1 + i * 7 % 30) * ServerClock::kHour;
    for (const size_t beside : {1, 3, 7})
      Link(person, *AccountOf(server, people[(i + beside) % people.size()]));
  }
}

}  // namespace

bool IsFriendOf(Account& one, const Account& other) { return ListOf(one).friends.contains(other.Id()); }

bool CanSendGift(const TestServer& server, const CCFriendItem& friendship) {
  return server.Now() - friendship.send_gift_time() >= kBetweenGifts;
}

void FillFriends(const TestServer& server, Account& account, CCGetFriendsResponse& answer) {
  for (const auto& [id, friendship] : ListOf(account).friends)
    if (const auto other = server.Find(id)) *answer.add_items() = AsFriend(server, *other, friendship);
}

void FillRequests(const TestServer& server, Account& account, CCGetFriendAddRequestsResponse& answer) {
  for (const auto& [id, time] : ListOf(account).requests) {
    const auto asker = server.Find(id);
    if (!asker) continue;
    auto& entry = *answer.add_itemexs();
    entry.set_time(time);
    entry.mutable_item()->set_uid(id);
    entry.mutable_item()->set_time(time);
    *entry.mutable_player_info_item() = Card(*asker);
  }
}

void Friends(TestServer& server) {
  server.on<AreFriends>(
      [](AreFriends& question) { question.are = IsFriendOf(question.one, question.other); });
  server.on<Opened>([&server](Opened&) { IntroducePeople(server); });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    if (!std::exchange(ListOf(login.account).isIntroduced, true))
      for (const char* name : kFirstFriends) Link(login.account, PersonNamed(server, name));
    TellState(server, login.account);
  });
  server.on<Disconnected>([&server](Disconnected& gone) {
    ListOf(gone.account).lastHere = server.Now();
    TellState(server, gone.account);
  });
  server.on<MatchBegun>([&server](MatchBegun& match) { TellState(server, match.account); });
  server.on<MatchBroken>([&server](MatchBroken& match) { TellState(server, match.account); });
  server.on<MatchOver>([&server](MatchOver& match) {
    Score(server, match);
    TellState(server, match.account);
  });

  server.Answer<CCGetFriendsRequest, CCGetFriendsResponse>(60, 360,
                                                           [&server](auto& own, auto& request, auto& answer) {
                                                             answer.set_t_id(request.t_id());
                                                             if (request.type() == Var::FRIENDS_TYPE_FACEBOOK)
                                                               BefriendFromFacebook(server, own, request);
                                                             FillFriends(server, own, answer);
                                                           });
  server.Answer<CCHandleFriendsRequest, CCHandleFriendsResponse>(
      61, 361, [&server](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        answer.set_time(server.Now());
        for (const auto& id : request.friend_ids()) {
          const auto target = server.Find(id);
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          item.set_result(
              !target                                               ? Var::RESULT_ERR_USER_NOT_FOUND
              : request.type() == Var::HANDLE_FRIEND_TYPE_ADD       ? AskToBeFriends(server, own, *target)
              : request.type() == Var::HANDLE_FRIEND_TYPE_DELETE    ? Remove(own, *target)
              : request.type() == Var::HANDLE_FRIEND_TYPE_SEND_GIFT ? SendGift(server, own, *target)
                                                                    : Var::RESULT_ERR_INVALID);
        }
      });
  server.AddCommand("friends N", "so many more for the player",
                    [&server](const Order& order) { BefriendMany(server, order.Player(), order.Number(0)); });
  server.AddCommand("friends here", "everybody who plays here at present becomes the player's friend",
                    [&server](const Order& order) {
                      for (const auto& [id, account] : server.Everybody())
                        if (!account->isBot && account->IsHere() && account != order.player)
                          Accept(server, order.Player(), *account);
                    });
  // The game always requests a search by name, even for an id. So both are compared.
  server.Answer<CCSearchPlayersRequest, CCSearchPlayersResponse>(
      66, 366, [&server](auto&, auto& request, auto& answer) {
        const std::string& wanted = request.condition().value1();
        for (const auto& [id, account] : server.Everybody())
          if (answer.items_size() < kMostFound && !wanted.empty() && !strcasestr(id.c_str(), "robot") &&
              (id == wanted || strcasestr(account->player.name().c_str(), wanted.c_str())))
            *answer.add_items() = Card(*account);
      });
  // The game requests this list after each login, but the list of friends only once. So the current friends
  // are sent here, too.
  server.Answer<CCGetFriendAddRequestsRequest, CCGetFriendAddRequestsResponse>(
      67, 367, [&server](auto& own, auto&, auto& answer) {
        FillRequests(server, own, answer);
        CCGetFriendsResponse friends;
        friends.set_result(Var::RESULT_OK);
        friends.set_t_id(server.Now());
        FillFriends(server, own, friends);
        own.Send(friends);
        server.Raise(FriendListSent{own});
      });
  server.Answer<CCHandleFriendAddRequestsRequest, CCHandleFriendAddRequestsResponse>(
      68, 368, [&server](auto& own, auto& request, auto& answer) {
        answer.set_type(request.type());
        for (const auto& id : request.request_ids()) {
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          item.set_result(::Answer(server, own, id, request.type()));
        }
      });
}
