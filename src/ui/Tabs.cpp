#include "ui/Tabs.h"

#include <algorithm>

#include "ui/panel/BasePanel.h"

void Tabs::Create() {
  for (size_t i = 0; i < tabs.size(); ++i)
    tabs[i]->onChange.connect(*this, [this, i](bool on) {
      if (on) Open(int(i));
    });
}

void Tabs::Open(int tab) {
  current_ = std::clamp(tab, 0, int(tabs.size()) - 1);
  for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->set(int(i) == current_, /*notify=*/false);
  ShowCurrentPage();
  onTab(current_);
}

/// Shows the page of the selected tab, and hides the other pages.
void Tabs::ShowCurrentPage() {
  for (size_t i = 0; i < pages.size(); ++i)
    if (int(i) == current_)
      ShowAsInLayout(*pages[i]);
    else
      pages[i]->setActive(false);
}
