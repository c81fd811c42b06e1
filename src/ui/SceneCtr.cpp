#include "ui/SceneCtr.h"

#include <algorithm>

std::vector<Ref<BasePanel>> SceneCtr::Live() const {
  std::erase_if(panels, [](auto& panel) { return !panel; });  // destroyed while open
  return panels;
}

bool SceneCtr::CanNextPanelShow() {
  BasePanel* top = CurPanel();
  return !top || top->CanNextPanelShow();
}

BasePanel* SceneCtr::CurPanel() const {
  const auto live = Live();
  return live.empty() ? nullptr : live.back().get();
}

void SceneCtr::AddPanel(BasePanel* panel) {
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

size_t SceneCtr::PanelCount() const { return Live().size(); }

void SceneCtr::ClosePanel(BasePanel& panel) {
  const bool open = RemovePanel(&panel);
  if (panel.IOnBackHide())
    hidePanel = &panel;
  else if (open)
    AddPanel(&panel);
}

void SceneCtr::ClearPanels() {
  for (auto& panel : Live()) panel->SetNotVisible();
  panels.clear();
  hidePanel = nullptr;
}

void SceneCtr::ClearAndHideAllPanel() {
  const auto open = Live();
  panels.clear();
  hidePanel = nullptr;
  for (auto& panel : open)
    if (panel) panel->ForceHide();
}
