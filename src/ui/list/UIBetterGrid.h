#pragma once
#include "engine/ui/Controls.h"

/// The rows of a long list: one line of them, and only those near the view are switched on. Takes the grid's
/// place in `common/ScrollList`. Call `SortAlphabetically` after rows have come or gone; with an `order` of
/// your own it follows that.
class UIBetterGrid : public Grid {
 public:
  FIELDS(Grid, cullContent)
  bool cullContent = true;

  UIBetterGrid() {
    hideInactive = false;  // those out of view count, too
    vertical = true;
  }
  /// By `order`, else by the nodes' names.
  void SortAlphabetically();
  void ScrollToBottom(bool immediate);

  void Create() override;
  void LateUpdate(float) override { WrapContent(); }

 private:
  void WrapContent();
};
