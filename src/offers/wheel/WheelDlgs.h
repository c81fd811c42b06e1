#pragma once
#include "engine/ui/Label.h"
#include "ui/panel/DlgPanel.h"

/// Sells spins for a festival's wheel: a single spin, or five spins at a lower price each.
class SlotFestivalChoiceDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, leftTimeLabel)
  ACTIONS(DlgPanel, OnBuyOne, OnBuyFive)
  Ref<Label> leftTimeLabel;

  /// Shows only a short message if the festival is over.
  void ShowIn(float duration) override;
  void Update(float dt) override;
  void OnBuyOne() { Buy(/*spins=*/1, /*gems=*/20); }
  void OnBuyFive() { Buy(/*spins=*/5, /*gems=*/90); }

 private:
  void Buy(int spins, int gems);
};

/// Explains where free spins come from, what a paid spin costs, and why free spins fill a bar.
class SlotRuleDlgCtr : public DlgPanel {};
