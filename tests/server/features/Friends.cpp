/*
 * Keeps a friendship as two entries, one in the FriendList of either player, so that both have
 * their own score and gift time. Befriend writes both entries and Remove erases both; a change to
 * one side alone would leave the players with different answers from IsFriendOf. A friend request
 * waits only in the list of the player who was asked, until it is answered or the two become
 * friends in another way. Friends() connects this to the server: login, logout and match events
 * pass through SendState to the friends, while the game's requests change the lists and are
 * answered from them by FillFriends and FillRequests.
 */
#include "server/features/Friends.h"

#include <cstring>

#include "core/values/Var.h"
#include "server/bots/BotProfiles.h"
#include "server/core/Room.h"

// Friendships. Friends see when a player comes, goes or plays, and how often each has won. The bots are
// friends with each other, and some of them with every new player.

namespace {

// The entries in friends show this player's side: vs_score_self counts this player's wins against
// the friend, and send_gift_time is when this player last sent a gift to the friend. What others
// have asked of this player is in requests; what this player has asked is in the lists of the
// others.
struct FriendList {
  std::map<std::string, CCFriendItem> friends;  ///< by id
  std::map<std::string, int64_t> requests;      ///< times of the friend requests, by the sender's id
  int64_t lastHere = 0;                         ///< time of the last logout: ms, server time
  bool isIntroduced = false;                    ///< has got the friends that every new player gets
  SAVED(FriendList, friends, requests, lastHere, isIntroduced)
};

enum Presence { kOnline = 0, kOffline = 1, kPlaying = 2 };  // CCPlayerState.state
// CCGetFriendsResponse.t_id of a message about one friend, which is sent without a request
constexpr int64_t kChanged = -1, kNew = -2;
// A minute less than a day: the game decides with its own clock when the next gift is possible.
constexpr int64_t kGiftInterval = ServerClock::kDay - ServerClock::kMinute;
constexpr int kMaxFound = 50;  // players in the answer to a search
constexpr const char* kFirstFriends[] = {"Ida", "Wilma", "Jon"};

FriendList& ListOf(Account& account) { return account.state<FriendList>(); }
// Only Accept checks this limit. Befriend ignores it, so a list can already be longer than the
// maximum, which is why the comparison is not for equality.
bool IsFull(Account& account) { return int(ListOf(account).friends.size()) >= Var::MAX_FRIEND_NUM; }
// Empty unless the account is linked at present, even if an id is still stored.
// BefriendFromFacebook skips empty ids, so players without a link are never matched with each
// other.
std::string FacebookIdOf(const CCPlayer& player) {
  return player.other_data().link_facebook_state() ? player.face_book_id() : "";
}

// ---- what friends see

CCPlayerSimpleInfoItem InfoOf(const Account& account) {
  CCPlayerSimpleInfoItem info;
  info.set_id(account.player.id());
  info.set_name(account.player.name());
  info.set_lv(account.player.lv());
  info.set_third_id(FacebookIdOf(account.player));
  info.set_icon_id(account.player.icon_id());
  info.set_icon_frame_id(account.player.icon_frame_id());
  info.set_coin(account.player.coin());
  return info;
}

CCPlayerState StateOf(Account& account) {
  CCPlayerState state;
  // Being offline takes precedence: a player without a connection is not shown as playing,
  // whatever the room says.
  state.set_state(!account.IsOnline() ? kOffline : Room::IsPlaying(account) ? kPlaying : kOnline);
  // While the player is online, this is still the time of the previous logout, or 0 if there was
  // none.
  state.set_last_logout_time(ListOf(account).lastHere);
  state.set_name(account.player.name());
  state.set_lv(account.player.lv());
  state.set_icon_id(account.player.icon_id());
  state.set_icon_frame_id(account.player.icon_frame_id());
  state.set_show_status_to_friend(account.player.setting_data().show_status_to_friend());
  return state;
}

// Here account is the friend who is described, and friendship is the entry from the list of the
// player who will read it. The Facebook id is set only in the copy, so it follows the friend's
// current link and is not stored in the list.
CCFriendItemEx FriendEntry(const TestServer& server, Account& account, const CCFriendItem& friendship) {
  CCFriendItemEx entry;
  entry.set_time(server.Now());
  *entry.mutable_item() = friendship;
  entry.mutable_item()->set_third_id(FacebookIdOf(account.player));
  *entry.mutable_state() = StateOf(account);
  return entry;
}

// Both must be friends already, because at() throws if the entry is missing. The game recognizes
// such a message by the negative reason in t_id.
void SendFriend(const TestServer& server, Account& to, Account& friendAccount, int64_t reason) {
  CCGetFriendsResponse push;
  push.set_result(Var::RESULT_OK);
  push.set_t_id(reason);
  *push.add_items() = FriendEntry(server, friendAccount, ListOf(to).friends.at(friendAccount.Id()));
  to.Send(push);
}

void SendState(const TestServer& server, Account& account) {
  CCFriendStateUpdateResponse push;
  push.set_time(server.Now());
  push.set_uid(account.Id());
  *push.mutable_state() = StateOf(account);
  // Goes through the player's own list, which is enough because friendships are mutual. Ids
  // without an account are skipped.
  for (const auto& [id, friendship] : ListOf(account).friends)
    if (const auto other = server.Find(id)) other->Send(push);
}

// ---- becoming friends

void Befriend(Account& first, Account& second, int type = Var::FRIENDS_TYPE_GAME) {
  // Runs once for each direction. An existing entry is kept with its score and gift time, and only
  // its type is overwritten. Requests are erased on both sides, since both players may have asked
  // each other. Nobody is notified: that is left to the caller.
  for (auto [player, friendAccount] : {std::pair(&first, &second), std::pair(&second, &first)}) {
    auto& friendship = ListOf(*player).friends[friendAccount->Id()];
    friendship.set_uid(friendAccount->Id());
    friendship.set_type(type);
    ListOf(*player).requests.erase(friendAccount->Id());
  }
}

/// Sends a friend request.
int RequestFriendship(const TestServer& server, Account& asker, Account& target) {
  if (&asker == &target || !target.player.setting_data().accept_add_friend()) return Var::RESULT_ERR_INVALID;
  if (IsFriendOf(asker, target)) return Var::RESULT_ERR_EXIST;
  // If a request from this player is waiting already, emplace changes nothing. The first time
  // stays, the target gets no second message, and the asker still sees success.
  if (!ListOf(target).requests.emplace(asker.Id(), server.Now()).second) return Var::RESULT_OK;
  CCGetFriendAddRequestsResponse push;
  push.set_result(Var::RESULT_OK);
  FillRequests(server, target, push);
  target.Send(push);
  return Var::RESULT_OK;
}

/// Accepts a friend request. If one of the players can't have more friends, the request stays. If they are
/// friends already, it is removed.
int Accept(const TestServer& server, Account& player, Account& asker) {
  // Doesn't check that a request exists, because the command "friends here" uses this function
  // without one. AnswerRequest makes that check itself.
  if (IsFriendOf(player, asker)) {
    ListOf(player).requests.erase(asker.Id());
    return Var::RESULT_ERR_EXIST;
  }
  if (IsFull(player)) return Var::RESULT_ERR_SELF_TOP_LIMIT;
  if (IsFull(asker)) return Var::RESULT_ERR_OPPO_TOP_LIMIT;
  Befriend(player, asker);
  SendFriend(server, player, asker, kNew);
  SendFriend(server, asker, player, kNew);
  return Var::RESULT_OK;
}

int AnswerRequest(const TestServer& server, Account& player, const std::string& askerId, int decision) {
  const auto asker = server.Find(askerId);
  if (!asker || !ListOf(player).requests.contains(askerId)) return Var::RESULT_ERR_USER_NOT_FOUND;
  // Any other decision counts as a refusal.
  const bool accepts = decision == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET;
  const int result = accepts ? Accept(server, player, *asker) : Var::RESULT_OK;
  if (result != Var::RESULT_OK) return result;
  // Needed for a refusal; after an acceptance, Befriend has already erased the request. If Accept
  // has failed, this point isn't reached, and the asker hears nothing.
  ListOf(player).requests.erase(askerId);
  CCFriendAddRequestsResultResponse message;
  message.set_type(decision);
  *message.mutable_item() = InfoOf(player);
  asker->Send(message);
  return Var::RESULT_OK;
}

// ---- what friends do

int Remove(Account& player, Account& other) {
  if (!IsFriendOf(player, other)) return Var::RESULT_ERR_FRIEND_NOT_EXIST;
  ListOf(player).friends.erase(other.Id());
  ListOf(other).friends.erase(player.Id());
  // The other player gets the same kind of message as for a deletion of their own, with this
  // player as the target. The scores and gift times of both are lost with the entries.
  CCHandleFriendsResponse message;
  message.set_result(Var::RESULT_OK);
  message.set_type(Var::HANDLE_FRIEND_TYPE_DELETE);
  auto& item = *message.add_items();
  item.set_target_id(player.Id());
  item.set_type(Var::HANDLE_FRIEND_TYPE_DELETE);
  item.set_result(Var::RESULT_OK);
  other.Send(message);
  return Var::RESULT_OK;
}

int SendGift(TestServer& server, Account& player, Account& other) {
  if (!IsFriendOf(player, other)) return Var::RESULT_ERR_FRIEND_NOT_EXIST;
  auto& friendship = ListOf(player).friends.at(other.Id());
  if (!CanSendGift(server, friendship)) return Var::RESULT_ERR_OWNED;
  // Set before the event is raised, so that its handlers already see the gift as sent. Only the
  // sender's entry changes: the friend can still send a gift in return.
  friendship.set_send_gift_time(server.Now());
  server.Raise(GiftSent{player, other});
  return Var::RESULT_OK;
}

/// Updates the score between two friends.
void CountResult(const TestServer& server, const MatchOver& over) {
  if (!over.opponent || !IsFriendOf(over.account, *over.opponent)) return;
  // Changes only the entry of over.account. For example, a score of 3 to 2 becomes 3 to 3 when
  // this player loses. The opponent's entry needs a MatchOver event of its own.
  auto& friendship = ListOf(over.account).friends.at(over.opponent->Id());
  over.won ? friendship.set_vs_score_self(friendship.vs_score_self() + 1)
           : friendship.set_vs_score_oppo(friendship.vs_score_oppo() + 1);
  SendFriend(server, over.account, *over.opponent, kChanged);
}

// Players who are friends already are left out, so that their friendship keeps its type. The new
// friends get no message here; the player sees them in the answer, which is filled afterwards.
void BefriendFromFacebook(const TestServer& server, Account& player, const CCGetFriendsRequest& request) {
  for (const auto& [id, account] : server.Accounts())
    for (const auto& item : request.items())
      if (account.get() != &player && !item.id().empty() && FacebookIdOf(account->player) == item.id() &&
          !IsFriendOf(player, *account))
        Befriend(player, *account, Var::FRIENDS_TYPE_FACEBOOK);
}

/// Adds many friends at once, to test long lists.
void BefriendMany(TestServer& server, Account& player, int64_t count) {
  // The last logouts are staggered: the friend with number 3 was here 3 hours ago. With a count of
  // 0, no one is added, but the list is still sent.
  for (int64_t i = 1; i <= count; ++i) {
    Account& newFriend = *server.CreateAccount();
    newFriend.player.set_name(fmt::format("Regular {}", i));
    newFriend.player.set_lv(int(i % 60));
    newFriend.player.set_icon_id(int(i % 8));
    ListOf(newFriend).lastHere = server.Now() - i * ServerClock::kHour;
    Befriend(player, newFriend);
  }
  CCGetFriendsResponse all;
  all.set_result(Var::RESULT_OK);
  all.set_t_id(server.Now());
  FillFriends(server, player, all);
  player.Send(all);
}

/// Makes each bot a friend of some other bots, once.
void BefriendBots(TestServer& server) {
  const auto profiles = BotProfiles();
  for (size_t i = 0; i < profiles.size(); ++i) {
    Account& bot = *BotAccount(server, profiles[i]);
    if (std::exchange(ListOf(bot).isIntroduced, true)) continue;
    // The remainder applies to i * 7, so the bots get 1, 8, 15, 22, 29, 6 and so on, from 1 to 30
    // hours.
    const auto hoursAway = int64_t(1 + i * 7 % 30);  // an irregular mixture
    ListOf(bot).lastHere = server.Now() - hoursAway * ServerClock::kHour;
    // Counts onwards from the bot and wraps around: of 20 bots, number 18 gets 19, 1 and 5. As
    // friendship is mutual, a bot also gets friends from those before it. The number of bots must
    // not be 1, 3 or 7, or a bot would become its own friend.
    for (const size_t distance : {1, 3, 7})  // in the list of bots
      Befriend(bot, *BotAccount(server, profiles[(i + distance) % profiles.size()]));
  }
}

}  // namespace

