/*
 * Shows the profile of this player, of the opponent or of someone else. `shownPlayer_` selects the
 * record in the game data and is also the type of the request, so it must be set before `Init`
 * runs. `Init` sends the request, and the matching answer leads to `OverLoadData`, which builds
 * the body the first time and afterwards only updates it. The values are read from the game data
 * and not from the answer, so the record there must be up to date by then.
 */
#include "player/profile/PlayerInfDlgCtr.h"

#include <fmt/format.h>

#include "core/module/GlobalEvent.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "engine/ui/UiTweens.h"
#include "net/NetMgr.h"
#include "player/friends/FriendMgr.h"
#include "player/profile/PlayerOwnCueDlgCtr.h"
#include "proto/player.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"

void PlayerInfDlgCtr::Open(const std::string& id, const std::string& name) {
  NetData& net = GameData::Instance().netData;
  // Emptied first, so that the values of the player shown before can't appear under the new name.
  // The id is needed for the request and for recognizing its answer.
  net.otherPlayerData = {};
  net.otherPlayerAssetData = {};
  net.otherPlayerData.id = id;
  net.otherPlayerData.name = name;
  Open(ShownPlayer::Other);
}

void PlayerInfDlgCtr::Open(ShownPlayer shownPlayer) {
  if (GameMgr::CanNextPanelShow()) DlgPanelCtr::Open<PlayerInfDlgCtr>(0.5f, shownPlayer);
}

const PlayerData& PlayerInfDlgCtr::Player() const {
  const GameData& data = GameData::Instance();
  return shownPlayer_ == ShownPlayer::Self       ? data.playerData
         : shownPlayer_ == ShownPlayer::Opponent ? data.poolData.GetOppoData()
                                                 : data.netData.otherPlayerData;
}

void PlayerInfDlgCtr::Create() {
  DlgPanel::Create();
  addFriend->onClick.connect(*this, [this] { AddFriend(); });
  allCues->onClick.connect(*this, [this] {
    // Can use the other player's assets without a check, because `Refresh` hides this button in
    // the player's own profile.
    DlgPanelCtr::Open<PlayerOwnCueDlgCtr>(0.5f, Player().name,
                                          GameData::Instance().netData.otherPlayerAssetData, Player().cue_id);
  });
  NetMgr::Instance().messages.On<CCGetPlayerDataResponse>(*this, [this](auto& answer) {
    // Drops a late answer to an earlier request, for example if the player has closed one profile
    // and opened another in the meantime.
    if (M_IsVisible() && answer.type() == int(shownPlayer_) && answer.player().id() == Player().id)
      OverLoadData();
  });
  // If the connection was lost, the request was lost with it.
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] {
    // The player's own profile counts as loaded at once, so it isn't requested again here.
    if (M_IsVisible() && !isLoaded_) StartLoadData();
  });
}

void PlayerInfDlgCtr::ShowIn(float duration, ShownPlayer shownPlayer) {
  shownPlayer_ = shownPlayer;
  ShowIn(duration);
}

void PlayerInfDlgCtr::Init() {
  title->setText(Player().name);
  StartLoadData();
}

void PlayerInfDlgCtr::StartLoadData() {
  isLoaded_ = false;
  loading->setActive(true);
  body->node().setActive(false);
  if (shownPlayer_ == ShownPlayer::Self) OverLoadData();  // shows the stored record until the answer arrives
  NetMgr::Instance().GetPlayerData(Player().id, int(shownPlayer_), Player().name);
}

void PlayerInfDlgCtr::OverLoadData() {
  const GameData& data = GameData::Instance();
  // This player's profile is shown before the answer arrives. Then the answer only updates the values.
  if (isLoaded_) return body->UpdateUI();
  // Must be set before `Refresh` is called below, which keeps both buttons hidden until the
  // profile is loaded.
  isLoaded_ = true;
  loading->setActive(false);
  ShowAsInLayout(body->node());
  body->Show(Player(),
             shownPlayer_ == ShownPlayer::Self ? data.assetData : data.netData.otherPlayerAssetData);
  Widget& all = *body->node().get<Widget>();
  tween(*this, alpha(all), 1.0f, 0.25f).from(0.0f);
  Refresh();
}

void PlayerInfDlgCtr::Refresh() {
  const PlayerData& player = Player();
  // Compares the ids instead of `shownPlayer_`, because the player's own id can also be opened as
  // `ShownPlayer::Other`.
  const bool isSelf = player.id == GameData::Instance().playerData.id;
  addFriend->node().setActive(isLoaded_ && !isSelf && player.AllowAddAsFriend &&
                              !FriendMgr::Instance().IsFriendOrRequestedAdd(player.id));
  const AssetData& assets = GameData::Instance().netData.otherPlayerAssetData;
  allCues->node().setActive(isLoaded_ && !isSelf && assets.CueCount() > 0);
  allCuesLabel->setText(assets.CueCount() == 1   ? "The only cue"
                        : assets.CueCount() == 2 ? "Both cues"
                                                 : fmt::format("All {} cues", assets.CueCount()));
}

void PlayerInfDlgCtr::AddFriend() {
  FriendMgr::Instance().AddFriend(Player().id, FriendMgr::kFromProfile);
  // Hidden at once, so that a second tap can't ask for the same friend again.
  addFriend->node().setActive(false);
}
