#include "shop/cues/CueGroupCtr.h"

#include <algorithm>
#include <utility>

#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "net/NetMgr.h"
#include "ui/GameState.h"
#include "ui/host/UIMgr2D.h"

namespace {
int TabOf(const CueData& cue) {
  switch (cue.m_Type) {
    case CueData::TYPE_STANDARD:
    case CueData::TYPE_GEM:
      return CueGroupCtr::kStandard;
    case CueData::TYPE_VICTORY:
      return CueGroupCtr::kVictory;
    case CueData::TYPE_BOX:
      return CueGroupCtr::kCollection;
    case CueData::TYPE_COUNTRY:
      return CueGroupCtr::kCountry;
    default:
      return -1;  // a cue from a festival is only in the tab with the player's cues
  }
}
}  // namespace

std::vector<int> CueGroupCtr::CuesOf(int tab) {
  const GameData& data = GameData::Instance();
  std::vector<int> cues;
  for (const CueData& cue : CueData::Datas())
    if (tab == kOwned ? data.assetData.IsOwnCue(cue) : TabOf(cue) == tab) cues.push_back(cue.m_Id);
  // In these tabs the best cues come first. In the data table, most of them come last.
  if (tab == kOwned || tab == kCollection) std::reverse(cues.begin(), cues.end());
  if (tab == kOwned)  // the cue in use comes before all others
    std::stable_partition(cues.begin(), cues.end(), [&](int id) { return id == data.playerData.cue_id; });
  return cues;
}

void CueGroupCtr::Create() {
  tabs->onTab.connect(*this, [this](int tab) {
    // In the other tabs, a turned card shows its front again only after a touch on a card.
    list->outsideTouchShowsFront = tab == kStandard;
    list->Show(CuesOf(tab));
  });
}

void CueGroupCtr::Show() { tabs->Open(); }
void CueGroupCtr::Refresh() {
  auto cues = CuesOf(tabs->Current());
  // If the tab has the same cues as before, the cards keep their order, so that no card moves under the
  // player's finger. The cues change when the player gets a cue, or when a new data table arrives.
  std::ranges::is_permutation(cues, list->Cues()) ? list->Refresh() : list->Show(std::move(cues));
}

void CueGroupCtr::ChangeUsingCue(int cueId) {
  PoolData& match = GameData::Instance().poolData;
  const bool inMatch = GameState::Instance().M_SceneState == SceneState::PLAY;
  // An offline opponent always uses a cue of the player: from now on, the player's previous cue.
  if (inMatch && !match.isNetVs) match.UpdateLocalOppoData();
  GameData::Instance().playerData.cue_id = cueId;
  NetMgr::Instance().ChangeCue(cueId);
  PlayerData::onCueChanged.Invoke();
  if (UIMgr2D::Exists()) UIMgr2D::Instance().UpdateUI_Out();
}
