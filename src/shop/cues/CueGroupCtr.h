#pragma once
#include "shop/cues/CueItemCtr.h"
#include "ui/Tabs.h"

/// The cues of the shop: what can be bought in four tabs, what the player has in the fifth.
class CueGroupCtr : public Component {
 public:
  FIELDS(Component, tabs, list)
  Ref<Tabs> tabs;
  Ref<CueItemCtr> list;

  void Create() override;
  void Show();     ///< from the first tab
  void Refresh();  ///< the player's things have changed

  /// Puts a cue into the player's hand, in a running match at once.
  static void ChangeUsingCue(int cueId);

  static constexpr int kVictory = 1, kCollection = 2, kCountry = 3, kOwned = 4;  ///< tabs; 0 is the standard
  /// The ids of a tab's cues, from top to bottom.
  static std::vector<int> CuesOf(int tab);
};
