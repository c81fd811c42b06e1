#include "ui/list/UIBetterGrid.h"

#include <algorithm>

#include "engine/input/Touch.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"

void UIBetterGrid::Create() {
  if (auto* list = node().above<ScrollView>()) list->boundsIncludeInactive = true;
}

void UIBetterGrid::SortAlphabetically() {
  if (!order) order = [](const Node& a, const Node& b) { return a.name() < b.name(); };
  layOut();
}

void UIBetterGrid::WrapContent() {
  const Panel* panel = node().above<Panel>();
  if (!cullContent || !panel) return;
  const auto corners = panel->worldCorners();
  const int axis = vertical ? 1 : 0;
  // The view, and one more row at each end.
  const float low = node().toLocal(corners[0])[axis] - cell[axis],
              high = node().toLocal(corners[2])[axis] + cell[axis];
  for (auto& row : node().children()) {
    const float position = row->position()[axis];
    const bool isNear = low < position && position < high;
    // The finger on a pressed row scrolls the list, so the row has to stay.
    if (row->activeSelf() == isNear || (!isNear && touch().isPressedWithin(*row))) continue;
    row->setActive(isNear);  // only the row itself: nodes that are hidden in it stay hidden
  }
}

void UIBetterGrid::ScrollToBottom(bool immediate) {
  const auto& rows = node().children();
  const auto last = std::min_element(rows.begin(), rows.end(), [this](auto& a, auto& b) {
    return vertical ? a->position().y < b->position().y : a->position().x > b->position().x;
  });
  if (auto* list = node().above<ScrollView>(); list && last != rows.end()) list->centerOn(**last, immediate);
}
