#pragma once
#include "engine/ui/Controls.h"
#include "player/friends/FriendData.h"
#include "player/friends/PlayerInfo.h"
#include "ui/avatar/AvatarCtr.h"

/// Avatar, name and level of another player.
class PlayerCard : public Component {
 public:
  FIELDS(Component, avatar, title, lv)
  Ref<AvatarCtr> avatar;
  Ref<Label> title;
  Maybe<Label> lv;

  void Show(const FriendData& player);
  void Show(const PlayerInfo& player);
  void SetDimmed(bool isDimmed);  ///< darkens the avatar, as for a friend who is offline
};
