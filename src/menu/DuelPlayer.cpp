/*
 * Fills the widgets with one player's data.
 */
#include "menu/DuelPlayer.h"

#include "data/records/PlayerData.h"
#include "ui/SpriteName.h"

void DuelPlayer::Show(const PlayerData& player) {
  avatar->UpdateUi(player);
  SpriteName::UpdateFlag(flag, player.region);
  name->setText(player.name);
  // A level of 0 or below stays blank.
  lv->setText(player.lv > 0 ? std::to_string(player.lv) : "");
}
