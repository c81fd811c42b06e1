#pragma once
#include "ui/UIBadgeButton.h"

/// The menu's way to the friends: at its corner what is new, and a green light with how many are here.
class UIFriendBtn : public UIBadgeButton {
 public:
  FIELDS(UIBadgeButton, online, onlineNum)
  Ref<Node> online;
  Ref<Label> onlineNum;

  void Create() override;
  void Enable() override;

 private:
  void ShowOnlineNum();
};
