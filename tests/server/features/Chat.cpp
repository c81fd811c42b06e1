#include "core/values/Var.h"
#include "server/features/Friends.h"

namespace {

/// What friends have said while nobody listened.
struct Unheard {
  std::vector<CCChatMessageEx> lines;
  SAVED(Unheard, lines)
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
  account.Send(363, push);
}

}  // namespace

/// Lines between friends. They wait for whoever is away.
void Chat(House& house) {
  house.Answer<CCFriendsChatRequest, CCFriendsChatResponse>(
      64, 364, [&house](auto& own, auto& request, auto& answer) {
        constexpr int kFromOther = 1;
        answer.set_t_id(request.t_id());
        const auto listener = house.Find(request.friend_id());
        if (!listener || !IsFriendOf(own, *listener))
          return answer.set_result(Var::RESULT_ERR_FRIEND_NOT_EXIST);
        auto& said = listener->template state<Unheard>().lines.emplace_back();
        said.set_friend_id(own.Id());
        auto& line = *said.add_messages();
        line.set_time(house.Now());
        line.set_content(request.content());
        line.set_flag(kFromOther);
        Tell(*listener);
      });
  house.on<Listens>([](Listens& who) {
    who.account.state<Ears>().game = who.account.client;
    Tell(who.account);
  });
}
