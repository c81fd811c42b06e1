#pragma once
#include "data/records/AssetData.h"
#include "engine/ui/Label.h"
#include "shop/cues/CueItem.h"
#include "ui/list/RowList.h"
#include "ui/panel/DlgPanel.h"

/// A cue of somebody else's: the shop's card with their level of it, and how they do with it.
class OwnedCueItem : public Component {
 public:
  FIELDS(Component, card, times, wins)
  Ref<CueItem> card;
  Ref<Label> times, wins;
  void UpdateUI(const DD_Cue& owned, bool inUse);
};

/// All cues of a player. Those that one likes can be bought here too.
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
  std::vector<DD_Cue> cues_;  ///< the one in use first, then from the best class down
  int cueInUse_ = -1;
};
