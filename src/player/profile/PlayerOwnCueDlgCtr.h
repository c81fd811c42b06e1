#pragma once
#include "data/records/AssetData.h"
#include "engine/ui/Label.h"
#include "shop/cues/CueItem.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// A cue of another player: the shop's card, but with that player's cue level and results.
class OwnedCueItem : public Component {
 public:
  FIELDS(Component, card, times, wins)
  Ref<CueItem> card;
  Ref<Label> times, wins;
  void UpdateUI(const DD_Cue& owned, bool inUse);
};

/// Lists all cues of another player. Outside a match, the player can buy those that are for sale.
class PlayerOwnCueDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, list)
  Ref<Label> title;
  Ref<RowList> list;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, const std::string& playerName, const AssetData& assets, int cueInUse);
  void Refresh() override { list->Refresh(); }

 protected:
  void Init() override;

 private:
  std::string playerName_;
  std::vector<DD_Cue> cues_;  ///< the cue in use first, then by class and id, the highest first
  int cueInUse_ = -1;
};
