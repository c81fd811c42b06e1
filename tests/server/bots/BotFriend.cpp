/*
 * Reacts to what a bot's friends send and, when called now and then, contacts friends unprompted.
 * Server messages enter through `Handle`, which passes their fields to one method per subject.
 * Most replies are planned with `bot_.After`, so they go out a few seconds later as ordinary
 * client requests. What has to outlast a single call is held in three places: gift times in the
 * bot's account, the pause between challenges in the player's account, and the course of a chat in
 * this object.
 */
#include "server/bots/BotFriend.h"

#include <array>
#include <span>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/bots/Bot.h"
#include "server/core/Room.h"
#include "server/features/Friends.h"

namespace {

/// The time of the next gift, by friend. A friend who has sent a gift gets the next one sooner.
struct Kindness {
  // ms, server time, under the friend's account id. A missing entry reads as 0, which
  // `ContactFriends` takes as a friend without a planned gift.
  std::map<std::string, int64_t> next;
  SAVED(Kindness, next)
};
constexpr int64_t kGiftInterval = 3 * ServerClock::kDay, kShortGiftInterval = ServerClock::kDay;
constexpr int64_t kSameTalk = 10 * ServerClock::kMinute;  // after a longer pause, a new talk begins

/// Until when no bot challenges the player: ms, server time.
struct NoChallenges {
  // The default 0 lies in the past, so a player can be challenged until `PreventChallenges` sets a
  // later time.
  int64_t until = 0;
};
constexpr int64_t kChallengeInterval = 20 * ServerClock::kMinute;

using Lines = std::span<const char* const>;
// Takes the array by reference, so that N is deduced and the span covers all lines. The span owns
// nothing: the array must live as long as the span, as the constants below do.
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

// The first index is the tone as numbered in `ChooseLine`, the second is `Occasion` in its
// declared order. A new occasion needs a list in all three rows, at the same position. No list may
// be empty, because `ChooseLine` reads an element without a check, and with a single line it would
// have to repeat itself.
constexpr std::array<std::array<Lines, 6>, 3> kLines = {
    {{Of(kWarmHello), Of(kWarmTalk), Of(kWarmBefore), Of(kWarmAfter), Of(kWarmBusy), Of(kWarmNight)},
     {Of(kQuickHello), Of(kQuickTalk), Of(kQuickBefore), Of(kQuickAfter), Of(kQuickBusy), Of(kQuickNight)},
     {Of(kDryHello), Of(kDryTalk), Of(kDryBefore), Of(kDryAfter), Of(kDryBusy), Of(kDryNight)}}};

// The code alone doesn't prove the type. If the message isn't an M, the cast gives null and the
// message is dropped.
template <class M, class F>
void HandleAs(const google::protobuf::Message& message, F handler) {
  if (const auto* typed = dynamic_cast<const M*>(&message)) handler(*typed);
}

}  // namespace

// ---- login, messages from the server, friend requests

void BotFriend::OnLogin() {
  CCGetMailsRequest mail;
  mail.set_user_id(bot_.Id());
  bot_.SendToServer(mail);
  CCGetFriendAddRequestsRequest requests;
  requests.set_uid(bot_.Id());
  bot_.SendToServer(requests);
}

// Codes without a case are ignored.
void BotFriend::Handle(int code, const google::protobuf::Message& message) {
  switch (code) {
    case CodeOf<CCFriendMatchRequest>:
      return HandleAs<CCFriendMatchRequest>(
          message, [this](auto& challenge) { OnChallenge(challenge.friend_id(), challenge.contest_type()); });
    case CodeOf<CCFriendMatchResponse>:
      return HandleAs<CCFriendMatchResponse>(message, [this](auto& answer) {
        OnAnswer(answer.friend_id(), answer.contest_type(), answer.result());
      });
    case CodeOf<CCGetFriendsChatMessageResponse>:
      return HandleAs<CCGetFriendsChatMessageResponse>(message, [this](auto& push) {
        // Each line gets its own reply. If two lines arrive together after a long silence, the
        // first is answered with a greeting and the second with small talk, because `OnChat` has
        // updated the time in between.
        for (const auto& chat : push.messages())
          for (const auto& line : chat.messages()) OnChat(chat.friend_id(), line.content());
      });
    // The full list and the push of new mails both end in `OnMail`, which skips gifts that are
    // already done.
    case CodeOf<CCGetMailsResponse>:
      return HandleAs<CCGetMailsResponse>(message, [this](auto& list) {
        for (const auto& mail : list.items()) OnMail(mail.item());
      });
    case CodeOf<CCNewMailsResponse>:
      return HandleAs<CCNewMailsResponse>(message, [this](auto& push) {
        for (const auto& mail : push.items()) OnMail(mail.item());
      });
    case CodeOf<CCGetFriendAddRequestsResponse>:
      return HandleAs<CCGetFriendAddRequestsResponse>(message, [this](auto& list) { OnRequests(list); });
  }
}

