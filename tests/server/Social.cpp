/*
 * Answers the social requests of the players and passes on what one player does to another.
 * AnswerSocial registers one handler per request; each changes the accounts directly and sends the
 * reply to the asking player, while the helpers above it build the messages and push news to the
 * other side. The shared state is the account map plus the friends, friendRequests and mails
 * inside each account. For a player of the house the code makes the missing reply itself. The
 * table of agreed challenges is the one thing kept outside the accounts.
 */
#include <algorithm>

#include "core/values/Var.h"
#include "net/ApiCode.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

// Mails, friends, chat and challenges. So that nobody is alone here, some players of the house are always
// online: they accept every friendship and every challenge, and have something to say.

namespace {

enum Presence { kOnline = 0, kOffline = 1, kPlaying = 2 };  // CCPlayerState.state
constexpr int kOn = 0;                                      // CCCurPlayGameState.state
constexpr int64_t kPushed = -1;                             // CCGetFriendsResponse.t_id
constexpr const char* kHouse[] = {"Ida", "Old Tobias", "Quick Nell"};

// Decides whether the server has to play this account's part: its presence, its answer to a
// friendship or a challenge, and its chat.
bool IsOfTheHouse(const Account& account) { return account.token.empty(); }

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

// Joins two sources: the friendship comes from the list of the player who will read the entry, the
// state from the friend's own account.
CCFriendItemEx AsFriend(const Account& account, const CCFriendItem& friendship) {
  CCFriendItemEx entry;
  entry.set_time(ServerTime());
  *entry.mutable_item() = friendship;
  auto& state = *entry.mutable_state();
  const bool here = IsOfTheHouse(account) || !account.client.expired();
  // Offline is tested first, so a player who lost the connection during a match is shown as
  // offline, not as playing. A player of the house counts as here even without a client.
  state.set_state(!here ? kOffline : account.match.state() == kOn ? kPlaying : kOnline);
  // A fixed distance from now, not a stored time: it moves along with each call, whoever the
  // friend is.
  state.set_last_logout_time(ServerTime() - 3600000);
  state.set_name(account.player.name());
  state.set_lv(account.player.lv());
  state.set_icon_id(account.player.icon_id());
  state.set_icon_frame_id(account.player.icon_frame_id());
  state.set_show_status_to_friend(account.player.setting_data().show_status_to_friend());
  return entry;
}

// Sends a friend list with a single entry. The t_id marks it as unasked; a real answer carries the
// t_id of its request instead.
void PushFriend(const Account& to, const Account& who) {
  CCGetFriendsResponse push;
  // at() doesn't create a missing entry, so `to` must already have `who` among its friends when
  // this is called.
  push.set_t_id(kPushed);
  *push.add_items() = AsFriend(who, to.friends.at(who.player.id()));
  to.Send(ApiCode::API_GET_FRIENDS_RESPONSE, push);
}

// Both entries are written before the first push, because PushFriend looks the friendship up.
// Befriending the same two again reuses their entries, so no duplicates arise, but both are told
// once more.
void Befriend(Account& one, Account& other) {
  one.friends[other.player.id()].set_uid(other.player.id());
  other.friends[one.player.id()].set_uid(one.player.id());
  PushFriend(one, other);
  PushFriend(other, one);
}

/// Tells the one who asked to be friends how it ended.
void TellDecision(const Account& asker, const Account& decider, int decision) {
  CCFriendAddRequestsResultResponse push;
  push.set_type(decision);
  *push.mutable_item() = Card(decider);
  asker.Send(ApiCode::API_FRIEND_ADD_REQUESTS_RESULT_RESPONSE, push);
}

// Serves as the answer to a request and as the push after a new one. Either way it holds the
// complete list, not just the newest entry.
CCGetFriendAddRequestsResponse Requests(const Account& account, const Accounts& accounts) {
  CCGetFriendAddRequestsResponse answer;
  answer.set_result(Var::RESULT_OK);
  for (const auto& [id, time] : account.friendRequests) {
    const auto asker = accounts.find(id);
    // The request stays stored but is left out of the list, since there is no account to make a
    // card from.
    if (asker == accounts.end()) continue;
    auto& entry = *answer.add_itemexs();
    entry.set_time(time);
    entry.mutable_item()->set_uid(id);
    entry.mutable_item()->set_time(time);
    *entry.mutable_player_info_item() = Card(*asker->second);
  }
  return answer;
}

// With a player of the house, the friendship and the decision go out at once and no request is
// stored. Otherwise the target's list waits for CCHandleFriendAddRequestsRequest.
void AskToBeFriends(Account& asker, Account& target, const Accounts& accounts) {
  if (IsOfTheHouse(target)) {
    Befriend(asker, target);
    return TellDecision(asker, target, Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET);
  }
  // Keyed by the asker's id: asking again renews the time instead of adding a second request.
  target.friendRequests[asker.player.id()] = ServerTime();
  target.Send(ApiCode::API_GET_FRIEND_ADD_REQUESTS_RESPONSE, Requests(target, accounts));
}

// The time doubles as the mail's key, by which HandleMail finds it later. Both arguments of
// std::max must have the same type, here int64_t.
CCMailItemEx Mail(const std::string& subject, const std::string& content, const std::string& attachment) {
  static int64_t last = 0;  // no two mails have the same time
  CCMailItemEx mail;
  auto& item = *mail.mutable_item();
  // Two mails made at server time 1000 get 1000 and 1001; a third made at 1001 gets 1002. The
  // counter is shared by all accounts, so it also holds if the clock steps back.
  item.set_time(last = std::max(last + 1, ServerTime()));
  item.set_subject(subject);
  item.set_content(content);
  item.set_attachment(attachment);
  item.set_valid_time(7 * 86400);
  return mail;
}

// The mail is finished before it is stored and pushed, so both copies carry the same time and the
// receiver's game can name it in CCHandleMailsRequest. TakeAttachment later reads its attachment
// as type 0, id 0, num 100.
void SendGift(Account& from, Account& to) {
  auto mail = Mail("", "", "0%0%100");
  mail.mutable_item()->set_type(Var::MAILS_TYPE_GIFT);
  mail.mutable_item()->set_sender_id(from.player.id());
  mail.mutable_item()->set_sender_name(from.player.name());
  mail.set_sender_lv(from.player.lv());
  from.friends[to.player.id()].set_send_gift_time(ServerTime());
  to.mails.push_back(mail);
  CCNewMailsResponse push;
  push.set_server_time(ServerTime());
  *push.add_items() = mail;
  to.Send(ApiCode::API_NEW_MAILS_RESPONSE, push);
}

/// "type%id%num", joined by "%%".
void TakeAttachment(Account& account, const std::string& attachment) {
  // For "0%0%500%%1%0%5" the first pass reads 0, 0, 500 and finds "%%" at 7, so the second starts
  // at 9 and reads 1, 0, 5. No further "%%" follows, and `at` becomes the size, 14. An empty
  // attachment ends the loop at once.
  for (size_t at = 0; at < attachment.size();) {
    int type = 0, id = 0, num = 0;
    // In the format, "%%" stands for one percent sign. A part without three numbers is skipped,
    // and the loop goes on with the next one.
    if (std::sscanf(attachment.c_str() + at, "%d%%%d%%%d", &type, &id, &num) == 3)
      account.Give(type, id, num);
    const size_t next = attachment.find("%%", at);
    at = next == std::string::npos ? attachment.size() : next + 2;
  }
}

// Reading keeps the mail; any other operation removes it, after handing out the attachment if that
// was asked for. An unknown time does nothing, so an attachment can't be taken twice by repeating
// the request.
void HandleMail(Account& account, int64_t time, int operation) {
  const auto mail = std::find_if(account.mails.begin(), account.mails.end(),
                                 [time](const auto& one) { return one.item().time() == time; });
  if (mail == account.mails.end()) return;
  auto& item = *mail->mutable_item();
  if (operation == Var::HANDLE_MAILS_TYPE_READ) return item.set_state(1);
  // Must come before the erase, which destroys the mail that `item` refers to.
  if (operation == Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT) TakeAttachment(account, item.attachment());
  account.mails.erase(mail);
}

// `from` becomes the friend_id, so the receiver's game files the line under the one who spoke.
void Say(const Account& to, const Account& from, const std::string& line) {
  CCGetFriendsChatMessageResponse push;
  push.set_result(Var::RESULT_OK);
  auto& chat = *push.add_messages();
  chat.set_friend_id(from.player.id());
  auto& message = *chat.add_messages();
  message.set_time(ServerTime());
  message.set_content(line);
  message.set_flag(1);
  to.Send(ApiCode::API_GET_FRIENDS_CHAT_MESSAGE_RESPONSE, push);
}

/// The answer to a challenge, as it reaches the other side.
CCFriendMatchResponse Decision(const Account& from, int mode, int result) {
  CCFriendMatchResponse push;
  push.set_result(result);
  push.set_friend_id(from.player.id());
  push.set_contest_type(mode);
  return push;
}

}  // namespace

