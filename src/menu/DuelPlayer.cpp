#include "menu/DuelPlayer.h"

#include "data/records/PlayerData.h"
#include "data/tables/play/CountryData.h"

void DuelPlayer::Show(const PlayerData& player) {
  avatar->UpdateUi(player);
  const std::string country = CountryData::GetIconNameById(player.region);
  SetItemVisible(flag, !country.empty());
  if (!country.empty()) flag->setSprite("flags:" + country);
  name->setText(player.name);
  lv->setText(player.lv > 0 ? std::to_string(player.lv) : "");
}