void BotFriend::OnRequests(const CCGetFriendAddRequestsResponse& list) {
  // Each request gets its own pause of 1.5 to 4.5 s. The id is copied into the call, because the
  // list may be gone by then.
  for (const auto& entry : list.itemexs())
    bot_.After(1.5 + server_.Random(4), [this, id = entry.item().uid()] {
      CCHandleFriendAddRequestsRequest answer;
      answer.set_uid(bot_.Id());
      answer.set_type(Var::HANDLE_FRIEND_ADD_REQUESTS_TYPE_ACCPET);
      answer.add_request_ids(id);
      bot_.SendToServer(answer);
    });
}

void BotFriend::SendFriendRequest(const std::string& id) {
  CCHandleFriendsRequest request;
  request.set_uid(bot_.Id());
  request.set_type(Var::HANDLE_FRIEND_TYPE_ADD);
  request.add_friend_ids(id);
  bot_.SendToServer(request);
}

// ---- gifts

void BotFriend::SendGift(const std::string& id) {
  CCHandleFriendsRequest gift;
  gift.set_uid(bot_.Id());
  gift.set_type(Var::HANDLE_FRIEND_TYPE_SEND_GIFT);
  gift.add_friend_ids(id);
  bot_.SendToServer(gift);
}

/// Takes a gift out of the mailbox. In 4 of 5 cases, the bot sends a gift back at once. The next gift follows
/// after one day.
void BotFriend::OnMail(const CCMailItem& mail) {
  if (mail.type() != Var::MAILS_TYPE_GIFT || mail.state() == Var::MAILS_STATE_DONE) return;
  // Runs after 4 to 11 s. The time, which identifies the mail in the request, and the sender are
  // copied, because `mail` is a reference into the message.
  bot_.After(4 + server_.Random(8), [this, time = mail.time(), from = mail.sender_id()] {
    CCHandleMailsRequest request;
    request.set_user_id(bot_.Id());
    request.set_type(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT);
    request.add_times(time);
    bot_.SendToServer(request);
    // Replaces the planned time, even an earlier one. `SendGift` doesn't touch this time, so the
    // gift sent back below doesn't postpone the next one.
    server_.Find(bot_.Id())->state<Kindness>().next[from] = server_.Now() + kShortGiftInterval;
    if (server_.Random(5) > 0) SendGift(from);
  });
}

// ---- chat

std::string BotFriend::ChooseLine(Occasion occasion) {
  const BotProfile& profile = bot_.Profile();
  constexpr size_t kWarm = 0, kQuick = 1, kDry = 2;
  // A slowness of 1.1 gives dry, 0.9 warm and 0.7 quick. A gentle bot is warm at any speed.
  const size_t tone = profile.style.slowness >= 1 ? kDry : profile.style.slowness < 0.8f ? kQuick : kWarm;
  const auto lines = kLines[profile.isGentle ? kWarm : tone][size_t(occasion)];
  size_t line = size_t(server_.Random(int(lines.size())));
  // Moves on to the neighbour instead of drawing again, and wraps around: after index 3 of 4 comes
  // 0. `lastLine_` is shared by all friends and occasions.
  if (lines[line] == lastLine_) line = (line + 1) % lines.size();
  return lastLine_ = lines[line];
}

void BotFriend::SendChat(const std::string& id, const std::string& line) {
  // The bot's own messages count as part of the talk too. After a comment on a match, for example,
  // a reply within ten minutes gets small talk, not a greeting.
  lastChats_[id] = server_.Now();
  CCFriendsChatRequest message;
  message.set_uid(bot_.Id());
  message.set_friend_id(id);
  message.set_content(line);
  message.set_t_id(server_.Now());
  bot_.SendToServer(message);
}

void BotFriend::SendChatLater(const std::string& to, Occasion occasion) {
  // The line is chosen when it is sent, not when it is planned, so `ChooseLine` compares it with
  // the line that really went out before.
  bot_.After(2 + server_.Random(6), [this, to, occasion] { SendChat(to, ChooseLine(occasion)); });
}

void BotFriend::OnChat(const std::string& from, const std::string&) {
  if (const auto sender = server_.Find(from); !sender || sender->isBot) return;  // two bots would never stop
  // Must be read before the next line overwrites the time. For a first contact, the entry is
  // created as 0, so the talk counts as new. After exactly 10 minutes it is still the same talk,
  // after 11 a new one.
  const bool isNew = server_.Now() - lastChats_[from] > kSameTalk;
  lastChats_[from] = server_.Now();
  // Being busy outranks a greeting. The occasion is fixed now, even if the match ends before the
  // reply goes out.
  SendChatLater(from, bot_.IsPlaying() ? Busy : isNew ? Greeting : SmallTalk);
}

void BotFriend::SayGoodbye() {
  // Sent at once, without the usual pause.
  for (const auto& [id, lastTime] : std::map(lastChats_))  // a copy, because SendChat changes `lastChats_`
    if (server_.Now() - lastTime < kSameTalk) SendChat(id, ChooseLine(GoodNight));
}

