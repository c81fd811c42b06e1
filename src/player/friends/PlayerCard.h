#pragma once
#include "engine/ui/Controls.h"
#include "player/friends/FriendData.h"
#include "player/friends/PlayerInfo.h"
#include "ui/avatar/AvatarCtr.h"

/// Face, name and level of somebody else, in a row or on a strip.
class PlayerCard : public Component {
 public:
  FIELDS(Component, avatar, title, lv)
  Ref<AvatarCtr> avatar;
  Ref<Label> title;
  Maybe<Label> lv;

  void Show(const FriendData& who);
  void Show(const PlayerInfo& who);
  void Dim(bool away);  ///< the face of who is not here
};
