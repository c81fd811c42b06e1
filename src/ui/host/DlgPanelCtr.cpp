/*
 * Turns registered layouts into live dialogs and keeps the open ones stacked. Registration fills a
 * static table of rows, and a row's index is also the index of its instance in `dialogs_`, so rows
 * may only be appended, never removed or reordered. A request by class or by name is resolved to a
 * row, and `Load` creates the instance if there is none yet. Showing the dialog then triggers its
 * `onAppear`, through which `PutOnTop` reorders `open_` and assigns depths and layers.
 */
#include "ui/host/DlgPanelCtr.h"

#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"
#include "engine/tween/RealTime.h"
#include "engine/ui/Panel.h"
#include "ui/host/UIMgr2D.h"

namespace {
// Depths of the open dialogs: above the menu and the match, but below flying rewards and everything above
// those.
constexpr int kLowestDepth = 1000, kDepthsPerDialog = 40;
}  // namespace

DlgPanelCtr* DlgPanelCtr::Instance() {
  return UIMgr2D::Exists() ? UIMgr2D::Instance().dlgPanelCtr.get() : nullptr;
}

void DlgPanelCtr::Create() { node().add<RealTime>(); }  // dialogs also work while a match is paused

// ---- the list of dialogs

std::string_view DlgPanelCtr::Row::Name() const {
  // The result points into `layout`, so it must not be kept while rows are still being added.
  // "/menu/Profile" gives "Profile".
  return std::string_view(layout).substr(layout.rfind('/') + 1);  // npos + 1 is 0
}

// "/menu/Profile" becomes "menu/Profile", and "GemDlg" becomes "Brenn/GemDlg".
std::string DlgPanelCtr::Row::Path() const {
  return layout.starts_with('/') ? layout.substr(1) : "Brenn/" + layout;
}

std::vector<DlgPanelCtr::Row>& DlgPanelCtr::Rows() {
  // Created on first use, so registration doesn't depend on the order in which static objects are
  // initialised, and never destroyed.
  static std::vector<Row>& rows = *new std::vector<Row>;
  return rows;
}

// A row is a duplicate only if both class and layout match, so one class can have several layouts.
// The first registration wins, including its `back`.
void DlgPanelCtr::AddRow(Row row) {
  for (auto& existing : Rows())
    if (existing.type == row.type && existing.layout == row.layout)
      return;  // start-up functions run again in tests
  Rows().push_back(std::move(row));
}

// With an empty `layout`, every row of the class gets its own copy of the function. Throws if no
// row matches, so `Add` has to run before `SetSample`.
void DlgPanelCtr::AddSample(std::type_index type, std::string_view layout,
                            std::function<void(DoTweenAnimationPanel&)> openSample) {
  bool found = false;
  for (auto& row : Rows()) {
    if (row.type != type || !(layout.empty() || row.Name() == layout)) continue;
    row.openSample = openSample;
    found = true;
  }
  if (!found) throw std::logic_error(std::string("add the dialog first: ") + type.name());
}

// Continues after the first match to detect ambiguity: for a class with two layouts, an empty
// `layout` throws instead of picking one of them.
size_t DlgPanelCtr::RowOf(std::type_index type, std::string_view layout) {
  const auto& rows = Rows();
  size_t found = rows.size();
  for (size_t i = 0; i < rows.size(); ++i) {
    if (rows[i].type != type || !(layout.empty() || rows[i].Name() == layout)) continue;
    if (found < rows.size())
      throw std::logic_error("several layouts: " + rows[found].layout + " or " + rows[i].layout + "?");
    found = i;
  }
  return found;
}

std::string_view DlgPanelCtr::NameOf(std::string_view layoutPath) {
  for (const Row& row : Rows())
    if (row.Path() == layoutPath) return row.Name();
  return {};
}

std::vector<std::string_view> DlgPanelCtr::Names() {
  std::vector<std::string_view> names;
  for (const Row& row : Rows()) names.push_back(row.Name());
  return names;
}

// Only the name counts here, not the class: if two rows share a name, the first one registered is
// opened.
DoTweenAnimationPanel* DlgPanelCtr::OpenSample(std::string_view name) {
  const auto& rows = Rows();
  for (size_t i = 0; i < rows.size(); ++i) {
    if (rows[i].Name() != name) continue;
    DoTweenAnimationPanel* dialog = Load(i);
    if (!dialog) return nullptr;
    if (rows[i].openSample)
      rows[i].openSample(*dialog);
    else
      dialog->ShowIn(/*duration=*/0.5f);
    return dialog;
  }
  return nullptr;
}