void BotFriend::OnMatchOver(const std::string& opponent) {
  const auto other = server_.Find(opponent);
  // In 2 of 3 cases. An opponent without an account gives null and is skipped.
  if (other && !other->isBot && IsFriendOf(*other, bot_.GetAccount()) && server_.Random(3) > 0)
    SendChatLater(opponent, AfterMatch);
}

// ---- challenges

void BotFriend::Challenge(const std::string& id, int mode) {
  CCFriendMatchRequest challenge;
  challenge.set_uid(bot_.Id());
  challenge.set_friend_id(id);
  challenge.set_contest_type(mode);
  // Set before sending: if a refusal arrives while the request is being sent, `OnAnswer` clears
  // the flag, and setting it afterwards would undo that.
  bot_.SetMatchExpected(true);
  bot_.SendToServer(challenge);
}

// Serves both directions: it answers a friend's challenge, and it confirms the bot's own one after
// the friend has accepted.
void BotFriend::AnswerChallenge(const std::string& friendId, int mode, bool yes) {
  CCFriendMatchResponse answer;
  answer.set_result(yes ? Var::FRIEND_MATCH_RESULT_OK : Var::FRIEND_MATCH_RESULT_REFUSE);
  answer.set_friend_id(friendId);
  answer.set_contest_type(mode);
  bot_.SendToServer(answer);
}

void BotFriend::OnChallenge(const std::string& from, int mode) {
  // An unknown mode gives null, and the bot doesn't want to play. With profile level 4, it accepts
  // modes up to `m_LockLv` 5, in 7 of 8 cases.
  const auto* modeData = VsModeData::GetVsModeDataById(mode);
  // `m_LockLv` counts levels from 1, the profile from 0.
  const bool wantsToPlay =
      modeData && modeData->m_LockLv <= bot_.Profile().level + 1 && server_.Random(8) > 0;
  // An answer set by `SetAnswer` overrides level and chance, but a bot that isn't free still
  // refuses.
  const bool yes = bot_.IsFree() && answer_.value_or(wantsToPlay);
  // Set now rather than with the answer, so that the match is already expected during the pause.
  if (yes) bot_.SetMatchExpected(true);
  bot_.After(answerPause_.value_or(1 + server_.Random(3)), [=, this] {
    AnswerChallenge(from, mode, yes);
    if (yes && server_.Random(3) == 0) SendChat(from, ChooseLine(BeforeMatch));
  });
}

/// Called when the friend has answered the bot's challenge. If the friend accepts, the match begins only
/// after the bot has confirmed it. Also called when the bot has accepted a challenge, but the match can't
/// begin, for example because the friend has cancelled.
void BotFriend::OnAnswer(const std::string& from, int mode, int result) {
  if (result != Var::FRIEND_MATCH_RESULT_OK) return bot_.SetMatchExpected(false);
  bot_.After(answerPause_.value_or(1.5 + server_.Random(2)),
             [=, this] { AnswerChallenge(from, mode, true); });
}

// ---- a free moment

void BotFriend::ContactFriends() {
  // Only scripts change the speed. In a script, the bots contact the player only on command.
  if (server_.clock.speed != 1) return;
  for (const auto& [id, account] : server_.Accounts()) {
    if (account->isBot || !IsFriendOf(*account, bot_.GetAccount())) continue;
    // A reference into the map, so the assignments below change the stored time.
    int64_t& next = server_.Find(bot_.Id())->state<Kindness>().next[id];
    // Spreads the first gifts over 0 to 23 hours. With 0, the check below sends the gift in this
    // same call.
    if (next == 0) next = server_.Now() + server_.Random(24) * ServerClock::kHour;  // a new friend
    if (server_.Now() >= next) {
      // Three days, unless a gift from this friend arrives: then `OnMail` sets a new time.
      next = server_.Now() + kGiftInterval;
      SendGift(id);
    }
    constexpr int kCornerParlour = 1, kLanternRoom = 2;  // modes
    // Comes after the gift, so friends who are offline or playing still get theirs. `IsFree` is
    // asked again for each friend, since a challenge earlier in this loop may have changed it.
    // When all else fits, 1 call in 5 leads to a challenge.
    if (!account->IsOnline() || !bot_.IsFree() || Room::IsPlaying(*account) ||
        server_.Now() < account->state<NoChallenges>().until || server_.Random(5) > 0)
      continue;
    // Stored in the player's account, so it holds back the other bots too, whatever the player
    // answers.
    PreventChallenges(*account, server_.Now() + kChallengeInterval);
    // Level 4 still gets the first mode, level 5 the second.
    Challenge(id, account->player.lv() < 5 ? kCornerParlour : kLanternRoom);
  }
}

// Replaces the old time, so an earlier one shortens the pause. `Challenge` doesn't check it, which
// lets commands challenge regardless.
void BotFriend::PreventChallenges(Account& player, int64_t until) {
  player.state<NoChallenges>().until = until;
}
