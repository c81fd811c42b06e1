#include "server/bots/BotFriend.h"

#include <array>
#include <span>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/bots/Bot.h"
#include "server/features/Friends.h"
#include "server/house/Room.h"

namespace {

/// The time of the next gift, by friend. A friend who has sent a gift gets the next one sooner.
struct Kindness {
  std::map<std::string, int64_t> next;
  SAVED(Kindness, next)
};
constexpr int64_t kUsually = 3 * ServerClock::kDay, kSooner = ServerClock::kDay;
constexpr int64_t kSameEvening = 10 * ServerClock::kMinute;

/// Until when no bot challenges the player.
struct Peace {
  int64_t until = 0;
};
constexpr int64_t kBetweenKnocks = 20 * ServerClock::kMinute;

using Lines = std::span<const char* const>;
template <size_t N>
constexpr Lines Of(const char* const (&lines)[N]) {
  return {lines, N};
}

// The chat lines of the warm, the quick and the dry bots: greeting, small talk, before a match, after it,
// busy, good night.
constexpr const char* kWarmHello[] = {"Hello you! Good to see you.", "Hi! How was your day?",
                                      "Oh, a friendly face 😊", "Hey! The kettle is on."};
constexpr const char* kWarmTalk[] = {"Ha, tell me more!", "You make me smile.", "I thought so too.",
                                     "Best seat in the house, this one.", "Care for a game?"};
constexpr const char* kWarmBefore[] = {"Good luck! Not too much, though 😄", "I'll rack the balls.",
                                       "Oh, this will be fun."};
constexpr const char* kWarmAfter[] = {"That was lovely. Again soon?", "What a game!", "You play so well."};
constexpr const char* kWarmBusy[] = {"In the middle of a rack, write you later!",
                                     "One moment, the 8 is waiting."};
constexpr const char* kWarmNight[] = {"I'm off. Sleep well!", "Good night, dear. See you tomorrow.",
                                      "Lights out for me 🌙"};

constexpr const char* kQuickHello[] = {"Hey!", "Yo. Chalked up?", "There you are!", "Hi hi"};
constexpr const char* kQuickTalk[] = {"Ha!", "No way 😂", "Sure, sure.", "Less talk, more pots?",
                                      "Same here."};
constexpr const char* kQuickBefore[] = {"Let's go!", "Don't blink.", "Rack 'em!"};
constexpr const char* kQuickAfter[] = {"Again? Again!", "That bank though!", "Too quick for both of us 😅"};
constexpr const char* kQuickBusy[] = {"Playing. Later!", "Mid-shot, hold on."};
constexpr const char* kQuickNight[] = {"Gotta run!", "Out. See you!", "Bye for now 👋"};

constexpr const char* kDryHello[] = {"Evening.", "Ah. Company.", "Good to see you.", "You found me."};
constexpr const char* kDryTalk[] = {"Hm. True.", "The cloth is slow tonight.", "I have seen worse.",
                                    "One learns.", "A game would settle it."};
constexpr const char* kDryBefore[] = {"Take your time. I will.", "Mind the long rail.",
                                      "May the better one win."};
constexpr const char* kDryAfter[] = {"Well played.", "A fair game.", "I owe you one."};
constexpr const char* kDryBusy[] = {"I am at the table.", "After this rack."};
constexpr const char* kDryNight[] = {"Time to go. Good night.", "Enough for today.", "Until tomorrow."};

constexpr std::array<std::array<Lines, 6>, 3> kWords = {
    {{Of(kWarmHello), Of(kWarmTalk), Of(kWarmBefore), Of(kWarmAfter), Of(kWarmBusy), Of(kWarmNight)},
     {Of(kQuickHello), Of(kQuickTalk), Of(kQuickBefore), Of(kQuickAfter), Of(kQuickBusy), Of(kQuickNight)},
     {Of(kDryHello), Of(kDryTalk), Of(kDryBefore), Of(kDryAfter), Of(kDryBusy), Of(kDryNight)}}};

template <class M, class F>
void As(const google::protobuf::Message& message, F take) {
  if (const auto* typed = dynamic_cast<const M*>(&message)) take(*typed);
}

}  // namespace

