#include "menu/DuelPlayer.h"

#include "data/records/PlayerData.h"
#include "data/tables/play/CountryData.h"

void DuelPlayer::Show(const PlayerData& player) {
  avatar->UpdateUi(player);
  const std::string country = CountryData::GetIconNameById(player.region);
  flag->setSprite("flags:" + (country.empty() ? "Flag_Other" : country));
  name->setText(player.name);
  lv->setText(player.lv > 0 ? std::to_string(player.lv) : "");
}
