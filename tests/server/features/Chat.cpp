#include <set>

#include "core/values/Var.h"
#include "server/bots/Persons.h"
#include "server/features/Friends.h"

namespace {

/// What friends have said while nobody listened.
struct Unheard {
  std::vector<CCChatMessageEx> lines;
  SAVED(Unheard, lines)
};
/// What the player has said. A game whose line was lost before the answer came says the same again, to the
/// ms.
struct Said {
  std::set<std::string> lines;
};
/// The game that can hear: it knows already whose lines these are.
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

/// Lines between friends. They wait for whoever is away.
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
