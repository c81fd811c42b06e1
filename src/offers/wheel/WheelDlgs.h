#pragma once
#include "engine/ui/Label.h"
#include "ui/panel/DlgPanel.h"

/// Spins for a festival's wheel: one, or five for less.
class SlotFestivalChoiceDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, leftTimeLabel)
  ACTIONS(DlgPanel, OnBuyOne, OnBuyFive)
  Ref<Label> leftTimeLabel;

  /// After the festival's end a short tip instead.
  void ShowIn(float duration) override;
  void Update(float dt) override;
  void OnBuyOne() { Buy(1, 20); }
  void OnBuyFive() { Buy(5, 90); }

 private:
  void Buy(int spins, int gems);
};

/// Where spins come from, what a turn takes, and what the bar does.
class SlotRuleDlgCtr : public DlgPanel {};
