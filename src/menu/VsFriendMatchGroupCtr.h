#pragma once
#include "core/base/Notice.h"
#include "menu/VSMatchGroupCtr.h"
#include "player/friends/FriendData.h"

/// The same for a friend's challenge: both have said yes, and the server seats them.
class VsFriendMatchGroupCtr : public VSMatchGroupCtr {
 public:
  FIELDS(VSMatchGroupCtr, cantPlay)
  ACTIONS(VSMatchGroupCtr, OnCancle)
  Ref<Node> cantPlay;

  static inline Notice<> onLeft;  ///< the player doesn't wait for the friend any longer
  void SetFriendData(const Friend& data) { friendData_ = data; }
  /// The friend's, while one waits for them.
  bool IsWaitingFor(const FriendData& who) const;
  /// They can't play after all. The wheel rolls on until the player leaves.
  void OnFriendRefused();

  void Create() override {}
  void ShowIn(float duration) override;
  void ForceHide() override;

 protected:
  void Ask() override {}
  void Quit() override { onLeft.Invoke(); }
  PlayerData Opponent() const override;

 private:
  Friend friendData_;
};
