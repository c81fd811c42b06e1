#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/core/Room.h"
#include "server/features/Friends.h"

// A player challenges a friend with a CCFriendMatchRequest. The friend accepts and the player confirms, both
// with a CCFriendMatchResponse, and the match begins. In all other cases the challenge is refused. A player
// who knows of the challenge, but hasn't refused it, is notified at once.

namespace {

struct Challenge {
  std::shared_ptr<Account> from, to;
  int mode = 0;
  bool isAccepted = false;

  bool Involves(const Account& account) const { return from.get() == &account || to.get() == &account; }
  std::shared_ptr<Account> Other(const Account& account) const { return from.get() == &account ? to : from; }
};
using ChallengePtr = std::shared_ptr<Challenge>;

constexpr int kYes = Var::FRIEND_MATCH_RESULT_OK, kNo = Var::FRIEND_MATCH_RESULT_REFUSE;
constexpr int64_t kTimeout = ServerClock::kMinute;  // longer than a game waits for an answer

/// Tells a player whether a friend accepts or refuses a match.
void SendDecision(const Account& to, const std::string& friendId, int mode, int result) {
  CCFriendMatchResponse decision;
  decision.set_result(result);
  decision.set_friend_id(friendId);
  decision.set_contest_type(mode);
  to.Send(decision);
}

bool CanPlay(Account& account, int mode) {
  const auto* modeData = VsModeData::GetVsModeDataById(mode);
  return modeData && mode < Var::TYPE_8BALL_TOUR_START_ID && account.IsOnline() &&
         !Room::IsPlaying(account) && Room::CanPay(account, *modeData);
}

/// The challenges that are not decided yet.
class ChallengeList {
 public:
  explicit ChallengeList(TestServer& server) : server_(server) {}

  /// Sends a challenge to a friend, or refuses it if one of the two can't play.
  void Send(Account& player, const std::string& friendId, int mode) {
    const auto friendAccount = server_.Find(friendId);
    if (!friendAccount || !IsFriendOf(player, *friendAccount) || !CanPlay(player, mode) ||
        !CanPlay(*friendAccount, mode))
      return SendDecision(player, friendId, mode, kNo);
    if (const ChallengePtr existing = Find(player, *friendAccount)) {
      if (existing->from.get() != &player) return;  // the friend was first: that challenge counts
      std::erase(pending_, existing);
    }
    const auto challenge = std::make_shared<Challenge>(
        Challenge{.from = player.shared_from_this(), .to = friendAccount, .mode = mode});
    pending_.push_back(challenge);
    CCFriendMatchRequest request;
    request.set_friend_id(player.Id());
    request.set_contest_type(mode);
    friendAccount->Send(request);
    server_.clock.At(server_.Now() + kTimeout, [this, weak = std::weak_ptr(challenge)] {
      if (const ChallengePtr challenge = weak.lock()) Refuse(challenge, /*refusedBy=*/nullptr);
    });
  }

  /// Handles the answer of the challenged friend, and then the confirmation of the player.
  void Answer(Account& player, const CCFriendMatchResponse& answer) {
    const auto friendAccount = server_.Find(answer.friend_id());
    const ChallengePtr challenge = friendAccount ? Find(player, *friendAccount) : nullptr;
    const bool yes = answer.result() == kYes;
    if (!challenge) {
      if (yes) SendDecision(player, answer.friend_id(), answer.contest_type(), kNo);
      return;
    }
    const bool isReceiver = challenge->to.get() == &player;
    if (!yes || answer.contest_type() != challenge->mode || (!isReceiver && !challenge->isAccepted))
      return Refuse(challenge, /*refusedBy=*/yes ? nullptr : &player);
    if (isReceiver) {
      challenge->isAccepted = true;
      return SendDecision(*friendAccount, player.Id(), challenge->mode, kYes);
    }
    if (!CanPlay(player, challenge->mode) || !CanPlay(*friendAccount, challenge->mode))
      return Refuse(challenge, /*refusedBy=*/nullptr);
    std::erase(pending_, challenge);  // first, because the start of a match refuses all other challenges
    Room::Open(server_, challenge->from, challenge->to, challenge->mode);
  }

  /// Refuses all challenges of a player who has left, plays, or no longer waits. This counts as the
  /// player's refusal, so only the other player of each challenge is notified.
  void RefuseAll(const Account& account) {
    for (const ChallengePtr& challenge : std::vector(pending_))
      if (challenge->Involves(account)) Refuse(challenge, &account);
  }

 private:
  ChallengePtr Find(const Account& player, const Account& friendAccount) const {
    const auto found = std::ranges::find_if(pending_, [&](const auto& challenge) {
      return challenge->Involves(player) && challenge->Involves(friendAccount);
    });
    return found == pending_.end() ? nullptr : *found;
  }

  /// Removes a challenge, and notifies both players, except `refusedBy`.
  void Refuse(const ChallengePtr& challenge, const Account* refusedBy) {
    std::erase(pending_, challenge);
    for (const auto& player : {challenge->from, challenge->to})
      if (player.get() != refusedBy)
        SendDecision(*player, challenge->Other(*player)->Id(), challenge->mode, kNo);
  }

  TestServer& server_;
  std::vector<ChallengePtr> pending_;
};

}  // namespace

void Challenges(TestServer& server) {
  const auto challenges = std::make_shared<ChallengeList>(server);
  server.Handle<CCFriendMatchRequest>([challenges](auto& player, auto& request) {
    challenges->Send(player, request.friend_id(), request.contest_type());
  });
  server.Handle<CCFriendMatchResponse>(
      [challenges](auto& player, auto& answer) { challenges->Answer(player, answer); });
  server.on<SearchStopped>([challenges](SearchStopped& event) { challenges->RefuseAll(event.account); });
  server.on<Disconnected>([challenges](Disconnected& event) { challenges->RefuseAll(event.account); });
  server.on<MatchBegun>([challenges](MatchBegun& event) { challenges->RefuseAll(event.account); });
}
