#pragma once
#include "engine/ui/Label.h"
#include "ui/avatar/AvatarCtr.h"

class PlayerData;

/// Shows a player of a match: face, flag, name and level.
class DuelPlayer : public Component {
 public:
  FIELDS(Component, avatar, flag, name, lv)
  Ref<AvatarCtr> avatar;
  Ref<Sprite> flag;
  Ref<Label> name, lv;

  void Show(const PlayerData& player);
};
