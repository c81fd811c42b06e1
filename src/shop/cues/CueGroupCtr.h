#pragma once
#include "shop/cues/CueItemCtr.h"
#include "ui/Tabs.h"

/// The cues of the shop: four tabs with the cues that players can get, and a fifth with the cues that this
/// player has.
class CueGroupCtr : public Component {
 public:
  FIELDS(Component, tabs, list)
  Ref<Tabs> tabs;
  Ref<CueItemCtr> list;

  void Create() override;
  void Show();     ///< opens the first tab
  void Refresh();  ///< call when the player's possessions have changed

  /// Makes this cue the player's current cue, at once also in a running match.
  static void ChangeUsingCue(int cueId);

  static constexpr int kStandard = 0, kVictory = 1, kCollection = 2, kCountry = 3, kOwned = 4;  ///< tabs
  /// Returns the ids of the cues in a tab, from top to bottom.
  static std::vector<int> CuesOf(int tab);
};
