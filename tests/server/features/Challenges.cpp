#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/features/Friends.h"
#include "server/house/Room.h"

// A player challenges a friend (65), the friend accepts, the player confirms (both 365), and the match
// begins. In all other cases the challenge is refused, and both players are notified at once.

namespace {

struct Challenge {
  std::shared_ptr<Account> from, to;
  int mode = 0;
  bool isAccepted = false;

  bool Concerns(const Account& account) const { return from.get() == &account || to.get() == &account; }
  std::shared_ptr<Account> Other(const Account& account) const { return from.get() == &account ? to : from; }
};
using Pending = std::shared_ptr<Challenge>;

constexpr int kYes = Var::FRIEND_MATCH_RESULT_OK, kNo = Var::FRIEND_MATCH_RESULT_REFUSE;
constexpr int64_t kForgotten = ServerClock::kMinute;  // both games give up long before that

void Tell(const Account& to, const std::string& friendId, int mode, int result) {
  CCFriendMatchResponse decision;
  decision.set_result(result);
  decision.set_friend_id(friendId);
  decision.set_contest_type(mode);
  to.Send(decision);
}

bool CanPlay(Account& account, int mode) {
  const auto* room = VsModeData::GetVsModeDataById(mode);
  return room && mode < Var::TYPE_8BALL_TOUR_START_ID && account.IsHere() && !Room::IsPlaying(account) &&
         Room::CanPay(account, *room);
}

class Desk {
 public:
  explicit Desk(TestServer& server) : server_(server) {}

  void Ask(Account& own, const std::string& friendId, int mode) {
    const auto other = server_.Find(friendId);
    if (!other || !IsFriendOf(own, *other) || !CanPlay(own, mode) || !CanPlay(*other, mode))
      return Tell(own, friendId, mode, kNo);
    if (const Pending old = Between(own, *other)) {
      if (old->from.get() != &own) return;  // the friend was first: that challenge counts
      std::erase(pending_, old);
    }
    const auto made =
        std::make_shared<Challenge>(Challenge{.from = own.shared_from_this(), .to = other, .mode = mode});
    pending_.push_back(made);
    CCFriendMatchRequest knock;
    knock.set_friend_id(own.Id());
    knock.set_contest_type(mode);
    other->Send(knock);
    server_.clock.At(server_.Now() + kForgotten, [this, waits = std::weak_ptr(made)] {
      if (const Pending challenge = waits.lock()) Refuse(challenge, nullptr);
    });
  }

  void Decide(Account& own, const CCFriendMatchResponse& said) {
    const auto other = server_.Find(said.friend_id());
    const Pending challenge = other ? Between(own, *other) : nullptr;
    const bool yes = said.result() == kYes;
    if (!challenge) {
      if (yes) Tell(own, said.friend_id(), said.contest_type(), kNo);
      return;
    }
    const bool isAsked = challenge->to.get() == &own;
    if (!yes || said.contest_type() != challenge->mode || (!isAsked && !challenge->isAccepted))
      return Refuse(challenge, yes ? nullptr : &own);
    if (isAsked) {
      challenge->isAccepted = true;
      return Tell(*other, own.Id(), challenge->mode, kYes);
    }
    if (!CanPlay(own, challenge->mode) || !CanPlay(*other, challenge->mode))
      return Refuse(challenge, nullptr);
    std::erase(pending_, challenge);  // first, because the start of a match refuses all other challenges
    Room::Open(server_, challenge->from, challenge->to, challenge->mode);
  }

  /// Refuses all challenges of a player who has left, plays, or no longer waits.
  void RefuseAll(const Account& account) {
    for (const Pending& challenge : std::vector(pending_))
      if (challenge->Concerns(account)) Refuse(challenge, &account);
  }

 private:
  Pending Between(const Account& one, const Account& other) const {
    const auto found = std::ranges::find_if(
        pending_, [&](const auto& each) { return each->Concerns(one) && each->Concerns(other); });
    return found == pending_.end() ? nullptr : *found;
  }

  /// Removes a challenge, and notifies both players except the one who has refused.
  void Refuse(const Pending& challenge, const Account* by) {
    std::erase(pending_, challenge);
    for (const auto& each : {challenge->from, challenge->to})
      if (each.get() != by) Tell(*each, challenge->Other(*each)->Id(), challenge->mode, kNo);
  }

  TestServer& server_;
  std::vector<Pending> pending_;
};

}  // namespace

void Challenges(TestServer& server) {
  const auto desk = std::make_shared<Desk>(server);
  server.Take<CCFriendMatchRequest>(
      65, [desk](auto& own, auto& request) { desk->Ask(own, request.friend_id(), request.contest_type()); });
  server.Take<CCFriendMatchResponse>(365, [desk](auto& own, auto& said) { desk->Decide(own, said); });
  server.on<StopsSearch>([desk](StopsSearch& search) { desk->RefuseAll(search.account); });
  server.on<Disconnected>([desk](Disconnected& gone) { desk->RefuseAll(gone.account); });
  server.on<MatchBegun>([desk](MatchBegun& match) { desk->RefuseAll(match.account); });
}
