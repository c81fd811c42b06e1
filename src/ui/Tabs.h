#pragma once
#include <vector>

#include "engine/ui/Controls.h"

/// A row of toggles (`common/Tab`), and one page for each. Call `Open` when the screen opens.
class Tabs : public Component {
 public:
  FIELDS(Component, tabs, pages)
  std::vector<Ref<Toggle>> tabs;
  /// In the order of the tabs. There may be fewer pages, or none, if `onTab` fills a shared page.
  std::vector<Ref<Node>> pages;
  Signal<int> onTab;  ///< called when the player selects a tab, and by each `Open`

  /// Selects a tab and shows its page.
  void Open(int tab = 0);
  int Current() const { return current_; }

  void Create() override;
  void Enable() override { ShowCurrentPage(); }  // showing a dialog activates all its pages

 private:
  void ShowCurrentPage();
  int current_ = 0;  // index of the selected tab
};
