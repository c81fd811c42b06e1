#include "app/ShowAlone.h"

#include "app/Game.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "ui/host/UIMgr2D.h"

namespace {

/// Whom the screens tell of, while there is no login: the player in all the pictures.
void BeMarlowe() {
  PlayerData& player = GameData::Instance().playerData;
  player.name = "Marlowe";
  player.lv = 24;
  player.lv_progress = 0.62;
  player.coin = 1284500;
  player.gem = 365;
  player.cuePieceNum = 148;
  player.vipData = {.level = 2, .exp = 1240};
  player.videoData.nth = 2;
  player.other_data.dailyBouns_States = {2, 2, 1, 0, 0, 0, 0};
}

bool ShowDialog(std::string_view name) {
  instantiate("scene/Dialogs");
  return UIMgr2D::Instance().dlgPanelCtr->OpenSample(name) != nullptr;
}
}  // namespace

void SampleDialog::Start() {
  if (!ShowDialog(dialog)) throw std::runtime_error("no dialog " + dialog);
}

bool ShowAlone(const std::string& path) {
  if (!layoutExists(path)) return false;
  Node::create("GameMgr").add<Game>();
  BeMarlowe();
  const auto dialog = DlgPanelCtr::NameOf(path);
  return dialog.empty() ? showLayout(path, true) != nullptr : ShowDialog(dialog);
}
