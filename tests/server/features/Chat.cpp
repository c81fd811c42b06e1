#include "server/house/House.h"

namespace {

void Say(const House& house, const Account& to, const Account& from, const std::string& line) {
  CCGetFriendsChatMessageResponse push;
  push.set_result(0);
  auto& chat = *push.add_messages();
  chat.set_friend_id(from.Id());
  auto& message = *chat.add_messages();
  message.set_time(house.Now());
  message.set_content(line);
  message.set_flag(1);
  to.Send(363, push);
}

}  // namespace

/// Lines between friends.
void Chat(House& house) {
  house.Answer<CCFriendsChatRequest, CCFriendsChatResponse>(
      64, 364, [&house](auto& own, auto& request, auto& answer) {
        answer.set_t_id(request.t_id());
        const auto listener = house.Find(request.friend_id());
        if (!listener) return;
        Say(house, *listener, own, request.content());
        if (listener->isBot)
          house.clock.After(2,
                            [&house, listener, account = own.shared_from_this(), line = request.content()] {
                              Say(house, *account, *listener, "I like \"" + line + "\". A game?");
                            });
      });
}