// ---- like a game

void BotFriend::Arrive() {
  CCGetMailsRequest mail;
  mail.set_user_id(self_.Id());
  self_.SendToServer(mail);
  CCGetFriendAddRequestsRequest requests;
  requests.set_uid(self_.Id());
  self_.SendToServer(requests);
}

void BotFriend::Hear(int code, const google::protobuf::Message& message) {
  switch (code) {
    case 65:
      return As<CCFriendMatchRequest>(
          message, [this](auto& knock) { OnKnock(knock.friend_id(), knock.contest_type()); });
    case 365:
      return As<CCFriendMatchResponse>(
          message, [this](auto& said) { OnAnswer(said.friend_id(), said.contest_type(), said.result()); });
    case 363:
      return As<CCGetFriendsChatMessageResponse>(message, [this](auto& push) {
        for (const auto& chat : push.messages())
          for (const auto& line : chat.messages()) OnLine(chat.friend_id(), line.content());
      });
    case 356:
      return As<CCGetMailsResponse>(message, [this](auto& list) {
        for (const auto& mail : list.items()) OnMail(mail.item());
      });
    case 502:
      return As<CCNewMailsResponse>(message, [this](auto& push) {
        for (const auto& mail : push.items()) OnMail(mail.item());
      });
    case 367:
      return As<CCGetFriendAddRequestsResponse>(message, [this](auto& list) { OnRequests(list); });
  }
}

void BotFriend::OnRequests(const CCGetFriendAddRequestsResponse& list) {
  for (const auto& entry : list.itemexs())
    self_.After(1.5 + server_.Random(4), [this, id = entry.item().uid()] {
      CCHandleFriendAddRequestsRequest answer;
      answer.set_uid(self_.Id());
      answer.set_type(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET);
      answer.add_request_ids(id);
      self_.SendToServer(answer);
    });
}

void BotFriend::Ask(const std::string& id) {
  CCHandleFriendsRequest ask;
  ask.set_uid(self_.Id());
  ask.set_type(Var::HANDLE_FRIEND_TYPE_ADD);
  ask.add_friend_ids(id);
  self_.SendToServer(ask);
}

// ---- presents

void BotFriend::Give(const std::string& id) {
  CCHandleFriendsRequest gift;
  gift.set_uid(self_.Id());
  gift.set_type(Var::HANDLE_FRIEND_TYPE_SEND_GIFT);
  gift.add_friend_ids(id);
  self_.SendToServer(gift);
}

/// Takes a gift out of the mailbox. Most bots send a gift back at once, and all of them send the next one
/// sooner.
void BotFriend::OnMail(const CCMailItem& mail) {
  if (mail.type() != Var::MAILS_TYPE_GIFT || mail.state() == Var::MAILS_STATE_DONE) return;
  self_.After(4 + server_.Random(8), [this, time = mail.time(), from = mail.sender_id()] {
    CCHandleMailsRequest take;
    take.set_user_id(self_.Id());
    take.set_type(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT);
    take.add_times(time);
    self_.SendToServer(take);
    server_.Find(self_.Id())->state<Kindness>().next[from] = server_.Now() + kSooner;
    if (server_.Random(5) > 0) Give(from);
  });
}

// ---- chat

std::string BotFriend::Words(Occasion occasion) {
  const Person& who = self_.Who();
  const size_t mood = who.temper.pace >= 1 ? 2 : who.temper.pace < 0.8f ? 1 : 0;
  const auto lines = kWords[who.isGentle ? 0 : mood][size_t(occasion)];
  size_t line = size_t(server_.Random(int(lines.size())));
  if (lines[line] == lastSaid_) line = (line + 1) % lines.size();
  return lastSaid_ = lines[line];
}