bool IsFriendOf(Account& player, const Account& other) { return ListOf(player).friends.contains(other.Id()); }

bool CanSendGift(const TestServer& server, const CCFriendItem& friendship) {
  // In a new friendship the time is 0, so the first gift doesn't have to wait for an earlier one.
  return server.Now() - friendship.send_gift_time() >= kGiftInterval;
}

void FillFriends(const TestServer& server, Account& account, CCGetFriendsResponse& answer) {
  for (const auto& [id, friendship] : ListOf(account).friends)
    if (const auto other = server.Find(id)) *answer.add_items() = FriendEntry(server, *other, friendship);
}

void FillRequests(const TestServer& server, Account& account, CCGetFriendAddRequestsResponse& answer) {
  for (const auto& [id, time] : ListOf(account).requests) {
    const auto asker = server.Find(id);
    // The request of an asker without an account is left out of the answer, but stays in the list.
    if (!asker) continue;
    auto& entry = *answer.add_itemexs();
    entry.set_time(time);
    entry.mutable_item()->set_uid(id);
    entry.mutable_item()->set_time(time);
    *entry.mutable_player_info_item() = InfoOf(*asker);
  }
}

void Friends(TestServer& server) {
  server.on<AreFriends>(
      [](AreFriends& event) { event.areFriends = IsFriendOf(event.account, event.friendAccount); });
  server.on<ServerStarted>([&server](ServerStarted&) { BefriendBots(server); });
  server.on<LoggedIn>([&server](LoggedIn& login) {
    if (!std::exchange(ListOf(login.account).isIntroduced, true))
      for (const char* name : kFirstFriends) Befriend(login.account, FindBot(server, name));
    SendState(server, login.account);
  });
  server.on<Disconnected>([&server](Disconnected& event) {
    // Must come before SendState, which sends this time to the friends.
    ListOf(event.account).lastHere = server.Now();
    SendState(server, event.account);
  });
  server.on<MatchBegun>([&server](MatchBegun& event) { SendState(server, event.account); });
  server.on<MatchCancelled>([&server](MatchCancelled& event) { SendState(server, event.account); });
  server.on<MatchOver>([&server](MatchOver& event) {
    // The score goes to the player first, then the new state to the friends.
    CountResult(server, event);
    SendState(server, event.account);
  });

  server.Answer<CCGetFriendsRequest, CCGetFriendsResponse>(
      [&server](auto& player, auto& request, auto& answer) {
        answer.set_t_id(request.t_id());
        // Before the list is filled, so that the new friends are in this same answer.
        if (request.type() == Var::FRIENDS_TYPE_FACEBOOK) BefriendFromFacebook(server, player, request);
        FillFriends(server, player, answer);
      });
  server.Answer<CCHandleFriendsRequest, CCHandleFriendsResponse>(
      [&server](auto& player, auto& request, auto& answer) {
        answer.set_type(request.type());
        answer.set_time(server.Now());
        // Each id has its own result, so one that fails doesn't stop the others. The missing
        // account is tested first, because the other cases dereference the target.
        for (const auto& id : request.friend_ids()) {
          const auto target = server.Find(id);
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          item.set_result(
              !target                                            ? Var::RESULT_ERR_USER_NOT_FOUND
              : request.type() == Var::HANDLE_FRIEND_TYPE_ADD    ? RequestFriendship(server, player, *target)
              : request.type() == Var::HANDLE_FRIEND_TYPE_DELETE ? Remove(player, *target)
              : request.type() == Var::HANDLE_FRIEND_TYPE_SEND_GIFT ? SendGift(server, player, *target)
                                                                    : Var::RESULT_ERR_INVALID);
        }
      });
  server.AddCommand("friends N", "gives the player N more friends", [&server](const Command& command) {
    BefriendMany(server, command.Player(), command.Number(0));
  });
  server.AddCommand("friends here", "all players online become friends of the player",
                    [&server](const Command& command) {
                      // Results are ignored: players who are friends already, or whose list is
                      // full, are passed over.
                      for (const auto& [id, account] : server.Accounts())
                        if (!account->isBot && account->IsOnline() && account != command.player)
                          // Works without a friend request, too.
                          Accept(server, command.Player(), *account);
                    });
  // The game always requests a search by name, even for an id. So both are compared.
  server.Answer<CCSearchPlayersRequest, CCSearchPlayersResponse>(
      [&server](auto&, auto& request, auto& answer) {
        // An empty text would be found in every name, so it gives no results. An id must match
        // completely, a name only in part and in any case: "il" finds Wilma. Bots and the
        // searching player can be found, too.
        const std::string& wanted = request.condition().value1();
        for (const auto& [id, account] : server.Accounts())
          if (answer.items_size() < kMaxFound && !wanted.empty() &&
              (id == wanted || strcasestr(account->player.name().c_str(), wanted.c_str())))
            *answer.add_items() = InfoOf(*account);
      });
  // The game requests the list of friend requests after each login, but the list of friends only after the
  // first. So the server sends the current friends here, too.
  server.Answer<CCGetFriendAddRequestsRequest, CCGetFriendAddRequestsResponse>(
      [&server](auto& player, auto&, auto& answer) {
        FillRequests(server, player, answer);
        CCGetFriendsResponse friends;
        friends.set_result(Var::RESULT_OK);
        friends.set_t_id(server.Now());
        FillFriends(server, player, friends);
        player.Send(friends);
        // Raised after the list has been sent, so that messages from its handlers can refer to
        // these friends.
        server.Raise(FriendListSent{player});
      });
  server.Answer<CCHandleFriendAddRequestsRequest, CCHandleFriendAddRequestsResponse>(
      [&server](auto& player, auto& request, auto& answer) {
        answer.set_type(request.type());
        // If an id occurs twice, the second gets RESULT_ERR_USER_NOT_FOUND once the first has
        // settled the request.
        for (const auto& id : request.request_ids()) {
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          item.set_result(AnswerRequest(server, player, id, request.type()));
        }
      });
}
