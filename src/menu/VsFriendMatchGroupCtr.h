#pragma once
#include "menu/VSMatchGroupCtr.h"
#include "social/friends/FriendData.h"

/// The same for a friend's challenge: both have said yes, and the server seats them.
class VsFriendMatchGroupCtr : public VSMatchGroupCtr {
 public:
  FIELDS(VSMatchGroupCtr, cantPlay)
  ACTIONS(VSMatchGroupCtr, OnCancle)
  Ref<Node> cantPlay;

  void SetFriendData(const Friend& data) { friendData_ = data; }
  /// The friend's, while one waits for them.
  bool IsWaitingFor(const FriendData& who) const;
  /// They can't play after all. The wheel rolls on until the player leaves.
  void CantPlay();

  void Create() override {}
  void ShowIn(float duration) override;
  void ForceHide() override;

 protected:
  void Ask() override {}
  void Quit() override;
  PlayerData Opponent() const override;

 private:
  Friend friendData_;
};
