#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/scene/Node.h"
#include "ui/host/RootView.h"
#include "ui/panel/DlgPanel.h"

/// What the back key does while a dialog is open.
enum class BackKey { Closes, Rests };

/// Owns the client's dialogs and full pages: one of each layout, loaded on first use. What was opened last
/// lies on top, whole, with the lists in it.
///   DlgPanelCtr::Open<SettingDlgCtr>(0.5f);
///   DlgPanelCtr::OpenAs<PurchaseDlgCtr>("GemDlg", 0.5f);   // one class, several layouts
class DlgPanelCtr : public Component, public RootView {
 public:
  /// One line for each layout, called by its folder's start-up function. `layout` is its path below "Brenn/";
  /// from the top with a leading slash: "/menu/Profile".
  template <class T>
  static void Add(std::string_view layout, BackKey back = BackKey::Closes) {
    AddRow({typeid(T),
            std::string(layout),
            back,
            [](Node& node) -> DoTweenAnimationPanel* { return node.get<T>(); },
            {}});
  }
  /// How a script's `open NAME` shows a dialog that needs data: its own opener, with sample data. The others
  /// just show. Without a name it goes for every layout of the class.
  template <class T>
  static void Sample(void (*open)(T&), std::string_view layout = {}) {
    AddSample(typeid(T), layout, [open](DoTweenAnimationPanel& dialog) { open(static_cast<T&>(dialog)); });
  }
  /// By its layout's name; null when there is none.
  DoTweenAnimationPanel* OpenSample(std::string_view name);
  /// The name for `OpenSample` of the dialog that has this layout; empty when none has.
  static std::string_view NameOf(std::string_view layoutPath);
  /// The names that `OpenSample` takes.
  static std::vector<std::string_view> Names();

  /// The dialog, shown by its own `ShowIn` (or `Show`) with these arguments; null when it cannot be had.
  template <class T, class... A>
  static T* Open(A&&... args) {
    return OpenAs<T>({}, std::forward<A>(args)...);
  }
  template <class T, class... A>
  static T* OpenAs(std::string_view layout, A&&... args) {
    DlgPanelCtr* host = Instance();
    T* dialog = host ? host->get<T>(layout) : nullptr;
    if (!dialog) return nullptr;
    if constexpr (requires { dialog->ShowIn(std::forward<A>(args)...); })
      dialog->ShowIn(std::forward<A>(args)...);
    else
      dialog->Show(std::forward<A>(args)...);
    return dialog;
  }

  /// The game's one; null while there is no interface.
  static DlgPanelCtr* Instance();
  /// The dialog, loaded when it is missing; null, with a line in the log, when there is no layout for it. A
  /// class with several layouts has to say which.
  template <class T>
  T* get(std::string_view layout = {}) {
    return static_cast<T*>(Find(typeid(T), layout, true));
  }
  /// Only when it was loaded before.
  template <class T>
  T* loaded(std::string_view layout = {}) {
    return static_cast<T*>(Find(typeid(T), layout, false));
  }
  template <class T>
  bool visible(std::string_view layout = {}) {
    T* dialog = loaded<T>(layout);
    return dialog && dialog->M_IsVisible();
  }

  /// May the back key act now? Not while a dialog is open that lets it rest.
  bool CanOnBack() const override;
  /// Clears the visible flag of every loaded dialog; on the screen nothing changes.
  void SetAllDlgNotVisible();
  /// Switches every dialog off.
  void HideForMenu() override;
  void DestroyDlg(DoTweenAnimationPanel* dialog);

  void Create() override;
  int InitOrder() const override { return 3; }
  void InitView() override;
  void UpdateUI_Out() override;  ///< every open one's `Refresh`
  bool InMenuRefresh() const override { return true; }

 private:
  struct Row {
    std::type_index type;
    std::string layout;
    BackKey back;
    DoTweenAnimationPanel* (*pick)(Node&);
    std::function<void(DoTweenAnimationPanel&)> sample;
    std::string_view Name() const;
    std::string Path() const;  ///< of its layout
  };
  static std::vector<Row>& Rows();
  static void AddRow(Row row);
  static void AddSample(std::type_index type, std::string_view layout,
                        std::function<void(DoTweenAnimationPanel&)> sample);
  static size_t RowOf(std::type_index type, std::string_view layout);
  DoTweenAnimationPanel* Find(std::type_index type, std::string_view layout, bool load);
  DoTweenAnimationPanel* Load(size_t row);
  void PutOnTop(DoTweenAnimationPanel& dialog);

  std::vector<Ref<DoTweenAnimationPanel>> dialogs_;  // beside Rows()
  std::vector<Ref<DoTweenAnimationPanel>> open_;     // from below to the top
};
