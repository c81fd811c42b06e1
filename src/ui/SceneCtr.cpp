/*
 * Keeps the stack of open panels and remembers in `hidePanel` the one that is closing. Reads go
 * through `OpenPanels`, which first drops destroyed entries, so the top is a live panel. Adding a
 * panel ends the wait for the closing one.
 */
#include "ui/SceneCtr.h"

#include <algorithm>

std::vector<Ref<BasePanel>> SceneCtr::OpenPanels() const {
  std::erase_if(panels, [](auto& panel) { return !panel; });  // destroyed while open
  return panels;
}

bool SceneCtr::CanNextPanelShow() {
  BasePanel* top = CurPanel();
  return !top || top->CanNextPanelShow();
}

BasePanel* SceneCtr::CurPanel() const {
  const auto openPanels = OpenPanels();
  return openPanels.empty() ? nullptr : openPanels.back().get();
}

void SceneCtr::AddPanel(BasePanel* panel) {
  // Only the top is compared, so a panel lower down gets a second entry.
  if (!panel || CurPanel() == panel) return;
  panels.push_back(panel);
  hidePanel = nullptr;
}

BasePanel* SceneCtr::RemovePanel() {
  BasePanel* top = CurPanel();
  if (!top) return nullptr;
  panels.pop_back();
  hidePanel = top;
  return top;
}

bool SceneCtr::RemovePanel(BasePanel* panel) {
  const auto at = std::find(panels.begin(), panels.end(), panel);
  if (!panel || at == panels.end()) return false;
  panels.erase(at);
  return true;
}

bool SceneCtr::RemoveAllOf(BasePanel* panel) {
  bool wasOnStack = false;
  while (RemovePanel(panel)) wasOnStack = true;
  return wasOnStack;
}

size_t SceneCtr::PanelCount() const { return OpenPanels().size(); }

void SceneCtr::ClosePanel(BasePanel& panel) {
  // Removal comes before the panel is asked, so a refusal puts it back as a single entry on top.
  const bool wasOnStack = RemoveAllOf(&panel);
  if (panel.IOnBackHide())
    hidePanel = &panel;
  else if (wasOnStack)
    AddPanel(&panel);
}

void SceneCtr::ClearPanels() {
  for (auto& panel : OpenPanels()) panel->SetNotVisible();
  panels.clear();
  hidePanel = nullptr;
}

void SceneCtr::ClearAndHideAllPanel() {
  const auto openPanels = OpenPanels();
  // Emptied first, so that a panel which calls back while hiding finds no stack; the loop runs
  // over the copy.
  panels.clear();
  hidePanel = nullptr;
  for (auto& panel : openPanels)
    if (panel) panel->ForceHide();
}
