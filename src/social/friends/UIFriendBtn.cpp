/*
 * Shows on the menu's button how many friends are online, and counts again when the friends change
 * or the button is enabled.
 */
#include "social/friends/UIFriendBtn.h"

#include "data/GameData.h"
#include "data/NetData.h"
#include "player/friends/FriendMgr.h"

void UIFriendBtn::Create() {
  UIBadgeButton::Create();
  FriendMgr::Instance().onChanged.AddListener(*this, [this] { ShowOnlineNum(); });
}

void UIFriendBtn::Enable() {
  UIBadgeButton::Enable();
  ShowOnlineNum();
}

void UIFriendBtn::ShowOnlineNum() {
  const int num = GameData::Instance().netData.playOnOffline ? 0 : FriendMgr::Instance().OnlineNum();
  // At 0, also with `playOnOffline`, the number is hidden.
  online->setActive(num > 0);
  onlineNum->setText(std::to_string(num));
}