// Meant for an account that is just starting: its mails are replaced, not extended. The hosts are
// shared by all players and created on the first call; later calls keep them and set name and icon
// again.
void MeetTheHouse(Account& account, Accounts& accounts) {
  for (const auto* name : kHouse) {
    auto& host = accounts[name];
    if (!host) host = std::make_shared<Account>(Account::Fresh(name, ""));
    host->player.set_name(name);
    // Gives an icon from 0 to 7 by the first letter: 'I' is 73, so Ida gets 1, and 'O' is 79, so
    // Old Tobias gets 7.
    host->player.set_icon_id(int(name[0]) % 8);
  }
  // The account id of a host is its name. Befriend isn't used here, so nothing is pushed and Ida's
  // own list doesn't change.
  account.friends["Ida"].set_uid("Ida");
  account.mails = {
      Mail("Welcome", "Good to have you here. Something for your first games.", "0%0%500%%1%0%5"),
      Mail("House rules", "Be fair, and chalk your cue.", "")};
}

void AnswerSocial(GameServer& server, Accounts& accounts) {
  // Returns a shared pointer, null for an unknown id. The handlers copy this lambda, but it refers
  // to `accounts`, which therefore must outlive them.
  const auto find = [&accounts](const std::string& id) {
    const auto found = accounts.find(id);
    return found == accounts.end() ? nullptr : found->second;
  };

  OnPlayer<CCGetMailsRequest>(server, ApiCode::API_GET_MAILS_REQUEST, [](auto&, auto& own, auto&) {
    CCGetMailsResponse answer;
    answer.set_result(Var::RESULT_OK);
    answer.set_server_time(ServerTime());
    for (const auto& mail : own.mails) *answer.add_items() = mail;
    own.Send(ApiCode::API_GET_MAILS_RESPONSE, answer);
  });
  OnPlayer<CCHandleMailsRequest>(server, ApiCode::API_HANDLE_MAILS_REQUEST,
                                 [](auto&, auto& own, auto& request) {
                                   CCHandleMailsResponse answer;
                                   answer.set_result(Var::RESULT_OK);
                                   answer.set_type(request.type());
                                   // The player is copied into the answer after this loop, so it
                                   // includes what the handled mails have changed.
                                   for (const int64_t time : request.times()) {
                                     HandleMail(own, time, request.type());
                                     auto& item = *answer.add_item();
                                     item.set_time(time);
                                     item.set_result(Var::RESULT_OK);
                                   }
                                   *answer.mutable_player() = own.player;
                                   own.Send(ApiCode::API_HANDLE_MAILS_RESPONSE, answer);
                                 });

  OnPlayer<CCGetFriendsRequest>(server, ApiCode::API_GET_FRIENDS_REQUEST,
                                [find](auto&, auto& own, auto& request) {
                                  CCGetFriendsResponse answer;
                                  answer.set_result(Var::RESULT_OK);
                                  answer.set_t_id(request.t_id());
                                  // A friend whose account no longer exists is skipped, though the
                                  // friendship stays in the list.
                                  for (const auto& [id, friendship] : own.friends)
                                    if (const auto account = find(id))
                                      *answer.add_items() = AsFriend(*account, friendship);
                                  own.Send(ApiCode::API_GET_FRIENDS_RESPONSE, answer);
                                });
  OnPlayer<CCHandleFriendsRequest>(
      server, ApiCode::API_HANDLE_FRIENDS_REQUEST, [find, &accounts](auto&, auto& own, auto& request) {
        CCHandleFriendsResponse answer;
        answer.set_result(Var::RESULT_OK);
        answer.set_type(request.type());
        // Each id gets its own result, so an unknown one doesn't stop the rest. Pushes caused here
        // leave before the answer itself.
        for (const auto& id : request.friend_ids()) {
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_type(request.type());
          const auto target = find(id);
          item.set_result(target ? Var::RESULT_OK : Var::RESULT_ERR_USER_NOT_FOUND);
          if (!target) continue;
          if (request.type() == Var::HANDLE_FRIEND_TYPE_ADD) AskToBeFriends(own, *target, accounts);
          if (request.type() == Var::HANDLE_FRIEND_TYPE_SEND_GIFT) SendGift(own, *target);
          if (request.type() != Var::HANDLE_FRIEND_TYPE_DELETE) continue;
          // A friendship is stored on both sides, so both entries have to go.
          own.friends.erase(id);
          target->friends.erase(own.player.id());
        }
        own.Send(ApiCode::API_HANDLE_FRIENDS_RESPONSE, answer);
      });
  OnPlayer<CCSearchPlayersRequest>(
      server, ApiCode::API_SEARCH_FRIENDS_REQUEST, [&accounts](auto&, auto& own, auto& request) {
        CCSearchPlayersResponse answer;
        answer.set_result(Var::RESULT_OK);
        // The id must match completely, the name in part and with the same case: "Tob" finds Old
        // Tobias, "tob" doesn't. An empty text is part of every name and so finds everybody.
        for (const auto& [id, account] : accounts)
          if (id == request.condition().value1() ||
              account->player.name().find(request.condition().value1()) != std::string::npos)
            *answer.add_items() = Card(*account);
        own.Send(ApiCode::API_SEARCH_FRIENDS_RESPONSE, answer);
      });
  OnPlayer<CCGetFriendAddRequestsRequest>(
      server, ApiCode::API_GET_FRIEND_ADD_REQUESTS_REQUEST, [&accounts](auto&, auto& own, auto&) {
        own.Send(ApiCode::API_GET_FRIEND_ADD_REQUESTS_RESPONSE, Requests(own, accounts));
      });
  OnPlayer<CCHandleFriendAddRequestsRequest>(
      server, ApiCode::API_HANDLE_FRIEND_ADD_REQUESTS_REQUEST, [find](auto&, auto& own, auto& request) {
        CCHandleFriendAddRequestsResponse answer;
        answer.set_result(Var::RESULT_OK);
        answer.set_type(request.type());
        for (const auto& id : request.request_ids()) {
          // erase returns how many entries it removed. So an id that never asked, or is listed
          // twice, counts as not found, and nobody can be befriended without a request. The
          // request is used up whatever the decision.
          const auto asker = own.friendRequests.erase(id) ? find(id) : nullptr;
          auto& item = *answer.add_items();
          item.set_target_id(id);
          item.set_result(asker ? Var::RESULT_OK : Var::RESULT_ERR_USER_NOT_FOUND);
          if (!asker) continue;
          if (request.type() == Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET) Befriend(own, *asker);
          TellDecision(*asker, own, request.type());
        }
        own.Send(ApiCode::API_HANDLE_FRIEND_ADD_REQUESTS_RESPONSE, answer);
      });

  OnPlayer<CCFriendsChatRequest>(server, ApiCode::API_FRIEND_CHAT_REQUEST,
                                 [find](auto&, auto& own, auto& request) {
                                   CCFriendsChatResponse answer;
                                   answer.set_result(Var::RESULT_OK);
                                   answer.set_t_id(request.t_id());
                                   // Sent before the listener is looked up: the sender gets this
                                   // answer even for an unknown friend, and always ahead of a
                                   // reply from the house.
                                   own.Send(ApiCode::API_FRIEND_CHAT_RESPONSE, answer);
                                   const auto listener = find(request.friend_id());
                                   if (!listener) return;
                                   Say(*listener, own, request.content());
                                   if (IsOfTheHouse(*listener))
                                     Say(own, *listener, "I like \"" + request.content() + "\". A game?");
                                 });

  // A challenge goes to the friend; when both have said yes, they meet
  const auto agreed = std::make_shared<std::map<std::string, std::string>>();  // who said yes to whom
  OnPlayer<CCFriendMatchRequest>(
      server, ApiCode::API_FRIEND_MATCH_REQUEST, [find](auto&, auto& own, auto& request) {
        const auto target = find(request.friend_id());
        // Comes before the offline test, which would turn away a host without a client. No match
        // begins yet: that takes the challenger's own CCFriendMatchResponse, handled below.
        if (target && IsOfTheHouse(*target))
          return own.Send(ApiCode::API_FRIEND_MATCH_RESPONSE, Decision(*target, request.contest_type(), 0));
        if (!target || target->client.expired()) {
          // There may be no target account to build the message from, so it is built from the
          // challenger's and the friend_id is then replaced by the one asked for.
          auto nobody = Decision(own, request.contest_type(), Var::FRIEND_MATCH_RESULT_OFFLINE);
          nobody.set_friend_id(request.friend_id());
          return own.Send(ApiCode::API_FRIEND_MATCH_RESPONSE, nobody);
        }
        CCFriendMatchRequest push;
        push.set_friend_id(own.player.id());
        push.set_contest_type(request.contest_type());
        target->Send(ApiCode::API_FRIEND_MATCH_REQUEST, push);
      });
  // The second yes starts the match. If A challenges B and B agrees, B's yes to A is noted and
  // passed on to A; when A's game then says yes too, the noted one is found and they meet. The
  // handler shares ownership of `agreed`, which keeps the table alive after AnswerSocial returns.
  OnPlayer<CCFriendMatchResponse>(
      server, ApiCode::API_FRIEND_MATCH_RESPONSE, [find, agreed](auto& client, auto& own, auto& request) {
        const auto other = find(request.friend_id());
        if (!other) return;
        const int mode = request.contest_type();
        const bool yes = request.result() == Var::FRIEND_MATCH_RESULT_OK;
        // A host sends no yes of its own that could be noted, so the player's yes is enough.
        if (yes && IsOfTheHouse(*other)) return StartMatch(own, mode, other->player, true);
        // Each player has one noted answer, the latest: agreeing with someone else, or refusing,
        // replaces an earlier yes.
        if (yes && (*agreed)[other->player.id()] == own.player.id()) {
          // Uses the yes up, so it can't start another match later.
          agreed->erase(other->player.id());
          return MeetEachOther(client.account, other, mode);
        }
        (*agreed)[own.player.id()] = yes ? other->player.id() : "";
        other->Send(ApiCode::API_FRIEND_MATCH_RESPONSE, Decision(own, mode, request.result()));
      });
}
