#pragma once
#include "ui/UIBadgeButton.h"

/// The menu's button for the friends, with a badge for news and the number of friends who are online.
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
