#include <set>

#include "core/values/Var.h"
#include "server/bots/Persons.h"
#include "server/features/Friends.h"

namespace {

/// Messages from friends that the player's game hasn't received yet.
struct Unheard {
  std::vector<CCChatMessageEx> lines;
  SAVED(Unheard, lines)
};
/// The messages that the player has sent. If a game loses the connection before the answer arrives, it sends
/// the same message again, with the same time.
struct Said {
  std::set<std::string> lines;
};
/// The game that can receive messages, because it already knows the player's friends.
struct Ears {
  std::weak_ptr<Client> game;
};

void Tell(Account& account) {
  auto& unheard = account.state<Unheard>().lines;
  if (unheard.empty() || !account.IsHere() || account.state<Ears>().game.lock() != account.client.lock())
    return;
  CCGetFriendsChatMessageResponse push;
  push.set_result(Var::RESULT_OK);
  for (const auto& line : unheard) *push.add_messages() = line;
  unheard.clear();
  account.Send(push);
}

}  // namespace

/// Chat messages between friends. They are stored while the receiver is offline.
void Chat(TestServer& server) {
  server.Answer<CCFriendsChatRequest, CCFriendsChatResponse>(
      64, 364, [&server](auto& own, auto& request, auto& answer) {
        constexpr int kFromOther = 1;
        answer.set_t_id(request.t_id());
        const auto listener = server.Find(request.friend_id());
        if (!listener || !IsFriendOf(own, *listener))
          return answer.set_result(Var::RESULT_ERR_FRIEND_NOT_EXIST);
        if (!own.template state<Said>().lines.insert(request.SerializeAsString()).second) return;
        auto& said = listener->template state<Unheard>().lines.emplace_back();
        said.set_friend_id(own.Id());
        auto& line = *said.add_messages();
        line.set_time(server.Now());
        line.set_content(request.content());
        line.set_flag(kFromOther);
        Tell(*listener);
      });
  server.AddCommand("lines N NAME", "as if the player had talked to that friend for so long",
                    [&server](const Order& order) {
                      constexpr const char* kTalk[] = {
                          "Ha!", "And then I banked it twice, off the long rail, and it dropped.",
                          "Care for a game?",
                          ("That is what I said, and nobody believed a word of it. "
                           "You should have seen their faces, all along the bar!"),
                          "😄"};
                      auto& talk = order.Player().state<Unheard>().lines.emplace_back();
                      talk.set_friend_id(PersonNamed(server, order.words[1]).Id());
                      for (int64_t i = 0, count = order.Number(0); i < count; ++i) {
                        auto& line = *talk.add_messages();
                        line.set_time(server.Now() - (count - i) * 40 * ServerClock::kSecond);
                        line.set_content(fmt::format("{} {}", i + 1, kTalk[i % std::size(kTalk)]));
                        line.set_flag(int(i * 7 % 5 > 1));
                      }
                      Tell(order.Player());
                    });
  server.on<FriendListSent>([](FriendListSent& who) {
    who.account.state<Ears>().game = who.account.client;
    Tell(who.account);
  });
}
