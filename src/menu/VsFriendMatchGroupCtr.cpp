/*
 * Tells the player when the friend can't play after all: that notice is hidden at each opening and
 * appears only while the search still runs.
 */
#include "menu/VsFriendMatchGroupCtr.h"

#include <utility>

#include "data/GameData.h"
#include "data/match/PoolData.h"

void VsFriendMatchGroupCtr::ShowIn(float duration) {
  VSMatchGroupCtr::ShowIn(duration);
  SetItemVisible(cantPlay, false);
}

bool VsFriendMatchGroupCtr::IsWaitingFor(const FriendData& who) const {
  return isSearching_ && friendData_->UserId == who.UserId;
}

void VsFriendMatchGroupCtr::OnFriendRefused() {
  if (isSearching_) SetItemVisible(cantPlay, true);
}

void VsFriendMatchGroupCtr::ForceHide() {
  // The flag is cleared first, so a listener of `onLeft` that asks `IsWaitingFor` already gets
  // false.
  if (std::exchange(isSearching_, false)) CancelMatch();
  VSMatchGroupCtr::ForceHide();
}

/// Returns the opponent with the avatar from the list of friends.
PlayerData VsFriendMatchGroupCtr::Opponent() const {
  PlayerData other = GameData::Instance().poolData.GetOppoData();
  other.avatar_id = friendData_->Status.iconId;
  other.AvatarFrameId = friendData_->Status.iconFrameId;
  return other;
}
