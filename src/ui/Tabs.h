#pragma once
#include <vector>

#include "engine/ui/Controls.h"

/// A row of toggles (`common/Tab`), and one page for each. Call `Open` when the screen opens.
class Tabs : public Component {
 public:
  FIELDS(Component, tabs, pages)
  std::vector<Ref<Toggle>> tabs;
  /// In the order of the tabs; fewer, or none, when `onTab` fills one page anew.
  std::vector<Ref<Node>> pages;
  Signal<int> onTab;  ///< whenever another one shows, and at each `Open`

  /// Shows the first one, or the one asked for.
  void Open(int tab = 0);
  int Current() const { return current_; }

  void Create() override;
  void Enable() override { Turn(); }  // whoever shows a dialog revives all its pages

 private:
  void Turn();
  int current_ = 0;
};
