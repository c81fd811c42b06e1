#include "core/values/Var.h"
#include "data/tables/play/VsModeData.h"
#include "server/house/Room.h"

namespace {

/// The answer to a challenge, as it reaches the other side.
CCFriendMatchResponse Decision(const std::string& from, int mode, int result) {
  CCFriendMatchResponse push;
  push.set_result(result);
  push.set_friend_id(from);
  push.set_contest_type(mode);
  return push;
}

}  // namespace

/// A challenge goes to the friend; when both have said yes, they meet.
void Challenges(House& house) {
  house.Take<CCFriendMatchRequest>(65, [&house](auto& own, auto& request) {
    const int mode = request.contest_type();
    const auto target = house.Find(request.friend_id());
    if (target && target->isBot) return own.Send(365, Decision(target->Id(), mode, 0));
    if (!target || !target->IsHere())
      return own.Send(365, Decision(request.friend_id(), mode, Var::FRIEND_MATCH_RESULT_OFFLINE));
    CCFriendMatchRequest push;
    push.set_friend_id(own.Id());
    push.set_contest_type(mode);
    target->Send(65, push);
  });

  const auto agreed = std::make_shared<std::map<std::string, std::string>>();  // who said yes to whom
  house.Take<CCFriendMatchResponse>(365, [&house, agreed](auto& own, auto& request) {
    const auto other = house.Find(request.friend_id());
    if (!other) return;
    const int mode = request.contest_type();
    const auto* row = VsModeData::GetVsModeDataById(mode);
    const bool canPay = row && Room::CanPay(own, *row) && Room::CanPay(*other, *row);
    const bool yes = request.result() == Var::FRIEND_MATCH_RESULT_OK && canPay;
    if (yes && other->isBot) return Room::Open(house, own.shared_from_this(), other->player, mode), void();
    if (yes && (*agreed)[other->Id()] == own.Id()) {
      agreed->erase(other->Id());
      return Room::Open(house, own.shared_from_this(), other, mode), void();
    }
    (*agreed)[own.Id()] = yes ? other->Id() : "";
    const int result = canPay ? request.result() : Var::FRIEND_MATCH_RESULT_REFUSE;
    other->Send(365, Decision(own.Id(), mode, result));
  });
}
