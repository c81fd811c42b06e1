#include "ui/host/DlgPanelCtr.h"

#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"

std::vector<DlgPanelCtr::Row>& DlgPanelCtr::Rows() {
  static std::vector<Row>& rows = *new std::vector<Row>;
  return rows;
}

void DlgPanelCtr::AddRow(Row row) {
  for (auto& known : Rows())
    if (known.type == row.type) return;  // start-up functions may run again in tests
  Rows().push_back(std::move(row));
}

DlgPanelCtr::Row& DlgPanelCtr::RowOf(std::type_index type) {
  for (auto& row : Rows())
    if (row.type == type) return row;
  throw std::logic_error(std::string("add the dialog first: ") + type.name());
}

bool DlgPanelCtr::OpenSample(std::string_view name) {
  for (const Row& row : Rows()) {
    if (row.layout.substr(row.layout.rfind('/') + 1) != name) continue;  // npos + 1 is 0
    DoTweenAnimationPanel* dialog = Find(row.type, true);
    if (!dialog) return false;
    row.sample ? row.sample(*dialog) : dialog->ShowIn(0.5f);
    return true;
  }
  return false;
}

Node& DlgPanelCtr::DepthPanel(int depth) {
  if (depth == 0) return node();
  const std::string name = "panel" + std::to_string(depth);
  if (Node* panel = node().find(name)) return *panel;
  Node& panel = Node::create(name, &node());
  panel.add<Panel>().depth = depth;
  return panel;
}

DoTweenAnimationPanel* DlgPanelCtr::Find(std::type_index type, bool load) {
  const auto& rows = Rows();
  dialogs_.resize(rows.size());
  for (size_t i = 0; i < rows.size(); ++i) {
    const Row& row = rows[i];
    if (row.type != type) continue;
    if (dialogs_[i] || !load) return dialogs_[i].get();
    Node* made = instantiate("Brenn/" + row.layout, &DepthPanel(row.depth), false);
    DoTweenAnimationPanel* dialog = made ? row.pick(*made) : nullptr;
    if (!dialog) {
      logLine(LogLevel::Error, "DlgPanelCtr",
              row.layout + (made ? " has no dialog of its class" : "not found!!"));
      if (made) made->destroy();
      return nullptr;
    }
    made->setLayer(layerNumber("Slot3DUI"));
    dialogs_[i] = dialog;
    return dialog;
  }
  logLine(LogLevel::Error, "DlgPanelCtr", std::string("no such dialog: ") + type.name());
  return nullptr;
}

void DlgPanelCtr::InitView() { node().setLayer(layerNumber("Slot3DUI")); }

bool DlgPanelCtr::CanOnBack() const {
  const auto& rows = Rows();
  for (size_t i = 0; i < dialogs_.size(); ++i)
    if (rows[i].blocksBack && dialogs_[i] && dialogs_[i]->M_IsVisible()) return false;
  return true;
}

void DlgPanelCtr::SetAllDlgNotVisible() {
  for (auto& dialog : dialogs_)
    if (dialog) dialog->SetNotVisible();
}

void DlgPanelCtr::HideForMenu() {
  for (auto& dialog : dialogs_)
    if (dialog) dialog->ForceHide();
}

void DlgPanelCtr::DestroyDlg(DoTweenAnimationPanel* dialog) {
  if (dialog) dialog->node().destroy();
}
