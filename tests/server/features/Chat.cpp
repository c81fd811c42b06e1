#include <set>

#include "core/values/Var.h"
#include "server/bots/BotProfiles.h"
#include "server/features/Friends.h"

namespace {

constexpr int kFromPlayer = 0, kFromFriend = 1;  // CCChatMessage.flag

/// Messages from friends that the player's game hasn't received yet.
struct Unheard {
  std::vector<CCChatMessageEx> lines;
  SAVED(Unheard, lines)
};
/// The messages that the player has sent, to ignore repeated ones. If a game loses the connection before the
/// answer arrives, it sends the same message again, with the same time.
struct SentRequests {
  std::set<std::string> messages;  ///< serialized
};
/// The game that can receive messages, because it already knows the player's friends.
struct ReadyGame {
  std::weak_ptr<Client> game;
};

/// Sends the stored messages, if the player's game can receive them.
void DeliverMessages(Account& account) {
  auto& undelivered = account.state<Unheard>().lines;
  if (undelivered.empty() || !account.IsOnline() ||
      account.state<ReadyGame>().game.lock() != account.client.lock())
    return;
  CCGetFriendsChatMessageResponse push;
  push.set_result(Var::RESULT_OK);
  for (const auto& message : undelivered) *push.add_messages() = message;
  undelivered.clear();
  account.Send(push);
}

}  // namespace

/// Chat messages between friends. They are stored while the receiver is offline.
void Chat(TestServer& server) {
  server.Answer<CCFriendsChatRequest, CCFriendsChatResponse>(
      [&server](auto& sender, auto& request, auto& answer) {
        answer.set_t_id(request.t_id());
        const auto receiver = server.Find(request.friend_id());
        if (!receiver || !IsFriendOf(sender, *receiver))
          return answer.set_result(Var::RESULT_ERR_FRIEND_NOT_EXIST);
        if (!sender.template state<SentRequests>().messages.insert(request.SerializeAsString()).second)
          return;
        auto& chat = receiver->template state<Unheard>().lines.emplace_back();
        chat.set_friend_id(sender.Id());
        auto& message = *chat.add_messages();
        message.set_time(server.Now());
        message.set_content(request.content());
        message.set_flag(kFromFriend);
        DeliverMessages(*receiver);
      });
  server.AddCommand("lines N NAME", "a chat of N messages between the player and this bot",
                    [&server](const Command& command) {
                      constexpr const char* kExamples[] = {
                          "Ha!", "And then I banked it twice, off the long rail, and it dropped.",
                          "Care for a game?",
                          ("That is what I said, and nobody believed a word of it. "
                           "You should have seen their faces, all along the bar!"),
                          "😄"};
                      auto& chat = command.Player().state<Unheard>().lines.emplace_back();
                      chat.set_friend_id(FindBot(server, command.words[1]).Id());
                      for (int64_t i = 0, count = command.Number(0); i < count; ++i) {
                        auto& message = *chat.add_messages();
                        constexpr int64_t kInterval = 40 * ServerClock::kSecond;
                        message.set_time(server.Now() - (count - i) * kInterval);
                        message.set_content(fmt::format("{} {}", i + 1, kExamples[i % std::size(kExamples)]));
                        const bool isFromFriend = i * 7 % 5 > 1;  // an irregular mixture
                        message.set_flag(isFromFriend ? kFromFriend : kFromPlayer);
                      }
                      DeliverMessages(command.Player());
                    });
  server.on<FriendListSent>([](FriendListSent& event) {
    event.account.state<ReadyGame>().game = event.account.client;
    DeliverMessages(event.account);
  });
}
