#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/scene/Node.h"
#include "ui/host/RootView.h"
#include "ui/panel/DlgPanel.h"

/// Owns the client's dialogs: one of each, found in the scene or loaded on first use under a panel of fixed
/// depth.
///   UIMgr2D::Instance().dlgPanelCtr->get<SettingDlgCtr>()->ShowIn(0.5f);   // a show puts it on the stack
///   itself
class DlgPanelCtr : public Component, public RootView {
 public:
  /// One line for each dialog class, called by its folder's start-up function. `layout` is its path below
  /// "Brenn/"; `depth` one of 345, 351, 355, 370, 375, 400, 410, 420, 2000, or 0 for the host itself. While a
  /// dialog that `blocksBack` is open, the back key does nothing.
  template <class T>
  static void Add(std::string_view layout, int depth, bool blocksBack = false) {
    AddRow({typeid(T),
            std::string(layout),
            depth,
            blocksBack,
            [](Node& node) -> DoTweenAnimationPanel* { return node.get<T>(); },
            {}});
  }
  /// How a script's `open NAME` shows a dialog that needs data: its own opener, with sample data. The others
  /// just show.
  template <class T>
  static void Sample(void (*open)(T&)) {
    RowOf(typeid(T)).sample = [open](DoTweenAnimationPanel& dialog) { open(static_cast<T&>(dialog)); };
  }
  /// By its layout's name; false when there is none.
  bool OpenSample(std::string_view name);

  /// The dialog, loaded when it is missing; null, with a line in the log, when there is no layout for it.
  template <class T>
  T* get() {
    return static_cast<T*>(Find(typeid(T), true));
  }
  /// Only when it was loaded before.
  template <class T>
  T* loaded() {
    return static_cast<T*>(Find(typeid(T), false));
  }
  template <class T>
  bool visible() {
    T* dialog = loaded<T>();
    return dialog && dialog->M_IsVisible();
  }

  /// May the back key act now? Not while a blocking dialog or the message box is open.
  bool CanOnBack() const override;
  /// Clears the visible flag of every loaded dialog; on the screen nothing changes.
  void SetAllDlgNotVisible();
  /// Switches every dialog off and keeps the depth panels ready.
  void HideForMenu() override;
  void DestroyDlg(DoTweenAnimationPanel* dialog);

  int InitOrder() const override { return 3; }
  void InitView() override;

 private:
  struct Row {
    std::type_index type;
    std::string layout;
    int depth;
    bool blocksBack;
    DoTweenAnimationPanel* (*pick)(Node&);
    std::function<void(DoTweenAnimationPanel&)> sample;
  };
  static std::vector<Row>& Rows();
  static void AddRow(Row row);
  static Row& RowOf(std::type_index type);
  DoTweenAnimationPanel* Find(std::type_index type, bool load);
  Node& DepthPanel(int depth);

  std::vector<Ref<DoTweenAnimationPanel>> dialogs_;  // beside Rows()
};