// ---- the dialogs

DoTweenAnimationPanel* DlgPanelCtr::Find(std::type_index type, std::string_view layout, bool load) {
  const size_t row = RowOf(type, layout);
  // `dialogs_` grows only in `Load`, so it can be shorter than the table; a row beyond its end has
  // not been loaded.
  if (row < Rows().size()) return load ? Load(row) : row < dialogs_.size() ? dialogs_[row].get() : nullptr;
  logLine(LogLevel::Error, "DlgPanelCtr",
          std::string("no such dialog: ") + type.name() + " " + std::string(layout));
  return nullptr;
}

DoTweenAnimationPanel* DlgPanelCtr::Load(size_t at) {
  // Makes room for rows that were registered since the last load; existing entries keep their
  // index.
  dialogs_.resize(Rows().size());
  if (dialogs_[at]) return dialogs_[at].get();
  const Row& row = Rows()[at];
  // Created inactive, so that loading alone doesn't put the dialog on the screen.
  Node* created = instantiate(row.Path(), &node(), /*active=*/false);
  DoTweenAnimationPanel* dialog = created ? row.findDialog(*created) : nullptr;
  if (!dialog) {
    logLine(LogLevel::Error, "DlgPanelCtr",
            row.layout + (created ? " has no component of the dialog's class" : "not found!!"));
    if (created) created->destroy();
    return nullptr;
  }
  created->setLayer(layerNumber("Slot3DUI"));
  created->getOrAdd<Panel>().above = 0;  // otherwise the panel ignores the `depth` that PutOnTop sets
  // Stored before the `InitView` calls, so a part that asks for this dialog there gets this
  // instance instead of loading a second one.
  dialogs_[at] = dialog;
  dialog->onAppear = [this, dialog] { PutOnTop(*dialog); };
  for (auto* view : created->allBelow<RootView>()) tryCall("DlgPanelCtr", [&] { view->InitView(); });
  return dialogs_[at].get();
}

void DlgPanelCtr::PutOnTop(DoTweenAnimationPanel& dialog) {
  // Drops closed and destroyed dialogs, and the dialog itself, so that it isn't listed twice when
  // it appears again. If A, B and C are open and A reappears, the order becomes B, C, A with
  // depths 1000, 1040 and 1080.
  std::erase_if(open_,
                [&](auto& other) { return !other || other == &dialog || !other->node().activeSelf(); });
  open_.push_back(&dialog);
  int depth = kLowestDepth;
  for (auto& open : open_) {
    open->node().get<Panel>()->depth = depth;
    depth += kDepthsPerDialog;
  }
  // Dialogs below a dialog with 3D objects must be drawn before its cameras.
  bool isBelow = false;
  // Goes from the top down and sets `isBelow` only after a dialog got its layer, so the dialog
  // with cameras stays in "Slot3DUI". With A, B, C from below and cameras in B, only A moves to
  // "BelowScene".
  for (auto open = open_.rbegin(); open != open_.rend(); ++open) {
    (*open)->node().setLayer(layerNumber(isBelow ? "BelowScene" : "Slot3DUI"));
    isBelow = isBelow || (*open)->HasCameras();
  }
}

void DlgPanelCtr::InitView() { node().setLayer(layerNumber("Slot3DUI")); }

void DlgPanelCtr::UpdateUI_Out() {
  // Uses a copy of the list, because a `Refresh` may open another dialog.
  for (const auto& dialog : std::vector(open_))
    if (dialog && dialog->M_IsVisible()) tryCall("DlgPanelCtr", [&] { dialog->Refresh(); });
}

bool DlgPanelCtr::CanOnBack() const {
  const auto& rows = Rows();
  for (size_t i = 0; i < dialogs_.size(); ++i)
    if (rows[i].back == BackKey::Ignored && dialogs_[i] && dialogs_[i]->M_IsVisible()) return false;
  return true;
}

void DlgPanelCtr::SetAllDlgNotVisible() {
  for (auto& dialog : dialogs_)
    if (dialog) dialog->SetNotVisible();
}

void DlgPanelCtr::HideAtOnce() {
  // Iterates over a copy, because loading a dialog during a `ForceHide` could resize `dialogs_`.
  for (const auto& dialog : std::vector(dialogs_))
    if (dialog) dialog->ForceHide();
}

void DlgPanelCtr::DestroyDlg(DoTweenAnimationPanel* dialog) {
  if (dialog) dialog->node().destroy();
}