void BotFriend::Write(const std::string& id, const std::string& line) {
  talkedAt_[id] = server_.Now();
  CCFriendsChatRequest say;
  say.set_uid(self_.Id());
  say.set_friend_id(id);
  say.set_content(line);
  say.set_t_id(server_.Now());
  self_.SendToServer(say);
}

void BotFriend::Mention(const std::string& to, Occasion occasion) {
  self_.After(2 + server_.Random(6), [this, to, occasion] { Write(to, Words(occasion)); });
}

void BotFriend::OnLine(const std::string& from, const std::string&) {
  if (const auto who = server_.Find(from); !who || who->isBot) return;  // two bots would never stop
  const bool isNew = server_.Now() - talkedAt_[from] > kSameEvening;
  talkedAt_[from] = server_.Now();
  Mention(from, self_.IsPlaying() ? Busy : isNew ? Greeting : SmallTalk);
}

void BotFriend::Part() {
  for (const auto& [id, when] : std::map(talkedAt_))
    if (server_.Now() - when < kSameEvening) Write(id, Words(GoodNight));
}

void BotFriend::HasPlayed(const std::string& opponent) {
  const auto other = server_.Find(opponent);
  if (other && !other->isBot && IsFriendOf(*other, self_.Self()) && server_.Random(3) > 0)
    Mention(opponent, AfterMatch);
}

// ---- challenges

void BotFriend::Challenge(const std::string& id, int mode) {
  CCFriendMatchRequest knock;
  knock.set_uid(self_.Id());
  knock.set_friend_id(id);
  knock.set_contest_type(mode);
  self_.Expect(true);
  self_.SendToServer(knock);
}

void BotFriend::Decide(const std::string& friendId, int mode, bool yes) {
  CCFriendMatchResponse answer;
  answer.set_result(yes ? Var::FRIEND_MATCH_RESULT_OK : Var::FRIEND_MATCH_RESULT_REFUSE);
  answer.set_friend_id(friendId);
  answer.set_contest_type(mode);
  self_.SendToServer(answer);
}

void BotFriend::OnKnock(const std::string& from, int mode) {
  const auto* room = VsModeData::GetVsModeDataById(mode);
  const bool likes = room && room->m_LockLv <= self_.Who().level + 1 && server_.Random(8) > 0;
  const bool yes = self_.IsFree() && answer_.value_or(likes);
  if (yes) self_.Expect(true);
  self_.After(thinks_.value_or(1 + server_.Random(3)), [=, this] {
    Decide(from, mode, yes);
    if (yes && server_.Random(3) == 0) Write(from, Words(BeforeMatch));
  });
}

/// Handles the answer to the bot's challenge, and the refusal of a challenge that the bot has accepted.
void BotFriend::OnAnswer(const std::string& from, int mode, int result) {
  if (result != Var::FRIEND_MATCH_RESULT_OK) return self_.Expect(false);
  self_.After(thinks_.value_or(1.5 + server_.Random(2)), [=, this] { Decide(from, mode, true); });
}

// ---- a free moment

void BotFriend::Mingle() {
  if (server_.clock.speed != 1) return;  // the server of a script: bots disturb its player only on command
  for (const auto& [id, account] : server_.Everybody()) {
    if (account->isBot || !IsFriendOf(*account, self_.Self())) continue;
    int64_t& next = server_.Find(self_.Id())->state<Kindness>().next[id];
    if (next == 0) next = server_.Now() + server_.Random(24) * ServerClock::kHour;
    if (server_.Now() >= next) {
      next = server_.Now() + kUsually;
      Give(id);
    }
    constexpr int kCornerParlour = 1, kLanternRoom = 2;
    if (!account->IsHere() || !self_.IsFree() || Room::IsPlaying(*account) ||
        server_.Now() < account->state<Peace>().until || server_.Random(5) > 0)
      continue;
    LeaveInPeace(*account, server_.Now() + kBetweenKnocks);
    Challenge(id, account->player.lv() < 5 ? kCornerParlour : kLanternRoom);
  }
}

void BotFriend::LeaveInPeace(Account& player, int64_t until) { player.state<Peace>().until = until; }
