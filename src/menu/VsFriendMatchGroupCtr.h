#pragma once
#include "core/base/Notice.h"
#include "menu/VSMatchGroupCtr.h"
#include "player/friends/FriendData.h"

/// Introduces the players of a friend's challenge. This player has agreed to the match, but the friend may
/// still refuse.
class VsFriendMatchGroupCtr : public VSMatchGroupCtr {
 public:
  FIELDS(VSMatchGroupCtr, cantPlay)
  ACTIONS(VSMatchGroupCtr, OnCancle)
  Ref<Node> cantPlay;

  static inline Notice<> onLeft;  ///< the player has stopped waiting for the friend
  void SetFriendData(const Friend& data) { friendData_ = data; }
  /// Returns whether the player is waiting for this friend.
  bool IsWaitingFor(const FriendData& who) const;
  /// Call when the friend can't play after all. The screen says so, and stays open until the player leaves.
  void OnFriendRefused();

  void Create() override {}  // unlike the base class, starts no new search after a lost connection
  void ShowIn(float duration) override;
  void ForceHide() override;
  /// An interrupted match continues, which hides the whole menu. There is nothing to cancel any more.
  void Disable() override { isSearching_ = false; }

 protected:
  void RequestMatch() override {}
  void CancelMatch() override { onLeft.Invoke(); }
  PlayerData Opponent() const override;

 private:
  Friend friendData_;
};
