/*
 * Passes events such as login, refresh and logout on to the parts of the interface. There is no
 * list of parts to maintain: each event searches the node tree again and sorts what it finds by
 * `InitOrder`. Every part gets its own `tryCall`.
 */
#include "ui/host/UIMgr2D.h"

#include <algorithm>

#include "data/GameData.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
Ref<UIMgr2D>& slot() {
  // Never destroyed, so that it can still be used while the process ends.
  static Ref<UIMgr2D>& slot = *new Ref<UIMgr2D>;
  return slot;
}

// Adds a node's own views before those of its children, and doesn't check whether nodes are
// active.
void collectViews(const Node& node, std::vector<RootView*>& into) {
  for (auto& component : node.components())
    if (auto* view = dynamic_cast<RootView*>(component.get())) into.push_back(view);
  for (auto& child : node.children()) collectViews(*child, into);
}
}  // namespace

// Needs a `UIMgr2D` whose `Create` has run; check `Exists` first where that isn't certain.
UIMgr2D& UIMgr2D::Instance() { return *slot(); }
bool UIMgr2D::Exists() { return bool(slot()); }

void UIMgr2D::Create() {
  if (slot()) return node().destroy();  // only the first UIMgr2D stays
  slot() = this;
  GameData::onReloaded.AddListener(*this, [this] { UpdateUI_Out(); });
}

std::vector<RootView*> UIMgr2D::Views() const {
  std::vector<RootView*> views;
  collectViews(node(), views);
  // The sort must be stable: many parts share the default number 6, and they keep their order in
  // the tree.
  std::stable_sort(views.begin(), views.end(),
                   [](auto* a, auto* b) { return a->InitOrder() < b->InitOrder(); });
  return views;
}

void UIMgr2D::Init() {
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->InitView(); });
}
void UIMgr2D::ReInit() {
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->ReInit(); });
}
void UIMgr2D::Release() {
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->ReleaseView(); });
}
void UIMgr2D::UpdateUI_Menu() {
  for (RootView* view : Views())
    if (view->IsRefreshedWithMenu()) tryCall("UIMgr2D", [&] { view->UpdateUI_Out(); });
}
void UIMgr2D::UpdateUI_Out() {
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->UpdateUI_Out(); });
}
void UIMgr2D::HideAllViews() {
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->HideAtOnce(); });
}

bool UIMgr2D::CanOnBack() const {
  for (RootView* view : Views())
    if (!dynamic_cast<DlgPanelCtr*>(view) && !view->CanOnBack()) return false;
  return true;
}

// Counts the covering screens, so each call with true needs exactly one with false. With two
// screens the count goes 0, 1, 2, 1, 0, and the views are told only at the first and the last
// step.
void UIMgr2D::SetCovered(bool isCovered) {
  const bool wasCovered = coveringScreenCount_ > 0;
  coveringScreenCount_ += isCovered ? 1 : -1;
  const bool isNowCovered = coveringScreenCount_ > 0;
  if (isNowCovered == wasCovered) return;
  for (RootView* view : Views()) tryCall("UIMgr2D", [&] { view->OnCovered(isNowCovered); });
}

void UIMgr2D::SetTouchesBlocked(bool blocked) {
  if (eventShieldPanel) SetItemVisible(eventShieldPanel.get(), blocked);
}
