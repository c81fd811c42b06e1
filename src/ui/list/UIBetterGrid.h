#pragma once
#include "engine/ui/Controls.h"

/// A grid for long lists: only the rows near the view are active. In `common/ScrollList`, use this
/// class instead of `Grid` for such a list. Call `SortAlphabetically` after adding or removing rows.
class UIBetterGrid : public Grid {
 public:
  FIELDS(Grid, cullContent)
  bool cullContent = true;

  UIBetterGrid() {
    hideInactive = false;  // rows outside the view are inactive, but take space
    vertical = true;
  }
  /// Sorts the rows with the function `Grid::order`. If it isn't set, sorts them by the names of their nodes.
  void SortAlphabetically();
  void ScrollToBottom(bool immediate);

  void Create() override;
  void LateUpdate(float) override { WrapContent(); }

 private:
  void WrapContent();
};
