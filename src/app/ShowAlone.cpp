#include "app/ShowAlone.h"

#include "app/Game.h"
#include "core/module/ModuleDef.h"
#include "core/module/ModuleManager.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "engine/play/Stage.h"
#include "engine/scene/Scenes.h"
#include "ui/host/UIMgr2D.h"

namespace {

/// Fills in the data of a sample player, because there is no login.
void LoadSamplePlayer() {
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
  player.id = "123456789";
  player.region = 73;
  player.league_lv = 2;
  player.exp = 6850;
  player.totalWinCoins = 4206000;
  player.statis_8ball = {.win = 812, .lose = 490, .winstreak = 14, .ballsPot = 9340, .tournamentWin = 21};
  player.statis_9ball = {.win = 204, .lose = 190, .winstreak = 2, .ballsPot = 1480};
  player.cue_id = 44;
  player.AvatarFrameId = 3;
  AssetData& assets = GameData::Instance().assetData;
  for (const int cue : {0, 1, 2, 3, 5, 8, 9, 12, 20, 31, 40, 44})
    assets.cues[AssetData::Key(cue)] = {
        .id = cue, .durability = 100, .use_times = 214, .win_times = 142, .level = 2};
  assets.avatarIds = {0, 1, 2};
  assets.avatarFrameIds = {0, 1, 2, 3};
  GameData::Instance().settingData.tutorialChangeAvatored2 = true;
  // As if the result of a match had arrived, which contains the player's credit.
  constexpr int kCredit = 160;
  ModuleManager::Instance().SendMessage(ModuleDef::CreditModule, "GetWinResponse", kCredit);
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
  // The modules belong to the previous layout, or to this layout before its file changed.
  ModuleManager::Instance().ReleaseAll();
  Node::create("GameMgr").add<Game>();
  LoadSamplePlayer();
  const auto dialog = DlgPanelCtr::NameOf(path);
  return dialog.empty() ? showLayout(path, /*withSamples=*/true) != nullptr : ShowDialog(dialog);
}
